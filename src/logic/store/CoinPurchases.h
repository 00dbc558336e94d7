#pragma once

#include "base/Events.h"
#include "logic/community/RESTProtocol.h"
#include "logic/store/ProductUse.h"

namespace tilvora {

/// Buys things for coins. What they are bought for travels with the purchase, and the game controller uses them when
/// the service has taken the coins.
class CoinPurchases : public Owner, public EventSource {
public:
    struct Bought {
        ProductUse use;
        bool isPaid = false;
    };
    static constexpr EventType<Bought> BOUGHT{"coinPurchaseEnd"};
    /// False without a logged-in player, who would pay.
    bool buyProduct(const ProductUse& use);
    void forgetPlayer() { endStarted(); }

private:
    void buyNext(const ProductUse& use, int bought);
    /// How many are bought already, and the coins before this one.
    struct Step {
        int bought = 0, coins = 0;
    };
    void onBought(const ProductUse& use, Step step, RestReply& reply);
    static bool takeBalance(int balance, int price);
    void finish(ProductUse use, int bought);
};

}  // namespace tilvora
