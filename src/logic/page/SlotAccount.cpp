/*
 * Carries what the slot machine reports into the player's account, after the delay that the
 * machine asks for. A charge is a difference that is taken off, while a win brings the whole new
 * balance, after which the service is asked for its own. What still waits belongs to the present
 * player and is cancelled when they leave.
 */
#include "logic/page/SlotAccount.h"

#include <algorithm>

#include "base/Loose.h"
#include "base/Time.h"
#include "logic/community/CommunityManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

SlotAccount::SlotAccount() : Single("SlotAccount") {
    CommunityManager::instance().listen(CommunityManager::PLAYER_LEFT, this, &SlotAccount::forgetPlayer);
}

/// What is still to be shown is not for the next one.
void SlotAccount::forgetPlayer() {
    time().cancel(this);
}

const std::string& SlotAccount::membershipID() {
    return logic().membershipID;
}

void SlotAccount::charge(int coins, const Change& change) {
    // Zero or less is ignored, so a charge can never add coins.
    if (coins > 0) time().after(change.delayBy, this, &SlotAccount::showCharge, coins, change.show);
}

void SlotAccount::showCharge(int coins, BalanceShow show) {
    UserAccount& account = models().game.account;
    // Taken off the balance at the time it is shown, so charges that wait together add up: 100
    // less 30 and 20 is 50. Reckoned in 64 bits against overflow, and never below 0: 50 less 80
    // shows 0.
    account.updateUserBalance(std::max(0, limited(int64_t{account.userBalance} - coins)), show);
}

void SlotAccount::takeBalance(const Won& won, const Change& change) {
    time().after(change.delayBy, this, &SlotAccount::showBalance, won, change.show);
}

void SlotAccount::showBalance(const Won& won, BalanceShow show) {
    UserAccount& account = models().game.account;
    // Boosters and lottery are added to what is there, 5 and 2 make 7, and a negative number
    // counts as 0. The balance replaces the old one.
    account.activeBoosters = limited(int64_t{account.activeBoosters} + std::max(0, won.boosters));
    account.activeLottery = limited(int64_t{account.activeLottery} + std::max(0, won.lottery));
    account.updateUserBalance(std::max(0, won.userBalance), show);
    CommunityManager::instance().checkBalance();
}

void SlotAccount::onNoCredits() {
    CommunityManager::instance().self.activateUserBalanceProcess(true);
}

void SlotAccount::keepAlive() {
    logic().echoes.keepAlive();
}

}  // namespace tilvora
