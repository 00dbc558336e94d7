#pragma once

#include <string>

namespace tilvora {

/// When the next daily bonus can be collected. It keeps the moment instead of counting seconds, so late ticks add up to
/// nothing.
struct BonusClock {
    double dueAt = 0;  // seconds on the clock of `time()`

    /// As the service tells it: minutes, of which two decimals count.
    static BonusClock in(double minutes, double now);

    /// Whole seconds; 0 when it is due.
    int secondsLeft(double now) const;
    /// Until what is shown changes.
    double nextChange(double now) const;
    /// "2:05:09". The second that runs is not counted.
    std::string text(double now) const;
};

}  // namespace tilvora
