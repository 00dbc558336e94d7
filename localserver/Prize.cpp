/*
 * Converts a prize to what the player can use and adds it to the account in memory; saving the
 * account is left to the caller.
 */
#include "localserver/Prize.h"

#include "localserver/Accounts.h"

namespace tilvora::localserver {

Prize prizeFor(const Account& player, const Prize& prize) {
    if (!player.isGuest()) return prize;
    // For a guest, 10 credits, 2 boosters and 1 ticket become 10 + 5 * 2 + 2 * 1 = 22 credits.
    return {prize.credits + BOOSTER_COINS * prize.boosters + TICKET_COINS * prize.lottery};
}

void give(Account& player, const Prize& prize) {
    const Prize given = prizeFor(player, prize);
    player.balance += given.credits;
    player.boosters += given.boosters;
    player.lottery += given.lottery;
}

}  // namespace tilvora::localserver
