#pragma once

#include <cstdint>

namespace tilvora::localserver {

struct Account;

constexpr int BOOSTER_COINS = 5;  // that a booster adds to a win
constexpr int TICKET_COINS = 2;   // that a lottery ticket brings without luck
constexpr int INVITATION_COINS = 19;

/// What players get for a mission, for their time or from a friend.
struct Prize {
    int32_t credits = 0, boosters = 0, lottery = 0;
};

/// Boosters and tickets count only for players of the social network: guests get their coins.
Prize prizeFor(const Account& player, const Prize& prize);
void give(Account& player, const Prize& prize);

}  // namespace tilvora::localserver
