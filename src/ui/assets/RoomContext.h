#pragma once

#include <optional>
#include <string>

#include "base/TextTools.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

/// The room that the screen shows. The models may already be on their way to the next one.
struct RoomContext {
    std::string roomId;
    unsigned roomCatID = 0;
    std::optional<RoomType> roomTypeObj;  // none before the first room, or without a catalogue

    /// It looks like a VIP room.
    bool isVIPDisplayed() const { return roomTypeObj && contains(roomTypeObj->name, "vip"); }
    bool isOneOnOneRoom() const { return roomCatID == RoomTypesManager::ONE_ON_ONE_ROOM_CAT_ID; }
    bool showReshuffle() const { return RoomTypesManager::instance().isReshuffleRoom(roomCatID); }
};

}  // namespace tilvora
