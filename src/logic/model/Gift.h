#pragma once

namespace tilvora {

/// What a bonus, a mission or a friend brings.
struct Gift {
    int credits = 0, boosters = 0, lottery = 0;
    bool isDailyBonus = false;
};

}  // namespace tilvora
