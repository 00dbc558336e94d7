#pragma once

#include "base/Callback.h"
#include "base/Time.h"

namespace tilvora {

/// Ticks every `seconds`, `times` times or without end (0).
///
///     Timer _countdown{1, 30, this, &Seat::onSecond, &Seat::onTimeUp};
class Timer : public Owner {
public:
    template <class Class>
    Timer(double seconds, int times, Class* owner, void (Class::*onTick)(), void (Class::*onEnd)() = nullptr)
        : _seconds(seconds), _times(times), _tick(owner, onTick) {
        if (onEnd) _end = {owner, onEnd};
    }
    ~Timer() = default;

    /// Goes on from the count where it stopped; begins anew when all ticks are used up.
    void start();
    /// Keeps the count and never runs the end.
    void stop();
    /// Stops, and the count is 0.
    void rewind();

    bool isRunning() const { return _isRunning; }
    int count() const { return _count; }

    void onDue();

private:
    double _seconds;
    int _times;
    Callback<> _tick, _end;
    int _count = 0;
    bool _isRunning = false;
};

}  // namespace tilvora
