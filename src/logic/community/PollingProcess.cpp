/*
 * Repeats a load on a timer and counts `_left` down, so that a nonzero count also means that it
 * runs.
 */
#include "logic/community/PollingProcess.h"

#include "base/Time.h"

namespace tilvora {

void PollingProcess::start(Rhythm rhythm, First first) {
    if (isRunning()) return;
    const Rhythm usual;
    _rhythm = {rhythm.interval > 0 ? rhythm.interval : usual.interval,
               rhythm.repeat > 0 ? rhythm.repeat : usual.repeat};
    _left = _rhythm.repeat;
    time().restart(_rhythm.interval, this, &PollingProcess::onTick);
    if (first == First::AtOnce) _load();
}

void PollingProcess::stop() {
    _left = 0;
    time().cancel(this, &PollingProcess::onTick);
}

// With 10 repeats of 30 seconds, `AtOnce` loads at 0, 30 and so on to 270, and the end comes at
// 300. `AfterInterval` loads nine times.
void PollingProcess::onTick() {
    if (--_left <= 0) {
        // Stopped first, so that `_end` may start it anew.
        stop();
        return _end();
    }
    time().restart(_rhythm.interval, this, &PollingProcess::onTick);
    _load();
}

}  // namespace tilvora
