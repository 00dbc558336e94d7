#pragma once

#include "base/Clock.h"
#include "base/DelayedCalls.h"
#include "base/Loop.h"

namespace tilvora {

/// Delayed calls in real time, whether or not anything is shown.
///
///     time().after(STUCK_ROOM, this, &GeneralController::onStuckOnInitLoadingRoom);
///     time().cancel(&GeneralController::onStuckOnInitLoadingRoom);      // whoever armed it
///     time().restart(1, this, &BigTable::onChanged);                    // cancel mine, arm again
class Time : public DelayedCalls, public LoopPart, public Current<Time> {
public:
    Time();
    ~Time();

    /// Seconds on the clock that all calls, tweens and speeds are measured with.
    double now() const { return Clock::current().seconds(); }

    void turn() override { runDue(); }
    double rest() const override { return nextDue() - now(); }

private:
    double clock() const override { return now(); }
};

inline Time& time() {
    return Time::current();
}

}  // namespace tilvora
