#pragma once

#include <optional>
#include <string>
#include <vector>

#include "logic/channel/TCPConnector.h"

namespace tilvora {

/// What the configuration says about the game channel.
struct ChannelSettings {
    std::string logicURL;
    int logicPort = 0;
    TCPConnector::Settings connection;
    bool encryptMode = true;   // off: no handshake, and messages are not encrypted
    bool serverDebug = false;  // messages carry the time of day
    /// A reconnect after a missing answer counts among the few that are allowed in a row, see `Recovery`.
    bool loadUDDIonSchedualeTimer = true;
    /// Fingerprints of the routers' known keys. An empty list accepts any key, a missing one none.
    std::optional<std::vector<std::string>> routerKeys;
};

}  // namespace tilvora
