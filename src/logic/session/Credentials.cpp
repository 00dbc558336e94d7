#include "logic/session/Credentials.h"

#include "base/Coding.h"
#include "base/Device.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/records/CommunityUser.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

std::string cipher(const std::string& secret, const RsaPublicKey& key) {
    return toHex(key.encrypt(secret));
}

}  // namespace

Identity Identity::ofGuest() {
    const std::string id = device().id();
    return {id.empty() ? "" : id + "@" + configuration().guestMailDomain, ""};
}

Identity Identity::ofPlayer() {
    const std::string id = services().socialNetwork->userId();
    return id.empty() ? ofGuest() : Identity{id + "_fb", id};
}

std::string Identity::password() const {
    const Configuration& settings = configuration();
    const std::string digest = md5Hex(login() + settings.passwordSeparator + settings.passwordSalt);
    return socialId.empty() ? digest : settings.socialPasswordPrefix + digest + settings.socialPasswordSuffix;
}

Xml credentialsFor(const Identity& player, const RsaPublicKey& key) {
    Xml credentials("Credentials");
    credentials.addText("Username", cipher(player.login(), key));
    credentials.addText("Password", cipher(player.password(), key));
    credentials.addText("AutoLogin", "false");
    return credentials;
}

Xml registrationFor(const Identity& player, const SocialNetwork::Profile& profile, const RsaPublicKey& key) {
    const bool isGuest = player.socialId.empty();
    CommunityUser user{.id = toReal(isGuest ? device().id() : player.socialId),
                       .userName = cipher(player.login(), key),
                       .displayName = isGuest ? Build::guestName() : percentEncodeAddress(profile.name),
                       .avatarURL = profile.picture,
                       .birthDay = "2000-10-10T00:00:00.0000000Z",
                       .gender = isGuest || equalsAnyCase(profile.gender, "male") ? "Male" : "Female",
                       .countryCode = "en_US"};
    user.email = isGuest ? user.userName : cipher(profile.email, key);
    user.password = cipher(player.password(), key);
    user.timeZone = "3";
    return parseUserToXML(user);
}

}  // namespace tilvora
