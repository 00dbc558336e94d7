#include "device/Throw.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

ThrowPath pathOf(const Throw& thrown) {
    constexpr double SHORTEST = 0.3, LONGEST = 1, BACK = 0.5;
    constexpr double START_SLOPE = 5;  // of the curve that it slows down by
    constexpr double PAST_THE_END = 0.3;
    const double seconds = std::clamp(std::abs(thrown.speed) / thrown.resistance, SHORTEST, LONGEST);
    const double highest = std::max(thrown.lowest, thrown.highest);
    const double goal = thrown.from + thrown.speed * seconds / START_SLOPE;
    const double end = std::clamp(goal, thrown.lowest, highest);
    const bool beganInside = thrown.from >= thrown.lowest && thrown.from <= highest;
    if (end == goal || !beganInside) return {end, end, seconds, 0};
    return {end + (goal - end) * PAST_THE_END, end, seconds, BACK};
}

}  // namespace tilvora
