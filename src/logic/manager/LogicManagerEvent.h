#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

/// What the logic manager tells those who show its results, above all `LogicDC`.
struct LogicManagerEvent {
    static constexpr EventType<> ROOM_READY{"userRoomReady"};           // the rules of the room are here
    static constexpr EventType<> STATE_COMPLETE{"logicStateComplete"};  // the game screen can be shown
    static constexpr EventType<> USER_INFO_FIRST_INIT{"logicUserInfoListFirstInit"};
    static constexpr EventType<> GAME_SESSION_CHECKED{"gamingSessionsCheckcomplete"};
    static constexpr EventType<> ROOM_LEFT{"logicRoomLeft"};          // what was begun for it ends
    static constexpr EventType<> LOGIN_REFUSED{"logicLoginRefused"};  // what the community login has told may be old

    // A friend's membership: the player has followed them into their room, or they have followed the player.
    static constexpr EventType<std::string> FRIEND_FOLLOWED{"logicFriendFollowed"};
    static constexpr EventType<std::string> FRIENDS_MEETING{"logicFriendsMeeting"};

    // The player is taken home 2 s after one of these.
    static constexpr EventType<> CRITICAL_ERROR{"logicGeneralError"};
    static constexpr EventType<> LOCKED_ROOM_ERROR{"logicLockedRoomError"};
    static constexpr EventType<> ROOM_CLOSED_ERROR{"logicRoomClosedError"};
};

}  // namespace tilvora
