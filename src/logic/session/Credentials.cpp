#include "logic/session/Credentials.h"

#include "base/Coding.h"
#include "base/Device.h"
#include "base/Loose.h"
#include "framework/Build.h"
#include "framework/records/CommunityUser.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

const Configuration& configuration() {
    return BasicResourceManager::instance().configuration();
}

std::string cipher(const std::string& secret, const RsaPublicKey& key) {
    return toHex(key.encrypt(secret));
}

}  // namespace

std::string Guest::name() {
    const std::string id = device().id();
    return id.empty() ? "" : id + "@" + configuration().guestMailDomain;
}

std::string Guest::passwordOf(const std::string& name) {
    return md5Hex(name + configuration().passwordSeparator + configuration().passwordSalt);
}

Xml credentialsFor(const std::string& userName, const RsaPublicKey& key) {
    Xml credentials("Credentials");
    credentials.addText("Username", cipher(userName, key));
    credentials.addText("Password", cipher(Guest::passwordOf(userName), key));
    credentials.addText("AutoLogin", "false");
    return credentials;
}

Xml registrationFor(const std::string& guest, const RsaPublicKey& key) {
    CommunityUser user{
        .id = toReal(device().id()),
        .userName = cipher(guest, key),
        .displayName = std::string_view(Build::OPERATING_SYSTEM) == "ios" ? "Mobile IOS" : "Mobile Android",
        .birthDay = "2000-10-10T00:00:00.0000000Z",
        .gender = "Male",
        .countryCode = "en_US"};
    user.email = user.userName;
    user.password = cipher(Guest::passwordOf(guest), key);
    user.timeZone = "3";
    return parseUserToXML(user);
}

}  // namespace tilvora
