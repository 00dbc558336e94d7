/*
 * Turns the passing of time into whole frame ticks: the loop calls `turn`, which catches up tick
 * by tick, and asks `rest` how long it may wait.
 */
#include "base/Frames.h"

#include "base/Clock.h"

namespace tilvora {

namespace {
constexpr int MADE_UP = 2;  // ticks at most after a late frame
}

Frames::Frames() : _next(Clock::current().seconds() + SECONDS) {
    loop().join(Phase::Frame, this);
}

Frames::~Frames() {
    loop().leave(this);
}

void Frames::stop() {
    _isRunning = false;
}

void Frames::start() {
    if (_isRunning) return;
    _isRunning = true;
    _next = Clock::current().seconds() + SECONDS;
}

void Frames::turn() {
    const double now = Clock::current().seconds();
    if (_isIdle && _next < now) _next = now + SECONDS;  // no listener waited: nothing is late
    // Ten frames late, the next tick is set one frame before now: two run at once, and the other
    // frames are dropped.
    if (now > _next + MADE_UP * SECONDS) _next = now - (MADE_UP - 1) * SECONDS;
    // A listener may call `stop`, so this is asked before each tick.
    while (_isRunning && _next <= now) {
        _next += SECONDS;
        _shown += SECONDS;
        _listeners.deliver(TICK, nullptr);
        runDue();
    }
    _isIdle = !isWaitedFor();
}

double Frames::rest() const {
    return isWaitedFor() ? _next - Clock::current().seconds() : FOREVER;
}

bool Frames::isWaitedFor() const {
    return _isRunning && (_listeners.has(TICK) || nextDue() < FOREVER);
}

}  // namespace tilvora
