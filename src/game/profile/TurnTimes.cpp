/*
 * Answers a tap on a turn time with a new range: one outside widens it, one on an end drops that
 * end.
 */
#include "game/profile/TurnTimes.h"

#include <algorithm>

namespace tilvora {

TurnTimes TurnTimes::tapped(int seconds) const {
    if (seconds < shortest) return {seconds, longest};
    if (seconds > longest) return {shortest, seconds};
    if (shortest == longest) return *this;
    const auto* const at = std::ranges::find(OFFERED, seconds);
    if (seconds == shortest) return {at[1], longest};
    if (seconds == longest) return {shortest, at[-1]};
    return {shortest, shortest};
}

}  // namespace tilvora
