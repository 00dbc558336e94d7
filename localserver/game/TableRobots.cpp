/*
 * Brings robots to a table, sends them away and plays their turns. Between games review arms a
 * timer for come, which seats them, while expect and makeRoom free seats for people on their way.
 * In a game playTurn plans the whole turn at once, and goOn and onStep then carry it out by timer,
 * one tile at a time. Seats, game and turns belong to the table, and all changes to them go
 * through it.
 */
#include "localserver/game/TableRobots.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

namespace {

constexpr double ARRIVAL = 15;         // seconds from the room's door to a seat; slow devices need most of them
constexpr double BACK_AFTER_GAME = 4;  // seconds; the result shows by then

// The name is also how come and seat find out whether that robot sits here already.
std::string nameOf(int robot) {
    return "robot" + std::to_string(robot);
}

}  // namespace

// During a game the person is only noted, and onGameEnded makes room for them. Otherwise they have
// the time of ARRIVAL before onLate gives them up.
void TableRobots::expect(const std::string& playerID) {
    if (_table.seats.numberOf(playerID) != 0) return;
    _expected.insert(playerID);
    if (_table.game) return;
    time().after(ARRIVAL, this, &TableRobots::onLate, playerID);
    makeRoom();
    _table.countdown.review();
}

// Robots that give way are not in kept(), so their seats count as free. With four seats, three of
// them kept, two people on their way count as one.
int TableRobots::expected() const {
    const int left = std::max(0, _table.seatLimit() - _table.seats.kept());
    return std::min(left, static_cast<int>(_expected.size()));
}

// Nothing is erased when the person has arrived meanwhile, so the timer may run out without harm.
void TableRobots::onLate(const std::string& playerID) {
    if (_expected.erase(playerID) == 0) return;
    _table.countdown.review();
    review();
}

// Sends robots away from the highest seat down, and no more than needed. With one person, three
// unpaid robots, four seats and one guest expected, 4 + 1 is too many, so one robot goes and 3 + 1
// fits.
void TableRobots::makeRoom() {
    for (int number = TableSeats::COUNT; number > 0; --number) {
        if (_table.seats.taken() + expected() <= _table.seatLimit()) return;
        const Seat* seat = _table.seats.at(number);
        // The ID is copied because leaving frees the seat that holds it.
        if (seat && seat->givesWay()) _table.leave(std::string(seat->playerID), MethodName::LEAVE_TABLE);
    }
}

void TableRobots::review() {
    const TableSeats& seats = _table.seats;
    // Without people all robots go, even those that were paid for.
    if (seats.people() == 0) {
        for (int number = 1; number <= TableSeats::COUNT; ++number) {
            if (const Seat* robot = seats.at(number))
                _table.leave(std::string(robot->playerID), MethodName::LEAVE_TABLE);
        }
        return;
    }
    if (!areWanted()) return time().cancel(this, &TableRobots::come);
    // A timer that runs already is left alone, or each change at the table would put the robots
    // off again.
    if (time().isArmed(this, &TableRobots::come)) return;
    constexpr double AT_ONCE = 1;  // second, in which the player sits down
    const double wait = _table.rules().robotWait;
    // Without company the wait is at most a second: a robotWait of 10 becomes 1, and one of 0.2
    // stays.
    time().after(_table.host().isCompanyHere() ? wait : std::min(wait, AT_ONCE), this, &TableRobots::come);
}

// Somebody still awaited from the last game may play on, so robots hold back until that is
// settled.
bool TableRobots::areWanted() const {
    const HostedRoom& room = _table.room();
    return !_table.game && _table.seats.waiting() == 1 && _table.seats.awaited() == 0 && room.access == PUBLIC_ACCESS &&
           room.category != PRACTICE_ROOMS;
}

void TableRobots::come() {
    if (!areWanted()) return;  // the owner has closed the room meanwhile
    // Goes on from robot to robot. The check for free seats comes before the search, and it holds
    // back those for people on their way.
    int number = 1;
    for (int robot = 0; robot < _table.rules().robots; ++robot) {
        if (_table.seats.taken() + expected() >= _table.seatLimit()) break;
        if (_table.seats.find(nameOf(robot))) continue;
        while (_table.seats.at(number)) ++number;
        seat(robot, number);
    }
    // Robots that stayed in their seats were skipped above and may not have joined yet.
    rejoin();
}

Refusal TableRobots::seat(int robot, int number, const std::string& buyer) {
    if (_table.game) return Refusal::NotAllowed;
    // It may have come by itself while the player was paying.
    if (Seat* seated = _table.seats.find(nameOf(robot)); seated && seated->givesWay() && !buyer.empty()) {
        // The robot keeps its seat, whatever number was asked for. With a buyer it no longer gives
        // way to people.
        seated->buyer = buyer;
        return Refusal::None;
    }
    const Seat who{
        .playerID = nameOf(robot), .membership = _table.host().robot(robot), .isRobot = true, .buyer = buyer};
    const Refusal refusal = _table.sit(who, number);
    if (refusal == Refusal::None) _table.joinGame(who.playerID);
    return refusal;
}

void TableRobots::rejoin() {
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = _table.seats.at(number);
        if (seat && seat->isRobot && !seat->hasJoined) _table.joinGame(std::string(seat->playerID));
    }
}

void TableRobots::onGameEnded() {
    time().after(BACK_AFTER_GAME, this, &TableRobots::rejoin);
    // Whoever came during the game may take a robot's seat now, but the next game does not wait for them.
    makeRoom();
    // Only after makeRoom, which counts these people to see how many seats it must free.
    _expected.clear();
}

// In a game.

RobotLevel TableRobots::level() const {
    return _table.room().category == PRACTICE_ROOMS ? PRACTICE_LEVEL : levelFor(_strength);
}

// Plans for whoever's turn it is, from the table, their rack and the seconds left. Nothing is
// moved yet.
RobotTurn TableRobots::think(const RobotLevel& level) {
    const Game::Player& player = _table.game->current();
    return localserver::playTurn({.table = _table.game->table(),
                                  .rack = Game::rackOf(player),
                                  .hasMelded = player.hasMelded,
                                  .seconds = static_cast<double>(_table.turns.secondsLeft())},
                                 level, _table.random);
}

// Silent robots arm no timer, so they do nothing at all. Those that only draw lose their steps,
// and onStep then goes straight to the draw after the last pause.
void TableRobots::playTurn() {
    if (_table.rules().robotsDo == HouseRules::Robots::Silent) return;
    _turn = think(level());
    if (_table.rules().robotsDo == HouseRules::Robots::Draw) _turn.steps.clear();
    _done = 0;
    goOn();
}

// Needed when a turn ends early: onStep acts for the current player, and a late one would move for
// somebody else.
void TableRobots::stopTurn() {
    time().cancel(this, &TableRobots::onStep);
}

// The pause before the next tile, or before the end of the turn when all are laid. With a
// robotPause of 10, a planned 14 seconds become 10.
void TableRobots::goOn() {
    const double pause = _done < _turn.steps.size() ? _turn.steps[_done].pause : _turn.lastPause;
    time().restart(std::min(pause, _table.rules().robotPause), this, &TableRobots::onStep);
}

// Each call moves one tile and arms the next. Once the steps are used up, the planned table is
// melded as a whole. Without steps, or when the meld is refused, the robot draws instead.
void TableRobots::onStep() {
    const std::string robot = _table.game->current().id;
    if (_done < _turn.steps.size()) {
        _table.turns.moveTile(robot, _turn.steps[_done++].move.moveToString());
        return goOn();
    }
    const bool hasLaid =
        !_turn.steps.empty() && _table.turns.meld(robot, join(_turn.table.getMatrixAsSets(), ""), "") == Refusal::None;
    if (!hasLaid) _table.turns.getTile(robot, "");
}

}  // namespace tilvora::localserver
