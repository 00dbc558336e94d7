#pragma once

#include <algorithm>
#include <array>
#include <string>

namespace tilvora {

/// The turn times that a player accepts: each of `OFFERED` from the shortest to the longest.
struct TurnTimes {
    static constexpr std::array<int, 3> OFFERED = {30, 60, 120};  // seconds
    static constexpr int USUAL = 60;
    static constexpr bool isOffered(int seconds) { return std::ranges::find(OFFERED, seconds) != OFFERED.end(); }

    int shortest = OFFERED.front(), longest = OFFERED.back();

    /// As the service tells them. What is not offered, like 0 for "never chosen", counts as no limit.
    static TurnTimes of(int shortest, int longest);

    bool accepts(int seconds) const { return shortest <= seconds && seconds <= longest; }
    /// After a tap on one of them. Another one widens the range up to it, an end leaves it; between two ends it leaves
    /// the shortest alone. One always stays.
    TurnTimes tapped(int seconds) const;

    /// "30-120"
    std::string text() const { return std::to_string(shortest) + "-" + std::to_string(longest); }
};

}  // namespace tilvora
