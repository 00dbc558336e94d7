/*
 * Empties a bar by clipping it from the right every quarter of a second. Each step works out the
 * rest from the clock and the end that run has set, so late steps do not add up to an error.
 */
#include "game/seats/SeatTimer.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "device/Tween.h"

namespace tilvora {

namespace {
constexpr double LAST = 10;    // seconds
constexpr double STEP = 0.25;  // seconds; the bar is short
}  // namespace

void SeatTimer::run(int turnTime, int timeLeft) {
    stop();
    if (timeLeft <= 0 || turnTime <= 0) return;
    _isRunning = true;
    // Keeps the bar within its full width: with 40 seconds left of a turn of 30, it starts full
    // and not at 4/3.
    _turnTime = std::max(turnTime, timeLeft);
    _end = time().now() + timeLeft;
    _turnsRed = timeLeft > LAST;
    step();
}

void SeatTimer::stop() {
    stopTweens(this);
    _isRunning = false;
    _fill->setFilter({});
    _fill->setClip(Rect{_full.x, _full.y, 0, _full.height});
}

void SeatTimer::step() {
    const double left = std::max(0.0, _end - time().now());
    _fill->setClip(Rect{_full.x, _full.y, std::round(_full.width * left / _turnTime), _full.height});
    if (_turnsRed && left <= LAST) _fill->setFilter(Filter().brightness(1).tint(0xFF0000));
    // The steps end at zero, but isRunning stays true until the next stop or run.
    if (left > 0) tweens().wait(this).delay(STEP).then(this, &SeatTimer::step);
}

}  // namespace tilvora
