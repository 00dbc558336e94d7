#include "logic/store/CoinPurchases.h"

#include <algorithm>
#include <utility>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/records/CommunityProduct.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr double PATIENCE = 7;      // seconds; a player who waits longer is told that it failed
constexpr double USUAL_ANSWER = 2;  // seconds; one that takes longer may be lost

/// Where the device keeps how many of a product are paid and not used yet.
std::string keyOf(int productId) {
    return "paidProduct_" + CommunityManager::instance().userID + "_" + toText(productId);
}

/// Where the device keeps a payment that is under way: the product, and the balance before it.
std::string paymentKey() {
    return "coinPayment_" + CommunityManager::instance().userID;
}

int stored(int productId) {
    return static_cast<int>(GeneralCachManager::instance().getValueByKey(keyOf(productId)).number().value_or(0));
}

void store(int productId, int count) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    count > 0 ? cache.setValue(count, keyOf(productId)) : cache.invalidate(keyOf(productId));
}

/// Without an answer, any change of the balance counts as paid. Coins that came meanwhile, as a gift or for a game won,
/// may hide the price, and the player must not lose what they have paid for.
bool mayBePaid(int missing) {
    return missing != 0;
}

}  // namespace

bool CoinPurchases::buyProduct(const ProductUse& use) {
    if (CommunityManager::instance().userID.empty()) return false;
    _wishes.push_back({++_lastWish, use});
    _sign.comeSoon();
    time().after(PATIENCE, this, &CoinPurchases::giveUp, _lastWish);
    serve();
    return true;
}

void CoinPurchases::serve() {
    while (!_payment && !_wishes.empty()) {
        const Wish wish = _wishes.front();
        const bool isPaid = unused(wish.use.productId) >= wish.use.count, isRobot = wish.use.seatNumber > 0;
        // The payment before this one may have taken the coins. A robot also needs those that the game itself costs.
        const int product = isRobot ? ProductsModel::PRODUCT_ID_ADDING_ROBOT : wish.use.productId;
        if (!isPaid && models().products.tryToUse(product, wish.use.count)) return pay(wish);
        _wishes.pop_front();
        end({wish.use, isPaid});
    }
}

void CoinPurchases::end(Bought wish) {
    if (_wishes.empty()) _sign.go();
    send(BOUGHT, std::move(wish));
}

/// Of a gift for several players only some may be paid: then the first of them get theirs.
void CoinPurchases::giveUp(int wish) {
    const auto given = std::ranges::find(_wishes, wish, &Wish::number);
    if (given == _wishes.end()) return;
    ProductUse use = given->use;
    _wishes.erase(given);
    const int paid = std::min(unused(use.productId), use.count);
    if (paid > 0 && paid < use.count) {
        std::vector<std::string> receivers = split(use.targetPlayerId);
        if (receivers.size() > static_cast<size_t>(paid)) receivers.resize(static_cast<size_t>(paid));
        use.targetPlayerId = join(receivers);
        use.count = paid;
    }
    end({std::move(use), paid > 0});
}

void CoinPurchases::onPlayerKnown() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const Value payment = cache.getValueByKey(paymentKey());
    cache.invalidate(paymentKey());
    const std::optional<double> before = payment["coins"].number();
    if (before && mayBePaid(static_cast<int>(*before) - models().game.account.userBalance))
        keep(static_cast<int>(payment["product"].number().value_or(0)));
}

void CoinPurchases::forgetPlayer() {
    endStarted();
    _wishes.clear();
    _lent.clear();
    _sign.go();
    _payment.reset();
}

// What is paid, and not used yet.

int CoinPurchases::unused(int productId) const {
    const auto lent = _lent.find(productId);
    return stored(productId) - (lent == _lent.end() ? 0 : lent->second);
}

bool CoinPurchases::take(int productId, int count) {
    if (unused(productId) < count) return false;
    store(productId, stored(productId) - count);
    return true;
}

bool CoinPurchases::lend(int productId) {
    if (unused(productId) < 1) return false;
    ++_lent[productId];
    return true;
}

void CoinPurchases::giveBack(int productId) {
    if (int& lent = _lent[productId]; lent > 0) --lent;
}

void CoinPurchases::keep(int productId) {
    store(productId, stored(productId) + 1);
}

// The payment.

void CoinPurchases::pay(const Wish& wish) {
    _payment = Payment{.number = ++_lastPayment,
                       .wish = wish.number,
                       .productId = wish.use.productId,
                       .price = wish.use.price,
                       .coins = models().game.account.userBalance};
    GeneralCachManager::instance().setValue(Value::Record{{"product", _payment->productId}, {"coins", _payment->coins}},
                                            paymentKey());
    // The service goes by its own price; this field always says 40.
    const CommunityUserProduct product{.id = wish.use.productId, .price = 40, .name = "null"};
    rest().ask(RestCalls::BUY_PRODUCT, {}, {this, &CoinPurchases::onAnswer, _lastPayment},
               parseUserProductToXML(product));
    time().restart(USUAL_ANSWER, this, &CoinPurchases::checkCoins);
}

void CoinPurchases::checkCoins() {
    if (_payment) CommunityManager::instance().self.activateSelfUserProcess(true);
}

void CoinPurchases::onAnswer(int payment, RestReply& reply) {
    const CommunityUserProductList list = parseUserProductListObject(reply.document);
    if (!list.products.empty()) models().products.userProducts.setList(list.products);
    if (!_payment || _payment->number != payment) return;  // the balance has already told
    if (reply.isUnsent) return onUnpaid();
    if (!reply.error.empty()) {
        onUnpaid();
        // Coins that were spent on another device may still be shown here. The next payment would take them for its own
        // price.
        if (!_payment) CommunityManager::instance().checkBalance();
        return;
    }
    if (!list.userBalance) {
        _payment->isOver = true;
        return checkCoins();
    }
    // Any other balance holds coins that the player has yet to hear of.
    const bool isAsExpected = *list.userBalance == int64_t{models().game.account.userBalance} - _payment->price;
    SelfUser& self = CommunityManager::instance().self;
    isAsExpected ? self.outdateAnswers() : self.activateSelfUserProcess(true);
    // Paid even if the balance is as before, since a refusal would be an error: as many coins have come in meanwhile.
    takeBalance(*list.userBalance, _payment->price);
    onPaid();
}

void CoinPurchases::takeBalance(int balance, int price) {
    UserAccount& account = models().game.account;
    // More than is shown: coins that the player has yet to hear of came meanwhile.
    if (balance > account.userBalance) balance = limited(int64_t{account.userBalance} - price);
    if (account.updateUserBalance(balance)) GeneralModel::instance().updateUserBalance({.userBalance = balance});
}

void CoinPurchases::onCoinsTold(int missing) {
    if (!_payment) return;
    _payment->missing += missing;
    if (_payment->missing >= _payment->price) return onPaid();
    if (_payment->isOver) mayBePaid(_payment->missing) ? onPaid() : onUnpaid();
}

void CoinPurchases::onPaid() {
    keep(endPayment().productId);
    serve();
}

void CoinPurchases::onUnpaid() {
    giveUp(endPayment().wish);
    serve();
}

CoinPurchases::Payment CoinPurchases::endPayment() {
    GeneralCachManager::instance().invalidate(paymentKey());
    return *std::exchange(_payment, std::nullopt);
}

}  // namespace tilvora
