#include "localserver/game/Countdown.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

bool Countdown::isWanted() const {
    const int joined = _table.seats.count([](const Seat& seat) { return seat.hasJoined; });
    const int people = _table.seats.count([](const Seat& seat) { return seat.hasJoined && !seat.isRobot; });
    return !_table.game && joined >= 2 && people >= 1 && _table.robots.expected() == 0;
}

bool Countdown::review(const std::string& joined) {
    if (isWanted() == isRunning()) return false;
    if (isRunning()) {
        time().cancel(this);
        _end = 0;
        _table.tellAll(refusalOf(MethodName::START_NEW_GAME, Refusal::NotAllowed));
        return false;
    }
    if (time().now() < _restUntil) {
        time().restart(_restUntil - time().now(), this, &Countdown::onRested);
        return false;
    }
    const int seconds = _table.rules().countdown;
    _end = time().now() + seconds;
    time().restart(seconds, this, &Countdown::onEnd);
    ServerMessage message = answer(MethodName::JOIN_GAME);
    message.countdown = {.playerID = joined, .seconds = {seconds}};
    for (int number = 1; number <= TableSeats::COUNT && message.countdown.playerID.empty(); ++number) {
        const Seat* seat = _table.seats.at(number);
        if (seat && seat->hasJoined) message.countdown.playerID = seat->playerID;
    }
    _table.tellAll(message);
    return true;
}

void Countdown::rest() {
    constexpr double REST = 3.5;  // seconds
    _restUntil = time().now() + REST;
}

int Countdown::secondsLeft() const {
    return isRunning() ? std::max(0, static_cast<int>(std::lround(_end - time().now()))) : 0;
}

void Countdown::onEnd() {
    _table.forgetAbsent();
    if (!isRunning()) return;  // too few are left
    _end = 0;
    _table.startGame();
}

}  // namespace tilvora::localserver
