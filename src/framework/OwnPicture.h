#pragma once

#include <string>

#include "base/Single.h"

namespace tilvora {

/// Where the player's own picture lies. That address can hold a token, which opens other players' pictures in the
/// social network.
class OwnPicture : public Single<OwnPicture> {
public:
    OwnPicture() : Single("OwnPicture") {}

    /// The login has told it; "" changes nothing.
    void take(const std::string& address);

    bool isOnSameHost(const std::string& address) const;
    /// Over https when the player's own picture comes that way from the same host.
    std::string overHttps(std::string address) const;
    /// Only the host of the player's own picture gets the token, and only over https.
    std::string add_access_token_to_avatarURL(const std::string& address) const;

    std::string selfAvatarUrl, accessToken;
};

}  // namespace tilvora
