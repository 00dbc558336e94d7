#pragma once

#include <algorithm>

#include "base/Random.h"

namespace tilvora {

/// Between tries to reach a server that does not answer: longer each time, and scattered, so that not all players ask
/// at once when it comes back.
class GrowingPause {
public:
    /// The first is about this long, in seconds; a try that the next one would break off needs time to succeed.
    explicit GrowingPause(double first = 2) : _first(first) {}

    /// Seconds until the next try.
    double next() {
        constexpr double LONGEST = 40;
        _last = std::clamp(2 * _last, _first, LONGEST);
        return _last * (0.75 + dice().real() / 2);
    }
    /// Somebody waits: the next ones are short.
    void beginAnew() { _last = 0; }

private:
    double _first, _last = 0;
};

}  // namespace tilvora
