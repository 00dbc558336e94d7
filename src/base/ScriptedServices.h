#pragma once

#include <string>
#include <vector>

#include "base/LocalStore.h"
#include "base/Owner.h"
#include "base/Services.h"

namespace tilvora {

/// The platform's store. What is paid stays there until it is consumed, also when the program ends.
class ScriptedStore final : public Purchases, public Owner {
public:
    ScriptedStore();

    /// What the next players do when they are to pay.
    PaymentEnd::Kind answer = PaymentEnd::Paid;
    double pause = 1;            // seconds that they take for it
    bool isAway = false;         // nothing reaches it, and nobody hears of it
    bool keepsAccounts = false;  // who has paid; some stores don't know
    std::vector<StorePurchase> open;
    int asked = 0;  // that many times somebody was to pay

    bool isAvailable() const override { return true; }
    void start(const std::string& key, const Callback<bool>& ready, const Callback<PaymentEnd>& ended) override;
    void loadPrices(const std::vector<std::string>& ids, const Callback<std::vector<StorePrice>>& loaded) override;
    std::vector<StorePurchase> paid() const override { return open; }
    void consume(const StorePurchase& purchase, const Callback<>& done) override;
    bool buy(const std::string& productId, const std::string& account) override;

    /// Somebody has paid, here or with another device; the game hears of it with `tell`.
    StorePurchase pay(const std::string& productId, const std::string& account = "");
    void tell(PaymentEnd end) { _ended(end); }

private:
    void endPayment(const std::string& productId, const std::string& account);
    void save();

    Callback<PaymentEnd> _ended;
    LocalStore _kept{"scripted-store"};
};

class ScriptedAdverts final : public Adverts {
public:
    int prepared = 0, played = 0, asked = 0;

    bool isAvailable() const override { return true; }
    void prepareRewardedVideo() override { ++prepared; }
    bool playRewardedVideo() override { return ++played > 0; }
    bool askForConsent() override { return ++asked > 0; }
    bool isConsentAsked() const override { return true; }
};

class ScriptedNetwork final : public SocialNetwork {
public:
    std::string id;      // of the player, once logged in
    std::string wishes;  // what the game has asked for: "invite booster share "

    bool isAvailable() const override { return true; }
    std::string userId() const override { return id; }
    bool share(const Post&) override { return note("share"); }
    bool inviteFriends() override { return note("invite"); }
    bool sendRequest(const std::string& kind, const std::vector<std::string>&) override { return note(kind); }

private:
    bool note(const std::string& wish) {
        wishes += wish + " ";
        return true;
    }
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
