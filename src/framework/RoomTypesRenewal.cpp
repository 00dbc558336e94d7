#include "framework/RoomTypesRenewal.h"

#include <cstdlib>

#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

std::string RoomTypesRenewal::address() const {
    return BasicResourceManager::instance().configuration().resourcesURL + "/mobile/config/" +
           (Build::isIos() ? "roomTypes_IOS_DEV.xml" : "roomTypes_AndNew.xml");
}

void RoomTypesRenewal::onHome() {
    constexpr int64_t OLD = 3 * 60 * 60 * 1000;  // milliseconds
    if (std::abs(wallClock() - _readAt) >= OLD) fetch(address(), this, &RoomTypesRenewal::onCatalogue);
}

/// What names no rooms changes nothing. A room that is open by now keeps its price, and home asks again.
void RoomTypesRenewal::onCatalogue(Fetched& fetched) {
    const std::optional<Xml> xml = fetched.result == Fetched::Completed ? parseXml(fetched.bytes) : std::nullopt;
    if (!xml || !RoomTypesManager::hasRooms(*xml) || ScreenState::inGame()) return;
    _readAt = wallClock();
    RoomTypesManager& rooms = RoomTypesManager::instance();
    if (xml->sameContent(rooms.roomTypesXML())) return;
    rooms.setRoomTypesXML(*xml);
    rooms.init();
    rooms.setEmojiList();
    send(RENEWED);
}

}  // namespace tilvora
