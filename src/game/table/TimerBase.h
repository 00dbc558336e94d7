#pragma once

#include "base/Events.h"
#include "device/Node.h"

namespace tilvora {

/// Counts the whole seconds of a turn down. It goes by the clock, so ticks that come late do not slow it.
class TimerBase : public Node, public EventSource {
public:
    /// `count` seconds are left of a turn of `full`. What can't be, such as (0, 0), stops it.
    void start(int full, int count);

protected:
    static constexpr int STOPPED = -1;
    int remainingTime() const { return _remainingTime; }
    int fullTime() const { return _fullTime; }
    virtual void timerTick();
    virtual void timerStop();

private:
    void tick();

    double _end = 0;  // on the game's clock
    int _remainingTime = STOPPED, _fullTime = STOPPED;
};

}  // namespace tilvora
