/*
 * Puts a pretended shop, adverts and social network where the game looks for real ones. A payment
 * begins with `buy` and ends `pause` seconds later in `endPayment`, which has `pay` record it
 * before the game is told. While the program runs `open` is the list that counts, and `_kept` is
 * its copy for the next run, so `pay` and `consume` both call `save`.
 */
#include "base/ScriptedServices.h"

#include <algorithm>
#include <iterator>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "base/Time.h"

namespace tilvora {

namespace {

struct Price {
    std::string_view product, price;
};
constexpr Price PRICES[] = {
    {"package_001", "0,99 €"},     {"package_002", "2,99 €"},      {"package_003", "4,99 €"},
    {"package_004", "9,99 €"},     {"package_005", "19,99 €"},     {"mobile_offer_83", "2,99 €"},
    {"mobile_offer_84", "4,99 €"}, {"mobile_offer_85", "2,99 €"},  {"mobile_offer_90", "4,99 €"},
    {"mobile_offer_91", "9,99 €"}, {"mobile_offer_92", "14,99 €"}, {"mobile_offer_100", "3,99 €"},
    {"mobile_offer_20", "0,99 €"}, {"mobile_offer_21", "0,99 €"},  {"no_ads1", "2,99 €"}};

/// The better package after a broken-off payment, "package_001_paymentcanceled_1", costs as much as the first.
std::string priceOf(const std::string& product) {
    // Without the suffix `find` gives npos and the whole id is compared. "Package_002" becomes
    // "package_002" and costs 2,99 €.
    const auto found =
        std::ranges::find(PRICES, toLower(product.substr(0, product.find("_paymentcanceled"))), &Price::product);
    return std::string(found == std::end(PRICES) ? "4,99 €" : found->price);
}

template <class Kind, class Service>
Kind& place(std::unique_ptr<Service>& slot) {
    auto made = std::make_unique<Kind>();
    // Taken before the move empties `made`; it stays valid for as long as the slot keeps this
    // object.
    Kind& kind = *made;
    slot = std::move(made);
    return kind;
}

// The constructor reads and `save` writes by the same table, so a field that is not in it is empty
// after a restart.
struct StoredField {
    const char* key;
    std::string StorePurchase::* member;
};
constexpr StoredField FIELDS[] = {{"productId", &StorePurchase::productId},
                                  {"transactionId", &StorePurchase::transactionId},
                                  {"receipt", &StorePurchase::receipt},
                                  {"account", &StorePurchase::account}};

}  // namespace

ScriptedStore::ScriptedStore() {
    for (const auto& [transaction, record] : _kept.all()) {
        StorePurchase& purchase = open.emplace_back();
        for (const auto& [key, member] : FIELDS) purchase.*member = record[key].text();
    }
}

void ScriptedStore::start(const std::string&, const Callback<bool>& ready, const Callback<PaymentEnd>& ended) {
    _ended = ended;
    ready(!isAway);
}

void ScriptedStore::loadPrices(const std::vector<std::string>& ids, const Callback<std::vector<StorePrice>>& loaded) {
    // Whether the store is away is decided when the delay is over, not when the game asks.
    if (priceDelay > 0) return time().after(priceDelay, this, &ScriptedStore::tellPrices, ids, loaded);
    tellPrices(ids, loaded);
}

void ScriptedStore::tellPrices(const std::vector<std::string>& ids,
                               const Callback<std::vector<StorePrice>>& loaded) const {
    std::vector<StorePrice> prices;
    if (!isAway) {
        for (const std::string& id : ids) prices.push_back({id, priceOf(id)});
    }
    loaded(prices);
}

void ScriptedStore::consume(const StorePurchase& purchase, const Callback<bool>& done) {
    if (isAway) return done(false);
    // Compared by transaction, as the same product may have been paid for twice.
    std::erase_if(open, [&](const StorePurchase& one) { return one.transactionId == purchase.transactionId; });
    save();
    done(true);
}

bool ScriptedStore::buy(const std::string& productId, const std::string& account) {
    ++asked;
    time().after(pause, this, &ScriptedStore::endPayment, productId, account);
    return true;
}

StorePurchase ScriptedStore::pay(const std::string& productId, const std::string& account) {
    static int transactions = 0;
    // The counter starts again with each run, so the time in front keeps the runs apart; the
    // counter separates payments of the same moment.
    const std::string transaction = std::to_string(wallClock()) + "-" + std::to_string(++transactions);
    open.push_back({.productId = productId,
                    .transactionId = transaction,
                    .receipt = "paid",
                    .account = keepsAccounts ? account : ""});
    save();
    return open.back();
}

void ScriptedStore::endPayment(const std::string& productId, const std::string& account) {
    PaymentEnd end{.kind = answer, .productId = productId};
    // This happens even while the store is away: the game hears nothing, but finds the payment
    // later in `paid`.
    if (answer == PaymentEnd::Paid) end.purchase = pay(productId, account);
    if (!isAway) tell(end);
}

// Empties the copy and writes it anew, so that consumed purchases don't come back with the next
// run.
void ScriptedStore::save() {
    while (!_kept.all().empty()) _kept.erase(std::string(_kept.all().begin()->first));
    for (const StorePurchase& purchase : open) {
        Value::Record record;
        for (const auto& [key, member] : FIELDS) record[key] = purchase.*member;
        _kept.set(purchase.transactionId, std::move(record));
    }
    _kept.save();
}

// Needs the services to exist already, and replaces what was in these three places.
ScriptedServices::ScriptedServices()
    : store(place<ScriptedStore>(services().purchases)),
      adverts(place<ScriptedAdverts>(services().adverts)),
      network(place<ScriptedNetwork>(services().socialNetwork)) {}

}  // namespace tilvora
