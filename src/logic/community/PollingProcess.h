#pragma once

#include <functional>

#include "base/Owner.h"

namespace tilvora {

/// Asks for something again and again until it comes, or the tries are used up.
class PollingProcess : public Owner {
public:
    /// `end` runs when the tries are used up, not when it is stopped.
    PollingProcess(std::function<void()> load, std::function<void()> end)
        : _load(std::move(load)), _end(std::move(end)) {}

    struct Rhythm {
        int interval = 30;  // seconds
        int repeat = 10;
    };
    enum class First { AtOnce, AfterInterval };
    /// Does nothing while it runs already. Values of 0 and less mean the defaults.
    void start(Rhythm rhythm, First first = First::AtOnce);
    void stop();
    bool isRunning() const { return _left > 0; }

private:
    void onTick();

    std::function<void()> _load, _end;
    Rhythm _rhythm;
    int _left = 0;
};

}  // namespace tilvora
