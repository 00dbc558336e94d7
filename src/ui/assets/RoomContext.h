#pragma once

#include <string>

#include "base/TextTools.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

/// The room that the screen shows. The models may already be on their way to the next one.
struct RoomContext {
    std::string roomId;
    unsigned roomCatID = 0;
    bool isOwn = false;  // the player owns it

    /// Its row of the catalogue; not to be kept, since that may come anew. Null before the first room, or without one.
    const RoomType* type() const {
        return roomId.empty() ? nullptr : RoomTypesManager::instance().getRoomTypeObj(roomCatID, isOwn);
    }
    /// It looks like a VIP room.
    bool isVIPDisplayed() const { return type() && contains(type()->name, "vip"); }
    bool isOneOnOneRoom() const { return roomCatID == RoomTypesManager::ONE_ON_ONE_ROOM_CAT_ID; }
    bool showReshuffle() const { return RoomTypesManager::instance().isReshuffleRoom(roomCatID); }
};

}  // namespace tilvora
