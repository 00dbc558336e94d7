#pragma once

#include <string>

#include "base/Owner.h"

namespace tilvora {

/// Sends the link to the player's own room to friends, by any program that takes it.
class LinkSharing : public Owner {
public:
    /// "email", "sms", "whatsapp", "twitter"; any other is the device's own way to share.
    void shareLink(const std::string& channel);

private:
    void onOpened(bool& isTaken);
    void shareAnyhow();

    std::string _channel, _text;
};

}  // namespace tilvora
