#pragma once

#include <string>

#include "base/Events.h"
#include "logic/model/Popups.h"

/// What a seat tells its panel. Whatever is not carried stands in the model.
namespace tilvora::PlayerModelEvent {

/// Somebody sat down, stood up, or the table's whole state came.
inline constexpr EventType<> UPDATE_ALL{"playerUpdateAll"};

/// The player joined the next game, or left it.
struct Joined {
    bool isActive = false;  // joined
    bool isRobot = false;
    bool showWaitingPopup = false;  // the self player waits for others
    int minimumPlayersForGame = 0;
    PopupMgrBase popup;
};
inline constexpr EventType<Joined> JOIN_GAME{"playerJoinGame"};

inline constexpr EventType<> START_GAME{"playerStartGame"};

struct Ended {
    bool selfWin = false;  // this seat's player won
    int winnerTotalBonus = 0;
};
inline constexpr EventType<Ended> GAME_END{"playerGameEnd"};
inline constexpr EventType<> UPDATE_TURN{"playerUpdateTurn"};

/// The player's profile, for its window.
struct Info {
    bool isSelf = false;
    int seat = 0;
};
inline constexpr EventType<Info> INFO_POPUP{"playerInfoPopup"};
inline constexpr EventType<> COMMUNITY_INFO{"playerCommunityInfo"};  // the profile came

struct Chat {
    std::string message;
    int seat = 0;
};
inline constexpr EventType<Chat> CHAT_MESSAGE{"playerChatMessage"};

/// The player's time ran out.
struct Skipped {
    bool selfSkiped = false;
    PopupMgrBase popup;
    bool showAutoModePromo = false;  // offer to play automatically
    std::string player;              // as others read the name
};
inline constexpr EventType<Skipped> SKIP_TURN{"playerSkipTurn"};

/// The server refused what the player laid.
struct MeldRefused {
    int code = 0;  // see Refusal.h
    bool isSelfTurn = false;
    PopupMgrBase popup;
    bool showAutoModePromo = false;
};
inline constexpr EventType<MeldRefused> MELD_POPUP{"playerMeldPopup"};

inline constexpr EventType<> PLAYER_GAME_NOT_YET_STARTED{"playerGameNotYetStarted"};
/// They have bought another rack.
struct Reshuffled {
    std::string player;  // as others read the name
};
inline constexpr EventType<Reshuffled> RESHUFFLE_RESULT{"playerReshuffle"};
inline constexpr EventType<> NUMBER_OF_TILES{"playerNumberOfTiles"};

}  // namespace tilvora::PlayerModelEvent
