#pragma once

#include <string>
#include <vector>

#include "framework/records/MobileProduct.h"

namespace tilvora {

/// Brings the service's packages and the platform store's prices together, whichever comes first. No screen changes
/// for it: they may come in the middle of a game.
class StoreProducts {
public:
    struct StorePrice {
        std::string id, price;
    };

    void setMobileProducts(std::vector<MobileProduct> products);
    void setStorePrices(std::vector<StorePrice> prices);
    bool hasProducts() const { return !_products.empty(); }
    bool isSynced() const { return hasProducts() && !_prices.empty(); }

    // Null when there is none, or as long as one half is missing.
    const MobileProduct* findProductByID(double id) const;
    const MobileProduct* findProductByName(const std::string& name) const;

private:
    void syncStoreProducts();

    std::vector<MobileProduct> _products;
    std::vector<StorePrice> _prices;
};

}  // namespace tilvora
