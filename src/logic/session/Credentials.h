#pragma once

#include <string>

#include "base/Crypto.h"
#include "base/SocialNetwork.h"

namespace tilvora {

class Xml;

/// Who the player is to the community service: a guest, known by the device, or somebody whom the social network knows.
/// Nothing of it is ever written to a log.
struct Identity {
    std::string userName;  // DEVICE@domain, or NUMBER_fb; "" on a device that cannot keep a name
    std::string socialId;  // the number there; "" for a guest

    static Identity ofGuest();
    /// The player as the social network knows them now, else the device's guest.
    static Identity ofPlayer();

    const char* site() const { return socialId.empty() ? "tl" : "fb"; }
    /// How the service is told the name.
    const std::string& login() const { return socialId.empty() ? userName : socialId; }
    /// Follows from the name, so that nothing has to be kept.
    std::string password() const;
};

/// What a login and a registration show, encrypted with the service's key.
Xml credentialsFor(const Identity& player, const RsaPublicKey& key);
Xml registrationFor(const Identity& player, const SocialNetwork::Profile& profile, const RsaPublicKey& key);

}  // namespace tilvora
