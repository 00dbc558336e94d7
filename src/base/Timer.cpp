#include "base/Timer.h"

namespace tilvora {

void Timer::start() {
    if (_isRunning) return;
    if (_times > 0 && _count >= _times) _count = 0;
    _isRunning = true;
    time().restart(_seconds, this, &Timer::onDue);
}

void Timer::stop() {
    _isRunning = false;
    time().cancel(this, &Timer::onDue);
}

void Timer::rewind() {
    stop();
    _count = 0;
}

void Timer::onDue() {
    if (!_tick) return;
    ++_count;
    const bool isLast = _times > 0 && _count >= _times;
    _isRunning = !isLast;
    if (_isRunning) time().after(_seconds, this, &Timer::onDue);
    const std::weak_ptr<const void> alive = life();
    _tick();
    // A tick may have ended this timer; one that rewound or started it anew has taken the end back.
    if (isLast && !alive.expired() && _count >= _times) _end();
}

}  // namespace tilvora
