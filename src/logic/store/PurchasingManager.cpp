/*
 * Leads a player through one payment at a time in the platform's store, and loads the store's
 * prices. init starts the store, onStore asks for prices, and onProducts keeps them and confirms
 * what was paid earlier. purchaseProduct notes the product in _awaited until onPaymentEnd, giveUp
 * or forgetPlayer clears it. The end of a payment is kept in _unseen, and showEnd tells it once
 * the player is back in the game. Events about the player are handed on to the classes for offers,
 * products and coins.
 */
#include "logic/store/PurchasingManager.h"

#include <algorithm>

#include "base/App.h"
#include "base/Json.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Build.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"

namespace tilvora {

namespace {

// Part of the ids that productIds() makes for better offers. It is in small letters, so an id has
// to be lowered before it is searched for this.
constexpr const char* AFTER_CANCEL = "paymentcanceled";
constexpr double LONGEST_PAYMENT = 300;  // seconds until a payment that has not ended is given up
constexpr double SILENCE = 15;           // seconds in the game until the player reads that the store is silent
constexpr double RETURN = 15;            // seconds after a payment in which the player comes back
// Seconds after a payment until the player hears of it. Most of that is over when they come back from the store.
constexpr double UNTIL_QUESTION = 1, UNTIL_NEWS = 4;

/// For the log, only the lengths: whoever knows the texts could claim the coins.
std::string lengthsOf(const StorePurchase& purchase) {
    // A receipt that is no JSON gives an empty token: with a transaction id of 24 characters the
    // result is L1_24_L2_0.
    const std::string token = parseJson(purchase.receipt).value_or(Json())["purchaseToken"].text();
    return "L1_" + toText(purchase.transactionId.size()) + "_L2_" + toText(token.size());
}

}  // namespace

// Makes 39 ids: 11 that are sold, 22 better ones derived from them, 3 around mobile_offer_100, and
// 3 single ones. onProducts compares the number of prices with this number.
std::vector<std::string> PurchasingManager::productIds() {
    std::vector<std::string> sold;
    for (const char* number : {"001", "002", "003", "004", "005"}) sold.push_back(std::string("package_") + number);
    for (const char* number : {"83", "84", "85", "90", "91", "92"})
        sold.push_back(std::string("mobile_offer_") + number);
    std::vector<std::string> ids = sold;
    // Only the plain packages get a capital, as in Package_001. The list `sold` keeps its small
    // letters, so the better ones are called package_001_paymentcanceled_1 on iOS too.
    if (Build::isIos()) {
        for (std::string& id : ids) {
            if (id.starts_with("package")) id[0] = 'P';
        }
    }
    const auto addBetter = [&ids](const std::string& id) {
        for (const char* tier : {"_paymentcanceled_1", "_paymentcanceled_2"}) ids.push_back(id + tier);
    };
    for (const std::string& id : sold) addBetter(id);
    ids.emplace_back("mobile_offer_100");
    addBetter("mobile_offer_100");
    for (const char* id : {AdvertsManager::NO_ADVERTS, "mobile_offer_20", "mobile_offer_21"}) ids.emplace_back(id);
    return ids;
}

PurchasingManager::PurchasingManager() : Single("PurchasingManager") {
    CommunityManager& community = CommunityManager::instance();
    community.listen(CommunityManager::PLAYER_KNOWN, this, &PurchasingManager::onPlayerKnown);
    community.listen(CommunityManager::PLAYER_LEFT, this, &PurchasingManager::forgetPlayer);
    community.listen(CommunityManager::COINS_TOLD, this, &PurchasingManager::onCoinsTold);
    community.listen(CommunityManager::PAYMENT_GIVEN_UP, this, &PurchasingManager::onPaymentGivenUp);
}

void PurchasingManager::onCoinsTold(const int& missing) {
    coinPurchases.onCoinsTold(missing);
}

void PurchasingManager::onPaymentGivenUp() {
    offers.onPaymentGivenUp();
}

void PurchasingManager::onPlayerKnown() {
    if (!models().storeProducts.hasProducts()) products.loadMobileProducts();  // the start may have had no network
    products.loadAllProducts();
    storePurchases.confirmOpen();
    coinPurchases.onPlayerKnown();
}

// Prices.

void PurchasingManager::init() {
    // On a first start _setUp stays None, so loadMissing does not try again, and awaitsPrices()
    // stays false.
    if (!services().purchases->isAvailable()) return (void)track("PurchasingManager_err1");
    track("Purchasing_setupService");
    _setUp = SetUp::Awaited;
    constexpr double PATIENCE = 6;  // seconds; home waits that long with an offer
    _pricesDue = time().now() + PATIENCE;
    app().listen(ACTIVATED, this, &PurchasingManager::onAppActivate);
    services().purchases->start(configuration().storeKey, {this, &PurchasingManager::onStore},
                                {this, &PurchasingManager::onPaymentEnd});
}

void PurchasingManager::onStore(bool& isReady) {
    track(isReady ? "Purchasing_setupSuccessHandler" : "Purchasing_setupFailureHandler");
    _setUp = isReady ? SetUp::Done : SetUp::Failed;
    if (isReady) {
        loadProducts();
    } else {
        // No prices will come from this start, so offers that wait for them go out at their next
        // look.
        _pricesDue = 0;
    }
}

bool PurchasingManager::awaitsPrices() const {
    return !_hasPrices && time().now() < _pricesDue;
}

void PurchasingManager::onAppActivate() {
    constexpr double SCREEN_STANDS = 2.5;  // seconds
    loadMissing();
    time().after(SCREEN_STANDS, this, &PurchasingManager::showEnd);
    if (_awaited.empty()) return;
    // Back in the game, the player waits 15 seconds at most for the end of the payment. One begun
    // at 0 would be given up at 300; after a return at 40 it is given up at 55. giveUp cancels
    // tellSilence, so the notice has to run first.
    time().restart(SILENCE, this, &PurchasingManager::tellSilence);
    time().restart(SILENCE, this, &PurchasingManager::giveUp);
}

void PurchasingManager::loadMissing() {
    // A failed store has to be started again before it can be asked; onStore then loads the
    // prices. While a start is still awaited, nothing is done for it here.
    if (_setUp == SetUp::Failed) {
        init();
    } else if (_setUp == SetUp::Done && !_hasPrices) {
        loadProducts();
    }
    if (!models().storeProducts.hasProducts()) products.loadMobileProducts();
}

void PurchasingManager::loadProducts() {
    track("Purchasing_loadProducts");
    services().purchases->loadPrices(productIds(), {this, &PurchasingManager::onProducts});
}

void PurchasingManager::onProducts(std::vector<StorePrice>& prices) {
    if (prices.empty()) {
        track(_hasRetried ? "Purchasing_loadProductserr3" : "Purchasing_loadProductserr2");
        // There is one such repeat in the whole run, as _hasRetried is not reset. Later attempts
        // come from loadMissing.
        if (!std::exchange(_hasRetried, true)) time().after(2, this, &PurchasingManager::loadProducts);
        return;
    }
    if (prices.size() < productIds().size()) track("Purchasing_loadProductserr1");  // the store does not know them all
    track("Purchasing_loadProductssucc");
    _hasPrices = true;
    models().storeProducts.setStorePrices(std::move(prices));
    const std::vector<StorePurchase> pending = services().purchases->paid();
    for (const StorePurchase& purchase : pending) {
        track("PurchasingManager_PendingState_purchased");
        track("purchaseProduct_succ_" + lengthsOf(purchase));
    }
    track("PurchasingManager_PendingAmount_" + toText(pending.size()));
    storePurchases.confirmPaid();  // what earlier runs have paid
}

// Payments.

bool PurchasingManager::purchaseProduct(const std::string& productId) {
    track("purchaseProduct_" + productId);
    // This also runs for a second wish during a payment, so the player hears again if the store
    // stays silent.
    time().restart(SILENCE, this, &PurchasingManager::tellSilence);
    if (!_awaited.empty()) return true;
    if (productId.empty() || !storePurchases.buy(productId)) {
        // Nothing was begun, so the timer from above must end too, or the player would read of a
        // silent store.
        stopWaiting();
        return false;
    }
    _awaited = productId;
    time().restart(LONGEST_PAYMENT, this, &PurchasingManager::giveUp);
    return true;
}

/// In the background the player is in the store, and may be paying.
void PurchasingManager::tellSilence() {
    if (ScreenState::isBG()) return;
    // _awaited stays set: the payment may still end, and its end is then shown as usual.
    GeneralModel::instance().send(GeneralModelEvent::PRELOADER_EFFECT1, {.toActivate = false});
    showText("UI_StoreProblems");
}

void PurchasingManager::giveUp() {
    // The product must be logged first, since stopWaiting clears _awaited.
    track("purchaseProduct_noAnswer_" + _awaited);
    stopWaiting();
}

void PurchasingManager::stopWaiting() {
    time().cancel(this, &PurchasingManager::giveUp);
    time().cancel(this, &PurchasingManager::tellSilence);
    _awaited.clear();
    GeneralModel::instance().send(GeneralModelEvent::PRELOADER_EFFECT1, {.toActivate = false});
}

bool PurchasingManager::isDuringPurchase() const {
    return !_awaited.empty() || time().now() < _flowEnds;
}

// Timers are cancelled one by one, because endStarted would also end the listening that has to
// outlast each player. The timer of showEnd may run on: it finds _unseen empty. Prices, and a
// repeat of their loading, belong to no player and stay.
void PurchasingManager::forgetPlayer() {
    offers.stop();
    renewal.forgetPlayer();
    products.forgetPlayer();
    coinPurchases.forgetPlayer();
    storePurchases.forgetPlayer();
    last_canceled_purchase.clear();
    time().cancel(this, &PurchasingManager::showText);
    time().cancel(this, &PurchasingManager::askWhetherToTryAgain);
    if (!_awaited.empty()) stopWaiting();
    _unseen.reset();
    _flowEnds = 0;
}

/// A payment that was given up is credited all the same, but shows nothing.
void PurchasingManager::onPaymentEnd(PaymentEnd& end) {
    // An end without a product is taken to be that of the awaited one.
    if (end.productId.empty()) end.productId = _awaited;
    switch (end.kind) {
        case PaymentEnd::Paid:
            track("purchaseSwitch_purchased");
            track("purchaseProduct_succ_" + lengthsOf(end.purchase));
            break;
        case PaymentEnd::Waits: track("purchaseSwitch_deferred"); break;
        case PaymentEnd::Cancelled:
            track("purchaseFailedHandler_Cancel_err" + end.reason);
            track("purchaseCancelledHandler_" + end.productId);
            break;
        case PaymentEnd::Failed: track("purchaseFailedHandler_err" + end.reason); break;
        case PaymentEnd::Void: track("purchaseSwitch_caseEnd_" + end.reason); break;
    }
    // A payment that waits for approval keeps its buyer on the device's list, since it may still
    // be paid. The other unpaid ends take the buyer off.
    if (end.kind == PaymentEnd::Paid) {
        storePurchases.confirmMobilePurchase(end.purchase);
    } else if (end.kind != PaymentEnd::Waits) {
        storePurchases.onUnpaid(end.productId);
    }
    // What follows is only for the payment that the player is waiting for. Case is ignored, since
    // ids differ in it between the systems.
    if (_awaited.empty() || !equalsAnyCase(end.productId, _awaited)) return;
    stopWaiting();
    _flowEnds = time().now() + RETURN;
    if (end.kind == PaymentEnd::Cancelled)
        CommunityManager::instance().registration.saveMobileTrigger(DeviceRegistration::Trigger::PurchaseCanceled,
                                                                    end.productId);  // a better offer may follow
    // In the background this is kept until onAppActivate calls showEnd.
    _unseen = end;
    if (!ScreenState::isBG()) showEnd();
}

void PurchasingManager::showEnd() {
    if (!_unseen) return;
    // Taken out at once, so that a second call shows nothing.
    const PaymentEnd end = *std::exchange(_unseen, std::nullopt);
    // For a payment that ended at 100, _flowEnds is 115. If this runs at 102.5, 2.5 seconds are
    // over: the question comes without delay, the news of a failure after another 1.5.
    const double over = time().now() - (_flowEnds - RETURN);  // since the payment
    switch (end.kind) {
        case PaymentEnd::Paid: return;  // the windows that sell hear StorePurchases::PAID
        case PaymentEnd::Waits: return showText("UI_Purchase_Waits");
        case PaymentEnd::Cancelled:
            return time().after(std::max(0.0, UNTIL_QUESTION - over), this, &PurchasingManager::askWhetherToTryAgain,
                                toLower(end.productId));
        case PaymentEnd::Failed:
        case PaymentEnd::Void:
            time().after(std::max(0.0, UNTIL_NEWS - over), this, &PurchasingManager::showText,
                         std::string("UI_Purchase_NotCharged"));
    }
}

/// Asks only at home: a game is not disturbed.
void PurchasingManager::askWhetherToTryAgain(const std::string& productId) {
    // Whoever breaks off a better offer is not asked again.
    if (contains(productId, AFTER_CANCEL) || !ScreenState::atHome()) return;
    // Set before the event, so that its listeners can read it. It holds only products that the
    // player was asked about, in small letters.
    last_canceled_purchase = productId;
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OPEN_QUENLA_CRY);
}

void PurchasingManager::showText(const std::string& text) {
    GeneralModel::instance().tell(text);
}

}  // namespace tilvora
