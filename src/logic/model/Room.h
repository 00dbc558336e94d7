#pragma once

#include <string>

#include "logic/model/RoomSettings.h"

namespace tilvora {

/// Where the player goes next, until the game is shown there.
struct NextRoom {
    unsigned category = 0;       // 0 and 1 are any ordinary room
    int roomID = -1;             // or this one
    std::string followedMember;  // or the one that this friend is in, by membership
    bool isReturn = false;       // chosen while any room led back to a game that might run on
    const char* news = nullptr;  // what the player reads there, if it is not the room that they have chosen
};

/// The room that the player is in, or on the way to.
struct Room {
    enum Access {
        ROOM_ACCESS_PUBLIC = 0,
        ROOM_ACCESS_PRIVATE = 1,
        ROOM_ACCESS_TOURNAMENT = 2,
        ROOM_ACCESS_FRIENDS = 3
    };

    std::string roomID;
    int minSkill = 0;
    int roomAccessPermission = ROOM_ACCESS_PUBLIC;  // only the game server knows it
    double themeID = 0;
    unsigned catID = 0;
    bool isOwn = false;  // the player owns it
    RoomSettings roomSettings;

    /// Without a catalogue the category tells.
    bool isVip() const;
};

}  // namespace tilvora
