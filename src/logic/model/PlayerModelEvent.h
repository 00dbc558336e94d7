#pragma once

#include <string>

#include "base/Events.h"
#include "logic/model/Popups.h"

namespace tilvora {

/// What a seat tells its panel. Whatever is not carried stands in the model.
struct PlayerModelEvent {
    /// Somebody sat down, stood up, or a new view of the table came.
    struct Updated {
        bool visitedToday = false, useMedia = false, isOwner = false, reconnected = false;
    };
    static constexpr EventType<Updated> UPDATE_ALL{"playerUpdateAll"};

    /// The player joined the next game, or left it.
    struct Joined {
        bool isActive = false;        // joined
        bool forceLeaveGame = false;  // the server took them out
        bool isRobot = false;
        bool showWaitingPopup = false;  // the self player waits for others
        int minimumPlayersForGame = 0;
        PopupMgrBase popup;
    };
    static constexpr EventType<Joined> JOIN_GAME{"playerJoinGame"};

    struct Started {
        int turnKey = 0;
        bool isStarting = false;       // this player opens the game
        int playerAnimarionOrder = 0;  // 0, 1, 2...
    };
    static constexpr EventType<Started> START_GAME{"playerStartGame"};

    struct Ended {
        bool selfWin = false;  // this seat's player won
        int winnerTotalBonus = 0;
    };
    static constexpr EventType<Ended> GAME_END{"playerGameEnd"};
    static constexpr EventType<> UPDATE_TURN{"playerUpdateTurn"};

    /// The player's profile, for its window.
    struct Info {
        bool isSelf = false;
        std::string avatarURL;
        int seat = 0;
    };
    static constexpr EventType<Info> INFO_POPUP{"playerInfoPopup"};
    static constexpr EventType<> COMMUNITY_INFO{"playerCommunityInfo"};  // the profile came

    struct Chat {
        std::string message;
        int seat = 0;
    };
    static constexpr EventType<Chat> CHAT_MESSAGE{"playerChatMessage"};

    /// The player's time ran out.
    struct Skipped {
        bool selfSkiped = false;
        PopupMgrBase popup;
        bool showAutoModePromo = false;  // offer to play automatically
    };
    static constexpr EventType<Skipped> SKIP_TURN{"playerSkipTurn"};

    /// The server refused what the player laid.
    struct MeldRefused {
        int code = 0;  // see Refusal.h
        bool isSelfTurn = false;
        PopupMgrBase popup;
        bool showAutoModePromo = false;
    };
    static constexpr EventType<MeldRefused> MELD_POPUP{"playerMeldPopup"};

    static constexpr EventType<> PLAYER_GAME_NOT_YET_STARTED{"playerGameNotYetStarted"};
    /// They have bought another rack.
    struct Reshuffled {
        std::string player;  // as others read the name
    };
    static constexpr EventType<Reshuffled> RESHUFFLE_RESULT{"playerReshuffle"};
    static constexpr EventType<> NUMBER_OF_TILES{"playerNumberOfTiles"};
};

}  // namespace tilvora
