#pragma once

#include <algorithm>

#include "base/Loose.h"

namespace tilvora {

/// The player's coins, gifts and level, for the logic and for every screen. What the service says counts at once; coins
/// that still fly to their place on the screen are not shown there yet, nor is a level that the results tell of first.
struct Wallet {
    static constexpr int NOT_LOADED = -100;
    int userBalance = NOT_LOADED;
    int flyingCoins = 0;  // of a game that was won
    int activeBoosters = 0, activeLottery = 0;

    struct Level {
        int skill = 0;
        int rankPercent = 0;  // of the way to the next level
    };
    Level level;          // a game that was won raises it before the service tells
    int skillBefore = 0;  // until the results have told of a new one; else 0

    bool wasUserBalanceLoaded() const { return userBalance != NOT_LOADED; }
    int shownSkill() const { return skillBefore > 0 ? skillBefore : level.skill; }
    int shownBalance() const { return std::max(0, limited(int64_t{userBalance} - flyingCoins)); }
};

}  // namespace tilvora
