/*
 * Decides whether a room is VIP: by its catalogue entry, else by category, from 7 to just below
 * PRACTICE_ROOM_CAT_ID.
 */
#include "logic/model/Room.h"

#include "framework/RoomTypesManager.h"

namespace tilvora {

bool Room::isVip() const {
    const RoomType* type = RoomTypesManager::instance().getRoomTypeObj(catID, isOwn);
    return type ? type->isVip : catID >= 7 && catID < RoomTypesManager::PRACTICE_ROOM_CAT_ID;
}

}  // namespace tilvora
