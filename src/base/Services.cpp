#include "base/Services.h"

#include "base/Coding.h"
#include "base/Crypto.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Http.h"

namespace tilvora {

namespace {

/// A random name for this installation, so that its hits can be counted together; it says nothing about the player.
std::string clientName() {
    constexpr const char* FILE = "analytics-id";
    if (const auto kept = files().readStored(FILE); kept && !kept->empty()) return *kept;
    std::string fresh = toHex(randomBytes(16));
    files().store(FILE, fresh);
    return fresh;
}

}  // namespace

void Analytics::screenView(const Hit& hit) {
    if (_address.empty() || hit.property.empty()) return errors().noteTrouble("Seen: " + hit.screen);
    http().notify(_address + "?v=1&t=screenview&tid=" + percentEncode(hit.property) +
                  "&cid=" + percentEncode(clientName()) + "&an=" + percentEncode(hit.appName) +
                  "&av=" + percentEncode(hit.appVersion) + "&cd=" + percentEncode(hit.screen));
}

}  // namespace tilvora
