#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Services.h"
#include "base/Single.h"
#include "logic/store/CoinPurchases.h"
#include "logic/store/Offers.h"
#include "logic/store/ProductCatalogue.h"
#include "logic/store/Renewal.h"
#include "logic/store/StorePurchases.h"

namespace tilvora {

/// All that players buy, with a class for each subject. Itself it sells packages of coins through the platform's store:
/// asks it for prices, lets the player pay, and says what became of it. The coins follow by `storePurchases`.
class PurchasingManager : public Owner, public Single<PurchasingManager> {
public:
    PurchasingManager();

    ProductCatalogue products;
    CoinPurchases coinPurchases;
    StorePurchases storePurchases;
    Offers offers;
    Renewal renewal;

    /// Starts the platform's store. A device without one sells nothing.
    void init();
    /// Asks anew for packages and prices that have not come, since there may be a network by now.
    void loadMissing();
    /// The products whose prices the store is asked for.
    static std::vector<std::string> productIds();
    /// The store has just been asked for its prices. It takes some seconds, or never answers.
    bool awaitsPrices() const;

    /// One payment at a time: while the player is led through one, a second wish buys nothing. False when the store
    /// refuses.
    bool purchaseProduct(const std::string& productId);
    /// The store covers the game, or did so a moment ago: the return from it is no new visit of home.
    bool isDuringPurchase() const;
    /// The product of the last purchase that the player broke off.
    std::string last_canceled_purchase;

private:
    // Heard here for the classes above: what those have started, also listening, ends with each player or visit.
    void onPlayerKnown();
    void onCoinsTold(const int& missing);
    void onPaymentGivenUp();
    void forgetPlayer();
    void onStore(bool& isReady);
    void onAppActivate();
    void loadProducts();
    void onProducts(std::vector<StorePrice>& prices);

    void onPaymentEnd(PaymentEnd& end);
    void showEnd();
    void askWhetherToTryAgain(const std::string& productId);
    void tellSilence();
    void giveUp();
    void stopWaiting();
    void showText(const std::string& text);

    enum class SetUp { None, Awaited, Done, Failed };
    SetUp _setUp = SetUp::None;         // of the store
    std::string _awaited;               // the product that the player is about to pay; "" for none
    std::optional<PaymentEnd> _unseen;  // a payment whose end the player has yet to see
    double _flowEnds = 0;               // on the game's clock
    bool _hasRetried = false;           // to load the prices
    bool _hasPrices = false;
    double _pricesDue = 0;  // on the game's clock
};

}  // namespace tilvora
