#pragma once

#include <cstdint>

#include "base/Owner.h"

namespace tilvora {

/// Prices and coins are kept here, but belong to others: the operator changes the prices, and the player's other
/// devices the coins. What is known shows at once. This class alone decides when it is asked for again; whoever notices
/// one of these moments only tells it.
///
///     when                              what is asked for again        at most every
///
///     a visit of home begins            packages of coins              10 seconds
///                                       rooms                          10 minutes
///     the player was away, and finds
///     home again                        the player's coins
///     home stays open                   the player's coins             5 minutes
///     a room opens, or the player is
///     back there                        things for coins               10 seconds
///                                       rooms                          10 minutes
///     a game is counted down            things for coins, and rooms    10 seconds
///     the coin store opens              packages of coins; at home
///                                       also the player's coins
///     coins for a game are missing      the player's coins             10 seconds, until they change or 5 minutes
///                                                                      are over
///
/// Without an answer the known prices stay. What has never come is asked for by whoever needs it, and what a game, a
/// gift or a purchase has changed by whoever ends that.
class Renewal : public Owner {
public:
    Renewal();

    void onHome();
    void onReturnToHome();
    void onRoom();
    void onCountdown();
    void onStore();
    void onCoinsMissing();
    void forgetPlayer() { endStarted(); }

private:
    struct Kept {
        void (*ask)();
        int64_t askedAt;  // in ms on the wall clock: prices also change while the device sleeps
    };
    static void renew(Kept& kept, double age = 0);
    void onHomeStays();

    Kept _rooms, _packages, _things;
};

}  // namespace tilvora
