/*
 * Turns minutes into a moment on the clock, and works out from that moment what to show and when
 * it changes.
 */
#include "game/home/BonusClock.h"

#include <algorithm>
#include <cmath>

#include "base/Loose.h"
#include "ui/pieces/Countdown.h"

namespace tilvora {

BonusClock BonusClock::in(double minutes, double now) {
    constexpr double LONGEST = 100 * 60 - 1;  // 99 hours and 59 minutes: what the panel has room for
    const double left = minutes > 0 ? roundToHundredths(std::min(minutes, LONGEST)) : 0;
    const double whole = std::floor(left);
    const int hundredths = static_cast<int>(100 * (left - whole));
    // The decimals are hundredths of a minute, 0.6 seconds each: 2.5 minutes give 120 + 30
    // seconds.
    return {now + 60 * whole + static_cast<int>(0.6 * hundredths)};
}

int BonusClock::secondsLeft(double now) const {
    return static_cast<int>(std::max(0L, std::lround(dueAt - now)));
}

double BonusClock::nextChange(double now) const {
    // With 10.3 seconds to go, 10 are left, so the change comes after 10.3 - 9 = 1.3 seconds.
    return dueAt - now - (secondsLeft(now) - 1);
}

std::string BonusClock::text(double now) const {
    return Countdown::written(std::max(0, secondsLeft(now) - 1), Countdown::Hours);
}

}  // namespace tilvora
