#pragma once

#include <optional>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
#include "logic/model/GameModel.h"

namespace tilvora {

class LogicManager;

/// From one turn to the next, and the end of a game.
class Turns : public Owner {
public:
    static constexpr double RESULT_DELAY = 2.8;  // seconds; the last tile has landed by then

    explicit Turns(LogicManager& logic) : _logic(logic) {}

    void handlePassTurn(const ServerMessage& message);
    enum class Pool { HasTiles, Empty };
    /// A turn's message that ends the game: the last turn closes, the result shows, the next game may follow.
    void endWithResult(const ServerMessage& message, Pool pool = Pool::HasTiles);
    /// The game is over, and its last tile still on its way.
    bool isResultDue() const { return _result.has_value(); }
    /// Shows a result that still waits, at once: what follows would hide it.
    void showResult();
    /// A view of the table is newer than a turn that waits to begin, which is dropped.
    void onTableView();
    /// The player leaves the table; what waits for this game ends. A result that waits is theirs all the same.
    void leaveGame();
    /// The end of a turn that the player does not see.
    void handleWhileAway(const ServerMessage& message);
    /// A game ended while the player looked at something else.
    void checkIfNeedGameEndedPush(const ServerMessage& message);

    void onGameStarted();
    /// The player is in a game that runs, and whose end they may miss: then they hear of a win from the service.
    void awaitEnd();
    /// Robots get a nudge when a turn takes long.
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
        bool isPoolEmpty = false;
        bool wasPlaying = false;  // the player, when the game ended
    };
    void applyResult(const Result& result);
    /// The player gets what they have won.
    GameModel::Bonus settle(const Result& result);
    /// The player has seen the end. True when the service was faster: then the coins that they know hold the prize.
    bool countGame(bool isWon);
    void sendEmptyChatToRobots();
    void trackDuration() const;
    void useBooster();
    void awaitWin();
    void onProfile();
    void forgetPlayer();

    LogicManager& _logic;
    std::optional<Result> _result;  // until the last tile has landed
    int64_t _startedGameAt = 0;
    bool _hasBooster = false;              // in this game a win brings more
    std::optional<CommunityUser> _before;  // the player, before the game whose end they have yet to see
};

}  // namespace tilvora
