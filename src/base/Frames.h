#pragma once

#include "base/DelayedCalls.h"
#include "base/ListenerList.h"
#include "base/Loop.h"

namespace tilvora {

/// The frame tick: 24 a second at any display rate, none while the display is stopped. It needs no graphics.
/// Delayed calls made here stand still with it.
class Frames : public DelayedCalls, public LoopPart, public Current<Frames> {
public:
    static constexpr double SECONDS = 1.0 / 24;

    Frames();
    ~Frames();

    /// `operation()` runs at every tick until the owner ends or stops.
    template <class Class, class Member>
    void listen(Class* owner, Member operation) {
        _listeners.add<void>(TICK, owner, operation);
    }
    template <class Member>
    void unlisten(const Owner* owner, Member operation) {
        _listeners.remove(TICK, owner, Operation(operation));
    }

    /// Stops and starts the ticks, with the display.
    void stop();
    void start();

    void turn() override;
    double rest() const override;

private:
    static constexpr ListenerList::Key TICK{};

    double clock() const override { return _shown; }
    bool isWaitedFor() const;

    ListenerList _listeners;
    double _shown = 0;  // seconds of ticks so far
    double _next;       // when the next tick is due
    bool _isRunning = true;
    bool _isIdle = true;  // no listener waited for a tick when the last turn ended
};

inline Frames& frames() {
    return Frames::current();
}

}  // namespace tilvora
