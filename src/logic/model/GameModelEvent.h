#pragma once

#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Events.h"
#include "logic/model/Popups.h"
#include "logic/model/Standing.h"

/// What the game session tells the game view. Whatever is not carried stands in the model; the question whether the
/// player is still there, in StillInGame.h.
namespace tilvora::GameModelEvent {

inline constexpr EventType<> UPDATE_ALL{"gameUpdateAll"};

struct Prepared {
    PopupMgrBase popup;
};
inline constexpr EventType<Prepared> PREPARE_GAME{"gamePrepareGame"};
inline constexpr EventType<> START_GAME{"gameStartGame"};
inline constexpr EventType<> PASS_TURN{"gamePassTurn"};

struct Ended {
    std::vector<Standing> resultsArray;
    bool selfWin = false;
    int skill_1 = 0, rank_1 = 0;  // before the game
    int skill_2 = 0, rank_2 = 0;  // after it
    int selfPlace = 0;            // 0: did not play
    int totalBonus = 0;           // coins, for the winner
    bool isBoosterBonus = false, isFriendsBonus = false;
    bool isPoolGotEmpty = false;
};
inline constexpr EventType<Ended> GAME_END{"gameGameEnd"};

/// The player's game, or the one that they watched, is over, also when its end came while the connection was broken:
/// what was open over it would hide what follows. Comes before the results.
inline constexpr EventType<> GAME_OVER{"gameOver"};

/// Somebody was taken out of a running game.
struct ForcedOut {
    PopupMgrBase popup;
};
inline constexpr EventType<ForcedOut> FORCE_LEAVE{"gameForceleave"};

struct Balance {
    int userBalance = 0;
    bool forceFlicker = false, withAnimationDelay = false;
    int activatedBoosters = 0, activatedLottery = 0;
};
inline constexpr EventType<Balance> UPDATE_USER_BALANCE{"gameUpdateUserBakance"};

inline constexpr EventType<> USER_INFO_FIRST_INIT{"selfUserInfoFirstInit"};
inline constexpr EventType<> UPDATE_USER_SKILL{"updateUserSkill"};

/// The player cannot sit down.
struct JoinTableRefused {
    int code = 0;
    int minSkill = 0;
    PopupMgrBase popup;
};
inline constexpr EventType<JoinTableRefused> JOIN_TABLE_POPUP{"gameJoinTablePopup"};

inline constexpr EventType<> IDLE_TIME_END{"gameIdleTimeEnd"};

struct OtherRoom {
    bool isLonely = false;
};
inline constexpr EventType<OtherRoom> PLAY_IN_OTHER_ROOM_POPUP{"gamePlayOtherRoomPopup"};

/// Leaving now costs the game. What is given is called when the player leaves all the same.
inline constexpr EventType<Callback<>> QUIT_POPUP{"gameQuitPopup"};

struct RoomAccess {
    bool lockSucceeded = false;
    int roomAccessPermission = 0;  // the new one, or the one that stays
};
inline constexpr EventType<RoomAccess> LOCK_ROOM_RESULT{"lockRoomResult"};

/// Free words of somebody in the room. No screen shows them: players here choose from a list what they say.
struct PublicChat {
    std::string message;
};
inline constexpr EventType<PublicChat> UPDATE_PUBLIC_CHAT_MESSAGE{"updatePublicChatMessage"};

inline constexpr EventType<> RESET_GAME{"resetGame"};

}  // namespace tilvora::GameModelEvent
