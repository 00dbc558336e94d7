#include "framework/RoomTypesRenewal.h"

#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

std::string RoomTypesRenewal::address() const {
    return configuration().resourcesURL + "/mobile/config/" +
           (Build::isIos() ? "roomTypes_IOS_DEV.xml" : "roomTypes_AndNew.xml");
}

void RoomTypesRenewal::renew() {
    endStarted();  // a late answer to an earlier question would bring the old prices back
    fetch(address(), this, &RoomTypesRenewal::onCatalogue);
}

/// What names no rooms changes nothing.
void RoomTypesRenewal::onCatalogue(Fetched& fetched) {
    const std::optional<Xml> xml = parseXml(fetched.bytes);
    if (!xml || !RoomTypesManager::hasRooms(*xml)) return;
    RoomTypesManager& rooms = RoomTypesManager::instance();
    if (xml->sameContent(rooms.roomTypesXML())) return;
    rooms.setRoomTypesXML(*xml);
    rooms.init();
    rooms.setEmojiList();
    send(RENEWED);
}

}  // namespace tilvora
