#pragma once

#include <string>

#include "base/Events.h"
#include "base/GrowingPause.h"

namespace tilvora {

struct RestReply;

/// Brings what is for sale, for coins and for money, and what the player owns. `Renewal.h` tells when it is asked for
/// again.
class ProductCatalogue : public Owner, public EventSource {
public:
    /// The packages of coins that are sold in the player's country.
    void loadMobileProducts();
    /// The coin store sells something else than before.
    static constexpr EventType<> PACKAGES_CHANGED{"packagesChanged"};
    /// The things for coins: from this device when they are of the configured version, else from the service.
    void loadAllProducts();
    void askForAllProducts();
    /// They have come, perhaps with other prices.
    static constexpr EventType<> PRODUCTS_CAME{"productsCame"};
    void loadUserProducts();
    void forgetPlayer();

private:
    void onMobileProducts(RestReply& reply);
    void onAllProducts(RestReply& reply);
    void onUserProducts(RestReply& reply);

    GrowingPause _pause;
    bool _hasProducts = false;  // without any, nothing can be bought in a game
};

}  // namespace tilvora
