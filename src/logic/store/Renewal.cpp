#include "logic/store/Renewal.h"

#include <cstdlib>

#include "base/Calendar.h"
#include "base/Time.h"
#include "framework/RoomTypesRenewal.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {
// Seconds. Several moments may come together, such as a room and its countdown.
constexpr double TOGETHER = 10, COINS_OLD = 300, ROOMS_OLD = 600;
}  // namespace

Renewal::Renewal()
    : _rooms{[] { RoomTypesRenewal::instance().renew(); }, wallClock()},  // the start reads these two
      _packages{[] { PurchasingManager::instance().products.loadMobileProducts(); }, wallClock()},
      _things{[] { PurchasingManager::instance().products.askForAllProducts(); }, 0} {}

void Renewal::renew(Kept& kept, double age) {
    const int64_t now = wallClock();
    if (static_cast<double>(std::abs(now - kept.askedAt)) < age * 1000) return;
    kept.askedAt = now;
    kept.ask();
}

void Renewal::onHome() {
    renew(_packages, TOGETHER);
    renew(_rooms, ROOMS_OLD);
    time().restart(COINS_OLD, this, &Renewal::onHomeStays);
}

void Renewal::onReturnToHome() {
    CommunityManager::instance().checkBalance();
}

void Renewal::onHomeStays() {
    if (!ScreenState::atHome()) return;  // the next visit begins anew
    if (!ScreenState::isBG()) CommunityManager::instance().checkBalance();
    time().restart(COINS_OLD, this, &Renewal::onHomeStays);
}

void Renewal::onRoom() {
    renew(_things, TOGETHER);
    renew(_rooms, ROOMS_OLD);
}

void Renewal::onCountdown() {
    renew(_things, TOGETHER);
    renew(_rooms, TOGETHER);
}

/// At a table, the coins of a game would show before its result.
void Renewal::onStore() {
    renew(_packages);
    if (!ScreenState::inGame()) CommunityManager::instance().checkBalance();
}

void Renewal::onCoinsMissing() {
    SelfUser& self = CommunityManager::instance().self;
    self.activateUserBalanceProcess(false);  // what has begun earlier would ask later
    self.awaitCoins({.interval = 10, .repeat = 30});
}

}  // namespace tilvora
