#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "framework/protocol/GameResult.h"
#include "framework/protocol/ParamName.h"
#include "framework/records/CommunityUserRoom.h"
#include "logic/model/BaseModel.h"
#include "logic/model/PlayerSettings.h"
#include "logic/model/Room.h"
#include "logic/model/Standing.h"
#include "logic/model/StillInGame.h"
#include "logic/model/UserAccount.h"

namespace tilvora {

namespace GameModelEvent {
struct Ended;
}  // namespace GameModelEvent

class PlayerModel;

/// The player's session on the game channel: room, game, turn and clock. Subjects of their own stand beside it.
class GameModel : public BaseModel {
public:
    StillInGame stillInGame{*this};
    UserAccount account{*this};
    PlayerSettings playerSettings;

    // The session.
    std::string token;     // shows the game server who asks
    std::string playerID;  // the self player, there
    std::string gameStatus;
    void updateNewSession(const std::string& status, const std::string& itsToken, const std::string& itsPlayerID);
    bool isPlayerSelf(const std::string& id) const { return !id.empty() && id == playerID; }

    // The game.
    int gameID = 0;
    int leftTime = 0;  // seconds of the turn, or until the game begins
    int turnTime = 0;
    std::string nextTurnPlayerID;
    unsigned playedGamesCounter = 0;  // since the program started
    bool seatWasTakenFlag = false;    // another player was faster: the next free seat is ours
    bool isSelfTurn() const { return isPlayerSelf(nextTurnPlayerID); }
    bool isGameProgressStatus() const { return gameStatus == GameStatus::PROGRESS; }
    bool isGamePendingStatus() const { return gameStatus == GameStatus::PENDING; }

    struct TableSnapshot {
        std::string status;  // "" is no game
        int leftTime = 0;
        int gameID = 0;
        std::string nextTurnPlayerID;
    };
    void updateAllProperties(const TableSnapshot& snapshot);
    void updatePrepareGame(int seconds);
    struct Start {
        int gameID = 0;
        int turnTime = 0;
        std::string nextTurnPlayerID;
    };
    void updateStartGame(const Start& start);
    void updateStartGameError() { gameStatus = GameStatus::NO_GAME; }
    /// Takes the price of the game from the balance.
    void showGameCost(bool isPlaying);
    void updatePassTurn(const std::string& nextPlayerID);
    void updateForceLeave();

    struct Bonus {
        int totalBonus = 0;
        bool isBoosterBonus = false, isFriendsBonus = false;
    };
    /// A message of any kind can end the game: then it carries the result.
    static std::string winnerOf(const GameResult& result);
    /// Answers the winner's id; "" in the background.
    std::string updateGameEnd(const GameResult& result, const Bonus& bonus, bool isPoolEmpty);
    /// The player reads the result of their last game, and joins the next one when they have.
    bool isResultOpen = false;
    /// A player who lost and cannot pay another game gets an offer of their own.
    void checkLostGameOfferBanner();

    // The room.
    Room room;
    std::string ownerMemID;
    int minimumPlayersForGame = 0;
    CommunityUserRoom tmpUserRoom;  // the last record that came
    NextRoom nextRoom;
    bool userRoomDataLoaded = false;  // the rules of a room have come on this connection to the service
    /// The rules of a room have come.
    void takeUserRoomSettings(CommunityUserRoom record);
    /// Like takeUserRoomSettings, for the room that the player is entering: the way into it goes on.
    void updateUserRoomSettings(CommunityUserRoom record);
    void updateRoomAccessResult(bool isDone, int permission = -1);
    bool isOwner() const;
    bool isPlayerRoomOwner(const std::string& membershipID) const;
    bool isPrivateRoom() const;

    // The server has refused the player a game or a seat.
    void updateJoinGameError(int code);
    void updateJoinTableError(int code);

    /// Notes who plays, for the list of results.
    void updateTempPlayersName(const PlayerModel& player);

    /// Offers another room: this one is empty, or its game runs without the player.
    void showPlayOtherRoomPopup(bool isLonely);
    void idleCountComplete();
    /// Asks whether the player leaves a running game; `agreed` is called when they do.
    void updateQuitPopup(Callback<> agreed = {});

    /// Robots and their table forget each other.
    void reset();

private:
    friend class UserAccount;
    std::vector<Standing> getStandingsFromString(const GameResult& result) const;
    void compareSkill(GameModelEvent::Ended& end);

    std::map<std::string, Standing> _players;
};

}  // namespace tilvora
