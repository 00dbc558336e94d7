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

void Timer::setSeconds(double seconds) {
    _seconds = seconds;
    if (_isRunning) time().restart(_seconds, this, &Timer::onDue);
}

void Timer::onDue() {
    if (_life.expired()) return;
    ++_count;
    const bool isLast = _times > 0 && _count >= _times;
    _isRunning = !isLast;
    if (_isRunning) time().after(_seconds, this, &Timer::onDue);
    // A listener may stop or end this timer: nothing of it is used after a call but what is held here.
    const std::weak_ptr<const void> alive = life();
    const auto end = isLast ? _end : nullptr;
    const auto tick = _tick;
    tick();
    // A tick that rewound or started the timer anew has taken the end back.
    if (end && !alive.expired() && !_life.expired() && _count >= _times) end();
}

}  // namespace tilvora
