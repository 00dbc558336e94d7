#pragma once

#include <string>
#include <vector>

#include "base/Services.h"
#include "framework/records/MobileProduct.h"

namespace tilvora {

/// Brings the service's packages and the platform store's prices together, whichever comes first. No screen changes
/// for it: they may come in the middle of a game.
class StoreProducts {
public:
    void setMobileProducts(std::vector<MobileProduct> products);
    void setStorePrices(std::vector<StorePrice> prices);
    bool hasProducts() const { return !_products.empty(); }
    /// Whether the coin store has something to sell.
    bool isSynced() const { return !packages().empty(); }

    // Null when there is none, or as long as its price is missing.
    const MobileProduct* findProductByID(double id) const;
    const MobileProduct* findProductByName(const std::string& name) const;
    /// What the coin store shows: all packages with a price, the smallest first.
    std::vector<MobileProduct> packages() const;

private:
    void syncStoreProducts();

    std::vector<MobileProduct> _products;
    std::vector<StorePrice> _prices;
};

}  // namespace tilvora
