#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

namespace tilvora {

/// Chance for the game, not for secrets. The same seed gives the same game on every machine.
class Random {
public:
    explicit Random(uint64_t seed) : _state(seed) {}

    /// From 0 to below 1.
    double real() { return static_cast<double>(next() >> 11) * 0x1p-53; }
    /// Like `real`, as a text with that many decimals: "0.1234567".
    std::string text(int decimals);
    /// From `from` to `to`, both included.
    int whole(int from, int to) { return from + static_cast<int>(real() * (static_cast<double>(to) - from + 1)); }
    template <class Range>
    void shuffle(Range& range) {
        for (int i = static_cast<int>(std::size(range)) - 1; i > 0; --i) std::swap(range[i], range[whole(0, i)]);
    }

private:
    uint64_t next();

    uint64_t _state;
};

/// The client's own; tests seed it anew: `dice() = Random(7)`.
Random& dice();

}  // namespace tilvora
