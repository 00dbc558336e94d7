/*
 * Builds and changes the range of accepted turn times so that it never becomes empty.
 */
#include "logic/rules/TurnTimes.h"

#include <algorithm>

namespace tilvora {

TurnTimes TurnTimes::of(int shortest, int longest) {
    TurnTimes times;
    if (isOffered(shortest)) times.shortest = shortest;
    if (isOffered(longest)) times.longest = longest;
    return times.shortest <= times.longest ? times : TurnTimes();
}

TurnTimes TurnTimes::tapped(int seconds) const {
    if (seconds < shortest) return {seconds, longest};
    if (seconds > longest) return {shortest, seconds};
    if (shortest == longest) return *this;
    // Here the range has two different ends, so at[1] and at[-1] stay inside: tapping 30 in 30-120
    // gives 60-120, tapping 60 gives 30-30.
    const auto* const at = std::ranges::find(OFFERED, seconds);
    if (seconds == shortest) return {at[1], longest};
    if (seconds == longest) return {shortest, at[-1]};
    return {shortest, shortest};
}

}  // namespace tilvora
