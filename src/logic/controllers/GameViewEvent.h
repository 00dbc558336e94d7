#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Events.h"
#include "framework/records/CommunityUserRoom.h"
#include "logic/model/PlayerSettings.h"

namespace tilvora {

/// What the player wants on the game screen, beside rack and table. The game view sends it on itself.
struct GameViewEvent {
    /// The player leaves, though it may cost the game.
    static constexpr EventType<> BACK_TO_LOBBY_CLICKED{"gameViewBackToLobbyClicked"};
    /// The player is still there.
    static constexpr EventType<> STAY_IN_ROOM{"gameViewStayInRoom"};
    /// The player wants to go to another room of the same kind.
    static constexpr EventType<> PLAY_NOW{"gameViewPlayNow"};
    static constexpr EventType<> RELOAD_CLICKED{"gameViewReloadClicked"};
    static constexpr EventType<> SETTINGS_CLICKED{"gameViewSettingsClicked"};

    /// The answer to GameModelEvent::Question. No answer in time counts as "IGNORE".
    struct Answer {
        std::string result;  // "YES" or "IGNORE"
        std::string action;  // what the question gave for this answer
    };
    static constexpr EventType<Answer> STILL_IN_GAME_RESULT{"gameStillInGameResult"};

    struct Friend {
        std::string friendFumid;
    };
    /// The next room is the one where this friend plays.
    static constexpr EventType<Friend> JOIN_FRIEND_ROOM{"joinFriendRoom"};

    struct Gift {
        int giftId = 0;
        std::string targetPlayerId;  // one or more, separated by commas
    };
    static constexpr EventType<Gift> GIFT_SELECTED{"gameViewGiftSelected"};

    struct Access {
        int roomAccessPermission = 0;
    };
    /// The owner opens the room to everybody, or locks it.
    static constexpr EventType<Access> ROOM_ACCESS_PERMISSION_CHANGED{"gameViewRoomAccessPermissionChanged"};

    struct RoomChange {
        std::map<std::string, std::string> data;  // the look, see RoomSettings
        CommunityUserRoom logic;                  // the rules, and the theme
        std::vector<Setting> playerSettings;      // sounds
    };
    /// How the room looks and what counts there. Only its owner changes it for others too.
    static constexpr EventType<RoomChange> SETTINGS_CHANGED{"gameViewSettingsChanged"};
};

}  // namespace tilvora
