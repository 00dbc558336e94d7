#pragma once

#include <optional>

#include "base/Owner.h"
#include "base/Time.h"
#include "framework/protocol/Messages.h"
#include "logic/model/GameModel.h"

namespace tilvora {

class LogicManager;

/// From one turn to the next, and the end of a game.
class Turns : public Owner {
public:
    static constexpr double RESULT_DELAY = 2.8;  // seconds; the last tile has landed by then

    explicit Turns(LogicManager& logic) : _logic(logic) {}

    /// The end of a turn: the next one begins, or the game is over.
    void endTurn(const ServerMessage& message);
    void handlePassTurn(const ServerMessage& message);
    /// The message ends the game: the last turn closes, the result shows, the next game may follow. In the background a
    /// notice tells the player.
    void endWithResult(const ServerMessage& message);
    /// The game is over, but the player has yet to see its result: its last tile still moves, or they are away.
    bool isResultDue() const { return _result.has_value(); }
    /// Shows a result that still waits, at once: what follows would hide it.
    void showResult();
    /// The table's state has come. It is newer than a turn that waits to begin, which is dropped.
    void onTableView();
    /// The player leaves the table: what waits for this game ends. They still get the coins of a result that waits.
    void leaveGame();

    void onGameStarted();
    /// The player is in a game that runs, and whose end they may miss: then they hear of a win from the service.
    void awaitEnd();
    /// Nudges the robots, by an empty chat message, when a turn takes long.
    void sendEmptyChatToRobots_IfNeeded();
    /// Asks a seated player who does not play, in a while, whether they are still there.
    void askStillInGame();

private:
    struct Winnings {
        int credits = 0;
        bool hasBoosterBonus = false, hasFriendsBonus = false;
    };
    Winnings winningsOf(const ServerMessage& message) const;
    /// The turn that has ended.
    struct Ended {
        bool wasOurs = false, wasPlayedForUs = false;
    };
    void applyTurn(const ServerMessage& message, Ended ended);
    struct Result {
        ServerMessage message;
        bool wasPlaying = false;  // the player, when the game ended
        double toldAt = time().now();
    };
    void closeLastTurn(const ServerMessage& message);
    /// The game has ended in the background. Winners who have not laid their last tile themselves are taken home.
    void endUnseen();
    /// The result waits for the player, and the next game begins without them. A notice calls them.
    void awaitReturn();
    void applyResult(const Result& result);
    /// The player gets what they have won.
    GameModel::Bonus settle(const Result& result);
    /// Counts a game that the player has seen to its end. True when the service has counted it already: then the coins
    /// that are shown hold the prize.
    bool countGame(bool isWon);
    void sendEmptyChatToRobots();
    void trackDuration() const;
    void useBooster();
    void awaitWin();
    void onProfile();
    void forgetPlayer();

    LogicManager& _logic;
    std::optional<Result> _result;  // until the player sees it
    int64_t _startedGameAt = 0;
    bool _hasBooster = false;              // in this game a win brings more
    std::optional<CommunityUser> _before;  // the player, before the game whose end they have yet to see
};

}  // namespace tilvora
