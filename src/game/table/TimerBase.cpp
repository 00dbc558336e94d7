/*
 * Keeps one tick a second armed on the game's clock and works the remaining seconds out anew from
 * a fixed end time at each tick.
 */
#include "game/table/TimerBase.h"

#include <cmath>

#include "base/Time.h"

namespace tilvora {

void TimerBase::start(int full, int count) {
    if (count <= 0 || count > full) return timerStop();
    _fullTime = full;
    _remainingTime = count;
    _end = time().now() + count;
    if (!time().isArmed(this, &TimerBase::tick)) time().after(1, this, &TimerBase::tick);
}

void TimerBase::tick() {
    // Armed before timerTick(), so that a timerStop() in there cancels this one too.
    time().after(1, this, &TimerBase::tick);
    timerTick();
}

void TimerBase::timerTick() {
    constexpr double JUST = 0.001;  // seconds; a tick may come that much early
    // An early tick with 4.0004 seconds left gives 4, not 5.
    _remainingTime = static_cast<int>(std::ceil(_end - time().now() - JUST));
    if (_remainingTime <= 0) timerStop();
}

void TimerBase::timerStop() {
    _fullTime = _remainingTime = STOPPED;
    time().cancel(this, &TimerBase::tick);
}

}  // namespace tilvora
