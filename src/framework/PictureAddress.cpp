/*
 * Decides whether an address chosen by a player may be loaded as a picture, and turns an accepted
 * one into a request for a certain size. The address is expanded, unescaped and moved to https
 * before it is judged, and one that fails becomes "", which the sized variant hands on unchanged.
 */
#include "framework/PictureAddress.h"

#include <algorithm>

#include "base/Address.h"
#include "base/Coding.h"
#include "base/TextTools.h"
#include "framework/OwnPicture.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

// The port is compared along with the host, so another port on one of these hosts does not count.
// A setting that does not parse as an address matches nothing.
bool isOnOwnService(const Address& address) {
    const BasicResourceManager& resources = BasicResourceManager::instance();
    const Configuration& settings = resources.configuration();
    const std::string services[] = {resources.restURL(),   settings.restURL_1,    settings.restURL_2,
                                    settings.fixedRestURL, settings.resourcesURL, settings.generalResourcesURL};
    return std::ranges::any_of(services, [&](const std::string& each) {
        const auto service = parseAddress(each);
        return service && equalsAnyCase(service->hostAndPort(), address.hostAndPort());
    });
}

}  // namespace

// The check has to come last: it judges the very text that is returned, after all replacements.
std::string pictureAddress(std::string address) {
    if (address.starts_with('~')) address.replace(0, 1, BasicResourceManager::instance().restURL());
    address = replaceAll(address, "&amp;", "&");  // some records are escaped twice
    address = OwnPicture::instance().overHttps(std::move(address));
    const auto parts = parseAddress(address);
    return parts && (parts->isSecret || isOnOwnService(*parts)) ? address : "";
}

std::string pictureAddress(const std::string& address, int side) {
    const OwnPicture& own = OwnPicture::instance();
    std::string sized = pictureAddress(address);
    if (sized.empty()) return "";
    // An old query is cut off so that no earlier size competes with the new one:
    // ".../picture?width=50" becomes ".../picture" and then ".../picture?width=200&height=200" for
    // a side of 200. Other addresses keep their query and get the size behind it.
    if (own.isOnSameHost(sized) && contains(sized, "picture?")) sized.resize(sized.find('?'));
    const std::string number = std::to_string(side);
    sized += (contains(sized, "?") ? "&width=" : "?width=") + number + "&height=" + number;
    return own.add_access_token_to_avatarURL(sized);
}

std::string socialPicture(const std::string& id, const std::string& other) {
    const std::string& network = configuration().socialPicturesURL;
    return id.empty() || network.empty() ? other : network + "/" + percentEncode(id) + "/picture";
}

}  // namespace tilvora
