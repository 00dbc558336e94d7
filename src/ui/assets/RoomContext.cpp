/*
 * Answers questions about the shown room from its category, looking its type up anew whenever it
 * is needed.
 */
#include "ui/assets/RoomContext.h"

#include "base/TextTools.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

const RoomType* RoomContext::type() const {
    return roomId.empty() ? nullptr : RoomTypesManager::instance().getRoomTypeObj(roomCatID, isOwn);
}

bool RoomContext::isVIPDisplayed() const {
    // Without a type the answer is no, and the name isn't touched.
    return type() && contains(type()->name, "vip");
}

bool RoomContext::isOneOnOneRoom() const {
    return roomCatID == RoomTypesManager::ONE_ON_ONE_ROOM_CAT_ID;
}

bool RoomContext::showReshuffle() const {
    return RoomTypesManager::instance().isReshuffleRoom(roomCatID);
}

}  // namespace tilvora
