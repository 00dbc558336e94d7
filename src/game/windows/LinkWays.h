#pragma once

#include <string>
#include <vector>

#include "device/Node.h"

namespace tilvora {

/// Whether this device can send friends the link to the player's room by "whatsapp", "email", "sms", "share" or
/// "twitter".
bool canSendLinkBy(const std::string& channel);

/// Those of an even row that are visible move together in its middle.
void closeRanks(const std::vector<NodePtr>& row);

}  // namespace tilvora
