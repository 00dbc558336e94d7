/*
 * Remembers the address of the player's own picture and decides by its host which other addresses
 * go over https or carry the token. Until `take` has been given an address, both give theirs back
 * unchanged.
 */
#include "framework/OwnPicture.h"

#include "base/Address.h"

namespace tilvora {

void OwnPicture::take(const std::string& address) {
    if (address.empty()) return;
    selfAvatarUrl = address;
    constexpr std::string_view NAME = "access_token=";
    const size_t start = address.find(NAME);
    if (start == std::string::npos) return;
    const size_t first = start + NAME.size();
    // Up to the next "&"; without one `find` gives npos, and `substr` takes all the rest.
    accessToken = address.substr(first, address.find('&', first) - first);
}

bool OwnPicture::isOnSameHost(const std::string& address) const {
    const auto own = parseAddress(selfAvatarUrl), other = parseAddress(address);
    return own && other && own->host == other->host;
}

std::string OwnPicture::overHttps(std::string address) const {
    const bool isKnown = selfAvatarUrl.starts_with("https:") && isOnSameHost(address);
    if (isKnown && address.starts_with("http:")) address.replace(0, 5, "https:");
    return address;
}

std::string OwnPicture::add_access_token_to_avatarURL(const std::string& address) const {
    // An http address gets no token, so `overHttps` has to come before this.
    if (accessToken.empty() || !address.starts_with("https:") || !isOnSameHost(address)) return address;
    return address + (address.find('?') == std::string::npos ? "?" : "&") + "access_token=" + accessToken;
}

}  // namespace tilvora
