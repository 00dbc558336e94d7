#pragma once

#include <deque>
#include <map>
#include <optional>

#include "base/Events.h"
#include "logic/interface/WaitSign.h"
#include "logic/store/ProductUse.h"

namespace tilvora {

struct RestReply;

/// Buys things for coins, one after the other. What they are bought for travels with the wish, and the game controller
/// uses them once they are paid.
///
/// The service may take the coins and its answer get lost: then the balance tells whether the player has paid. A
/// product that is paid after its wish was given up, or that can't be used any more, is kept for the player, and the
/// next wish for it costs nothing.
class CoinPurchases : public Owner, public EventSource {
public:
    struct Bought {
        ProductUse use;
        bool isPaid = false;
    };
    static constexpr EventType<Bought> BOUGHT{"coinPurchaseEnd"};
    /// BOUGHT follows within 7 s. False without a logged-in player, who would pay.
    bool buyProduct(const ProductUse& use);

    /// How many of a product are paid and not used yet. The device remembers them.
    int unused(int productId) const;
    /// Uses up `count` of them. False when there are fewer.
    bool take(int productId, int count = 1);
    /// Sets one aside for a use that may still fail: no other wish gets it until it is given back, to be taken or kept.
    /// If the program ends before that, it is still unused. False when there is none.
    bool lend(int productId);
    void giveBack(int productId);

    /// The service has told the balance. It is `missing` coins less than was known: those may have paid for a purchase
    /// whose answer is lost.
    void onCoinsTold(int missing);
    /// After a login: the program or the last login may have ended in the middle of a payment.
    void onPlayerKnown();
    void forgetPlayer();

private:
    struct Wish {
        int number = 0;
        ProductUse use;
    };
    struct Payment {
        int number = 0, wish = 0;
        int productId = 0, price = 0;
        int coins = 0;        // the balance before it
        int missing = 0;      // coins that have left the balance since
        bool isOver = false;  // there will be no answer
    };
    void serve();
    void pay(const Wish& wish);
    void keep(int productId);
    void checkCoins();
    void onAnswer(int payment, RestReply& reply);
    static void takeBalance(int balance, int price);
    void onPaid();
    void onUnpaid();
    Payment endPayment();
    void giveUp(int wish);
    void end(Bought wish);

    std::deque<Wish> _wishes;  // the first one is served
    std::map<int, int> _lent;  // by product
    std::optional<Payment> _payment;
    WaitSign _sign;  // shown until no wish is left; the answer to a payment may come later
    int _lastWish = 0, _lastPayment = 0;
};

}  // namespace tilvora
