#pragma once

#include <algorithm>

#include "base/Random.h"

namespace tilvora {

/// Between tries to reach a server that does not answer: longer each time, and scattered, so that not all players ask
/// at once when it comes back.
class GrowingPause {
public:
    /// Seconds until the next try.
    double next() {
        constexpr double FIRST = 2, LONGEST = 40;
        _last = std::clamp(2 * _last, FIRST, LONGEST);
        return _last * (0.75 + dice().real() / 2);
    }
    /// Somebody waits: the next ones are short.
    void beginAnew() { _last = 0; }

private:
    double _last = 0;
};

}  // namespace tilvora
