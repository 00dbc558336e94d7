#pragma once

#include <string>
#include <vector>

#include "base/LocalStore.h"
#include "base/Owner.h"
#include "base/ScriptedAdverts.h"
#include "base/ScriptedNetwork.h"
#include "base/Services.h"

namespace tilvora {

/// The platform's store. What is paid stays there until it is consumed, also when the program ends.
class ScriptedStore final : public Purchases, public Owner {
public:
    ScriptedStore();

    /// What the next players do when they are to pay.
    PaymentEnd::Kind answer = PaymentEnd::Paid;
    double pause = 1;            // seconds that they take for it
    double priceDelay = 0;       // seconds until it tells its prices
    bool isAway = false;         // it can't be reached, and tells the game nothing
    bool keepsAccounts = false;  // who has paid; some stores don't know
    std::vector<StorePurchase> open;
    int asked = 0;  // how often the game has asked for a payment

    bool isAvailable() const override { return true; }
    void start(const std::string& key, const Callback<bool>& ready, const Callback<PaymentEnd>& ended) override;
    void loadPrices(const std::vector<std::string>& ids, const Callback<std::vector<StorePrice>>& loaded) override;
    std::vector<StorePurchase> paid() const override { return open; }
    void consume(const StorePurchase& purchase, const Callback<bool>& done) override;
    bool buy(const std::string& productId, const std::string& account) override;

    /// Somebody has paid, here or with another device; the game hears of it with `tell`.
    StorePurchase pay(const std::string& productId, const std::string& account = "");
    void tell(PaymentEnd end) { _ended(end); }

private:
    void endPayment(const std::string& productId, const std::string& account);
    void tellPrices(const std::vector<std::string>& ids, const Callback<std::vector<StorePrice>>& loaded) const;
    void save();

    Callback<PaymentEnd> _ended;
    LocalStore _kept{"scripted-store"};
};

/// What phones have, for tests, pictures and play on a desktop. Once there is a platform:
///
///     ScriptedServices phone;
///     phone.store.answer = PaymentEnd::Cancelled;
///     phone.network.id = "7";  // logged in there
///
/// They belong to the platform, so the store remembers what was paid when a test ends the client and starts it again.
struct ScriptedServices {
    ScriptedServices();

    ScriptedStore& store;
    ScriptedAdverts& adverts;
    ScriptedNetwork& network;
};

}  // namespace tilvora
