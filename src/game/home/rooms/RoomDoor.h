#pragma once

#include "game/home/rooms/HomeRooms.h"

namespace tilvora {

struct RoomLock {
    int skill = 0, fromSkill = 0;  // the player's, and what the room asks for
};
/// From home into a room. Players who lack the level or the coins read that and stay: then it is false.
bool goIntoRoom(const RoomWay& way, const RoomLock& lock);

}  // namespace tilvora
