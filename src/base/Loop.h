#pragma once

#include <array>
#include <limits>
#include <mutex>
#include <vector>

#include "base/Current.h"

namespace tilvora {

constexpr double FOREVER = std::numeric_limits<double>::infinity();

/// The order within one turn of the loop.
enum class Phase { Input, Network, Calls, Frame, End };

/// Something that has its turn in the loop: the sockets, the clock, the display.
class LoopPart {
public:
    virtual void turn() = 0;
    /// Seconds until this part needs a turn even if nothing comes from outside: 0 at once, FOREVER if only then.
    virtual double rest() const { return FOREVER; }

protected:
    ~LoopPart() = default;
};

/// Sleeps between turns. The device layer brings one that also wakes for the window's events.
class LoopWaiter {
public:
    virtual ~LoopWaiter() = default;
    /// Returns after `seconds`, or earlier when there is something to read or `wake` was called.
    virtual void wait(double seconds) = 0;
    /// From any thread.
    virtual void wake() = 0;
};

/// One thread runs the game: input, replies, due calls and frames take turns.
class Loop : public Current<Loop> {
public:
    void join(Phase phase, LoopPart* part);
    void leave(LoopPart* part);
    /// The one before may end then: no thread wakes it any more.
    void setWaiter(LoopWaiter* waiter);

    /// One turn, without waiting.
    void turn();
    /// Seconds until some part needs a turn.
    double rest() const;
    /// Turns and sleeps until `quit`, which may have come before; answers its code.
    int run();
    void quit(int code = 0);
    bool isQuitting() const { return _isQuitting; }
    /// Ends the sleep; from any thread.
    void wake();

private:
    std::array<std::vector<LoopPart*>, 5> _parts;
    std::mutex _waking;  // guards the next one, which any thread may wake
    LoopWaiter* _waiter = nullptr;
    bool _isQuitting = false;
    int _code = 0;
};

inline Loop& loop() {
    return Loop::current();
}

}  // namespace tilvora
