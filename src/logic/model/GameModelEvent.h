#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Events.h"
#include "logic/model/Popups.h"
#include "logic/rules/Tile.h"

namespace tilvora {

/// One line of a game's result, the winner's first.
struct Standing {
    std::string id;  // of the player, on the game server
    std::string displayName, userID, avatarURL;
    int color = 0;  // the seat
    int score = 0;
    int skill = 0;
    bool isRobot = false;
    std::vector<Tile> rackTiles;  // what was left
};

/// What the game session tells the game view. Whatever is not carried stands in the model.
struct GameModelEvent {
    static constexpr EventType<> UPDATE_ALL{"gameUpdateAll"};

    struct Prepared {
        PopupMgrBase popup;
    };
    static constexpr EventType<Prepared> PREPARE_GAME{"gamePrepareGame"};
    static constexpr EventType<> START_GAME{"gameStartGame"};
    static constexpr EventType<> PASS_TURN{"gamePassTurn"};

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
    static constexpr EventType<Ended> GAME_END{"gameGameEnd"};

    static constexpr EventType<> BUBBLE_POPUP{"gameBubblePopup"};  // help for a beginner who lost

    struct Penalty {
        bool selfPenalized = false;
    };
    static constexpr EventType<Penalty> PENALTY_POPUP{"gamePenaltyPopup"};

    /// Somebody was taken out of a running game.
    struct ForcedOut {
        bool selfPlayer = false, serverActivated = false;
        PopupMgrBase popup;
    };
    static constexpr EventType<ForcedOut> FORCE_LEAVE{"gameForceleave"};

    /// Coins leave the player's balance and fly to the pot.
    struct Cost {
        bool toShow = false;
        int cost = 0;
    };
    static constexpr EventType<Cost> SHOW_GAME_COST{"showgameCost"};

    struct Balance {
        int userBalance = 0;
        bool forceFlicker = false, withAnimationDelay = false;
        int activatedBoosters = 0, activatedLottery = 0;
    };
    static constexpr EventType<Balance> UPDATE_USER_BALANCE{"gameUpdateUserBakance"};

    static constexpr EventType<> USER_INFO_FIRST_INIT{"selfUserInfoFirstInit"};
    static constexpr EventType<> UPDATE_USER_SKILL{"updateUserSkill"};

    /// The player cannot sit down.
    struct JoinTableRefused {
        int code = 0;
        int minSkill = 0;
        PopupMgrBase popup;
    };
    static constexpr EventType<JoinTableRefused> JOIN_TABLE_POPUP{"gameJoinTablePopup"};

    /// Asks the player whether they are still there. The actions are what each answer does.
    struct Question {
        std::string ignoreAction, yesAction;
        int visibleTime = 9;  // seconds
        bool showCloseButton = false;
        bool inGame = false;
    };
    static constexpr EventType<Question> STILL_IN_GAME_POPUP{"gameStillInGamePopup"};
    static constexpr EventType<> IDLE_TIME_END{"gameIdleTimeEnd"};

    struct OtherRoom {
        bool isLonely = false;
    };
    static constexpr EventType<OtherRoom> PLAY_IN_OTHER_ROOM_POPUP{"gamePlayOtherRoomPopup"};

    /// Leaving now costs the game.
    struct Quit {
        bool isPlayNowOption = false, isJoinRoomOption = false, isCreateRoomOption = false, fromNavigator = false;
    };
    static constexpr EventType<Quit> QUIT_POPUP{"gameQuitPopup"};

    struct RoomAccess {
        bool lockSucceeded = false;
        int roomAccessPermission = 0;  // the new one, or the one that stays
        int cost = 0;
    };
    static constexpr EventType<RoomAccess> LOCK_ROOM_RESULT{"lockRoomResult"};

    static constexpr EventType<> ROBOT_DETAILS{"gameRobotDetails"};
    static constexpr EventType<> RESET_GAME{"resetGame"};
};

}  // namespace tilvora
