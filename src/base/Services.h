#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Adverts.h"
#include "base/Callback.h"
#include "base/Current.h"
#include "base/HostPage.h"
#include "base/Service.h"
#include "base/SocialNetwork.h"

namespace tilvora {

/// A message of the game's servers to this device.
struct Push {
    bool isOpened = false;  // the player comes by it; or it has arrived while they play
    std::string payload;    // JSON
};

/// What brings them. Its place is `services().pushes`.
class Pushes : public Service {
public:
    /// `pushed` hears of every push from now on, whenever the player permits them.
    virtual void start(const Callback<Push>& /*pushed*/) {}
    /// What pushes to this device are addressed with; "" when there are none.
    virtual std::string token() const { return ""; }
};

class Notifications : public Service {
public:
    /// The number on the app's icon.
    virtual void setBadge(int /*count*/) {}
    /// For systems that want the player's consent to notices.
    virtual void askPermission() {}
    /// Shows a notice at once, outside the window.
    virtual void show(const std::string& /*title*/, const std::string& /*text*/) {}
    /// Shows one after so many seconds, also when the game has ended by then, in place of the one with that number.
    /// False when this device only shows notices of running games.
    virtual bool remind(int /*number*/, double /*after*/, const std::string& /*title*/, const std::string& /*text*/) {
        return false;
    }
    /// None of them comes any more, whichever run has asked for it.
    virtual void forgetReminders() {}
};

/// Something that was paid for in the platform's store.
struct StorePurchase {
    std::string productId, transactionId, transactionDate;
    std::string signature, receipt;  // show to others that it was paid
    std::string account;             // for whom `buy` was called; "" when the store did not keep that
};

/// What the platform's store asks for a product: "4,99 €", written for this player.
struct StorePrice {
    std::string id, price;
};

/// How a payment ended. One that waits for somebody's consent ends again.
struct PaymentEnd {
    enum Kind { Paid, Waits, Cancelled, Failed, Void } kind = Failed;  // Void: refunded, not allowed or the like
    std::string productId;   // "" from a store that doesn't say: the one that is being paid
    StorePurchase purchase;  // once it is paid
    std::string reason;      // in the store's words, for the statistics
};

/// The platform's store. Its place is `services().purchases`.
class Purchases : public Service {
public:
    /// With the public key that the store signs purchases with. `ready` hears whether the store can be used, and
    /// `ended` of every payment from then on, also of those that earlier runs began.
    virtual void start(const std::string& /*key*/, const Callback<bool>& ready, const Callback<PaymentEnd>& /*ended*/) {
        ready(false);
    }
    /// `loaded` gets an empty list when the store does not answer.
    virtual void loadPrices(const std::vector<std::string>& /*ids*/,
                            const Callback<std::vector<StorePrice>>& /*loaded*/) {}
    /// All that is paid and not yet consumed, also by earlier runs.
    virtual std::vector<StorePurchase> paid() const { return {}; }
    /// The player has got it, and can buy it again. `done` hears whether the store has noted that.
    virtual void consume(const StorePurchase& /*purchase*/, const Callback<bool>& /*done*/) {}
    /// Lets the player pay. False when nothing can be bought here.
    virtual bool buy(const std::string& /*productId*/, const std::string& /*account*/) { return false; }
};

class DeepLinks : public Service {
public:
    /// `opened` hears of each link that leads into the game: its parameters, as JSON; of one that leads nowhere the
    /// `error`.
    virtual void start(const Callback<std::string>& /*opened*/) {}
};
class Sharing : public Service {
public:
    /// The player chooses with whom.
    virtual void share(const std::string& /*text*/) {}
};

/// Lets the player write a letter inside the game.
class MailComposer : public Service {
public:
    struct Letter {
        std::string address, subject, html;
    };
    virtual void compose(const Letter& /*letter*/) {}
};

/// Counts the screens and labels that people reach.
class Analytics : public Service {
public:
    struct Hit {
        std::string property;  // whose numbers these are; without one nothing is sent
        std::string appName, appVersion;
        std::string screen;  // "/home_purchase_done"
    };
    virtual void screenView(const Hit& hit);
    bool isAvailable() const override { return !_address.empty(); }
    /// Where hits go.
    void setAddress(std::string address) { _address = std::move(address); }

private:
    std::string _address;
};

/// For tests: sends nothing and remembers all.
class RecordedAnalytics final : public Analytics {
public:
    void screenView(const Hit& hit) override { hits.push_back(hit); }
    bool isAvailable() const override { return true; }

    std::vector<Hit> hits;
};

/// All services as this platform has them. What is left out here is not available. A device puts its own in their
/// places before the game begins, as `device/Desktop.cpp` does:
///
///     services().adverts = std::make_unique<OurAdverts>();
struct Services : Current<Services> {
    std::unique_ptr<Notifications> notifications = std::make_unique<Notifications>();
    std::unique_ptr<Pushes> pushes = std::make_unique<Pushes>();
    std::unique_ptr<Purchases> purchases = std::make_unique<Purchases>();
    std::unique_ptr<Adverts> adverts = std::make_unique<Adverts>();
    std::unique_ptr<SocialNetwork> socialNetwork = std::make_unique<SocialNetwork>();
    std::unique_ptr<DeepLinks> deepLinks = std::make_unique<DeepLinks>();
    std::unique_ptr<Sharing> sharing = std::make_unique<Sharing>();
    std::unique_ptr<MailComposer> mail = std::make_unique<MailComposer>();
    std::unique_ptr<Analytics> analytics = std::make_unique<Analytics>();
    std::unique_ptr<HostPage> page = std::make_unique<HostPage>();
};

inline Services& services() {
    return Services::current();
}

}  // namespace tilvora
