#pragma once

#include <string>

#include "base/GrowingPause.h"
#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// Brings what is for sale, for coins and for money, and what the player owns.
class ProductCatalogue : public Owner {
public:
    /// The packages of coins that are sold in the player's country.
    void loadMobileProducts();
    /// The things for coins: from this device when they are of the configured version, else from the service.
    void loadAllProducts();
    void loadUserProducts();
    void forgetPlayer();

private:
    void onMobileProducts(RestReply& reply);
    void onAllProducts(RestReply& reply);
    void onUserProducts(RestReply& reply);

    GrowingPause _pause;
};

}  // namespace tilvora
