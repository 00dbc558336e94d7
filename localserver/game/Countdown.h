#pragma once

#include <string>

#include "base/Owner.h"

namespace tilvora::localserver {

class GameTable;

/// The seconds before a game. They run while two have joined, one of them a person, nobody is on the way to a seat, and
/// all who have just played have said whether to play on.
class Countdown : public Owner {
public:
    explicit Countdown(GameTable& table) : _table(table) {}

    /// Begins or ends it after a change at the table. Clients hear of a beginning by the message of a player who
    /// joined: of `joined`, or else of any. Answers whether they did.
    bool review(const std::string& joined = "");
    /// After a game. Clients show its result only after the last tile has landed, and hear of no new game before that.
    /// Now and then a countdown begins at once and is told with the result: it runs to its end, whoever joins.
    void rest();
    bool isRunning() const { return _end > 0; }
    int secondsLeft() const;

private:
    bool isWanted() const;
    /// Nobody waits for a game without end because others keep the last chairs: whoever has not joined 90 s later has
    /// to go, though they may have joined in between and not played after all.
    void reviewSeats();
    void freeIdleSeats();
    void onRested() { review(); }
    void stopWaiting();
    void onEnd();

    GameTable& _table;
    double _end = 0;  // on the platform's clock; 0: it does not run
    double _restUntil = 0;
    bool _isToldWithResult = false;
};

}  // namespace tilvora::localserver
