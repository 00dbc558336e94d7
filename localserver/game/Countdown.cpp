/*
 * Starts, calls off and ends the countdown to a game, driven by changes at the table and by
 * timers. review() compares what isWanted() says with whether it runs, and acts only on a
 * difference. `_end` is both the end time and the sign that it runs, so each stop must set it to
 * 0. Another timer frees the seats of those who do not join at a full table.
 */
#include "localserver/game/Countdown.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

bool Countdown::isWanted() const {
    const int joined = _table.seats.count([](const Seat& seat) { return seat.hasJoined; });
    const bool isAnybodyMissing = _table.robots.expected() > 0 || _table.seats.awaited() > 0;
    return !_table.game && joined >= 2 && _table.seats.waiting() >= 1 && !isAnybodyMissing;
}

void Countdown::reviewSeats() {
    constexpr double PATIENCE = 90;  // seconds; by then clients have asked their players, and given up the seat
    const bool isFull = _table.seats.taken() >= _table.seatLimit();
    if (_table.game || !isFull || _table.seats.waiting() == 0) return time().cancel(this, &Countdown::freeIdleSeats);
    // An armed timer is left alone, or each change at the table would push the 90 seconds back.
    if (!time().isArmed(this, &Countdown::freeIdleSeats)) time().after(PATIENCE, this, &Countdown::freeIdleSeats);
}

void Countdown::freeIdleSeats() {
    if (isRunning()) return time().after(1, this, &Countdown::freeIdleSeats);  // it may be called off, too
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = _table.seats.at(number);
        if (seat && !seat->hasJoined) _table.leave(std::string(seat->playerID), MethodName::LEAVE_TABLE);
    }
}

bool Countdown::review(const std::string& joined) {
    reviewSeats();
    if (_isToldWithResult || isWanted() == isRunning()) return false;
    if (isRunning()) {
        time().cancel(this, &Countdown::onEnd);
        _end = 0;
        _table.tellAll(refusalOf(MethodName::START_NEW_GAME, Refusal::NotAllowed));
        return false;
    }
    if (time().now() < _restUntil) {
        // After a game that ended at 100 s the rest lasts until 103.5, so a review at 101 is
        // repeated 2.5 s later.
        time().restart(_restUntil - time().now(), this, &Countdown::onRested);
        return false;
    }
    const int seconds = _table.rules().countdown;
    _end = time().now() + seconds;
    time().restart(seconds, this, &Countdown::onEnd);
    ServerMessage message = answer(MethodName::JOIN_GAME);
    message.countdown = {.playerID = joined, .seconds = {seconds}};
    // Without a name given, the joined player with the lowest seat number is named.
    for (int number = 1; number <= TableSeats::COUNT && message.countdown.playerID.empty(); ++number) {
        const Seat* seat = _table.seats.at(number);
        if (seat && seat->hasJoined) message.countdown.playerID = seat->playerID;
    }
    _table.tellAll(message);
    return true;
}

void Countdown::rest() {
    constexpr double REST = 3.5;     // seconds
    constexpr double PATIENCE = 20;  // the winner celebrates for 12 of them, and then reads the results
    _restUntil = time().now() + REST;
    time().restart(PATIENCE, this, &Countdown::stopWaiting);
    _isToldWithResult = Random(_table.random).real() < _table.rules().toldWithResult;  // a copy: the deals stay
    if (!_isToldWithResult) return;
    // Makes isRunning() true at once, with secondsLeft() beginning at 20.
    _end = time().now() + PATIENCE;
    time().restart(PATIENCE, this, &Countdown::onEnd);  // after stopWaiting, which may call it off
}

void Countdown::stopWaiting() {
    // Cleared first, because review() returns early while it is set.
    _isToldWithResult = false;
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        if (Seat* seat = _table.seats.at(number)) seat->isAwaited = false;
    }
    review();
    _table.robots.review();
}

int Countdown::secondsLeft() const {
    // Rounded to the nearest second: 2.4 left gives 2, and a late timer gives 0 rather than a
    // negative number.
    return isRunning() ? std::max(0, static_cast<int>(std::lround(_end - time().now()))) : 0;
}

void Countdown::onEnd() {
    _table.forgetAbsent();
    if (!isRunning()) return;  // too few are left
    // Reset before startGame(), so that whatever it calls finds no countdown running.
    _end = 0;
    _table.startGame();
    reviewSeats();
}

}  // namespace tilvora::localserver
