#include "base/ScriptedServices.h"

#include <algorithm>
#include <iterator>

#include "base/Calendar.h"
#include "base/Time.h"

namespace tilvora {

namespace {

constexpr const char* PRICES[] = {"0,99 €", "2,99 €", "4,99 €", "9,99 €", "19,99 €"};

template <class Kind, class Service>
Kind& place(std::unique_ptr<Service>& slot) {
    auto made = std::make_unique<Kind>();
    Kind& kind = *made;
    slot = std::move(made);
    return kind;
}

struct StoredField {
    const char* key;
    std::string StorePurchase::*member;
};
constexpr StoredField FIELDS[] = {{"productId", &StorePurchase::productId},
                                  {"transactionId", &StorePurchase::transactionId},
                                  {"receipt", &StorePurchase::receipt},
                                  {"account", &StorePurchase::account}};

}  // namespace

ScriptedStore::ScriptedStore() {
    for (const auto& [transaction, record] : _kept.all()) {
        StorePurchase& purchase = open.emplace_back();
        for (const auto& [key, member] : FIELDS) {
            if (const auto* text = record[key].get<std::string>()) purchase.*member = *text;
        }
    }
}

void ScriptedStore::start(const std::string&, const Callback<bool>& ready, const Callback<PaymentEnd>& ended) {
    _ended = ended;
    ready(!isAway);
}

void ScriptedStore::loadPrices(const std::vector<std::string>& ids, const Callback<std::vector<StorePrice>>& loaded) {
    if (priceDelay > 0) return time().after(priceDelay, this, &ScriptedStore::tellPrices, ids, loaded);
    tellPrices(ids, loaded);
}

void ScriptedStore::tellPrices(const std::vector<std::string>& ids,
                               const Callback<std::vector<StorePrice>>& loaded) const {
    std::vector<StorePrice> prices;
    for (size_t i = 0; i < ids.size() && !isAway; ++i) prices.push_back({ids[i], PRICES[i % std::size(PRICES)]});
    loaded(prices);
}

void ScriptedStore::consume(const StorePurchase& purchase, const Callback<>& done) {
    if (isAway) return;
    std::erase_if(open, [&](const StorePurchase& one) { return one.transactionId == purchase.transactionId; });
    save();
    done();
}

bool ScriptedStore::buy(const std::string& productId, const std::string& account) {
    ++asked;
    time().after(pause, this, &ScriptedStore::endPayment, productId, account);
    return true;
}

StorePurchase ScriptedStore::pay(const std::string& productId, const std::string& account) {
    static int transactions = 0;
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
    if (answer == PaymentEnd::Paid) end.purchase = pay(productId, account);
    if (!isAway) tell(end);
}

void ScriptedStore::save() {
    while (!_kept.all().empty()) _kept.erase(std::string(_kept.all().begin()->first));
    for (const StorePurchase& purchase : open) {
        Value::Record record;
        for (const auto& [key, member] : FIELDS) record[key] = purchase.*member;
        _kept.set(purchase.transactionId, std::move(record));
    }
    _kept.save();
}

ScriptedServices::ScriptedServices()
    : store(place<ScriptedStore>(services().purchases)),
      adverts(place<ScriptedAdverts>(services().adverts)),
      network(place<ScriptedNetwork>(services().socialNetwork)) {}

}  // namespace tilvora
