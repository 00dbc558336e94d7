#pragma once

#include <algorithm>

#include "base/Random.h"

namespace tilvora {

/// Between tries to reach a server that does not answer: longer each time, and scattered, so that not all players ask
/// at once when it comes back.
class GrowingPause {
public:
    /// The first is about this long, in seconds; a try that the next one would break off needs time to succeed. The
    /// longest is shorter where a player waits.
    explicit GrowingPause(double first = 2, double longest = 40) : _first(first), _longest(longest) {}

    /// Seconds until the next try.
    double next() {
        _last = std::clamp(2 * _last, _first, _longest);
        return _last * (0.75 + dice().real() / 2);
    }
    /// Somebody waits: the next ones are short.
    void beginAnew() { _last = 0; }

private:
    double _first, _longest, _last = 0;
};

}  // namespace tilvora
