/*
 * Joins two lists that arrive separately, the products and the store's prices, by name regardless
 * of case. Each arrival runs the match again, so either may come first. Lookups hide products that
 * have no price yet.
 */
#include "logic/model/StoreProducts.h"

#include <algorithm>

#include "base/TextTools.h"

namespace tilvora {

void StoreProducts::setMobileProducts(std::vector<MobileProduct> products) {
    _products = std::move(products);
    syncStoreProducts();
}

void StoreProducts::setStorePrices(std::vector<StorePrice> prices) {
    _prices = std::move(prices);
    syncStoreProducts();
}

void StoreProducts::syncStoreProducts() {
    for (MobileProduct& product : _products) {
        const auto found =
            std::ranges::find_if(_prices, [&](const StorePrice& one) { return equalsAnyCase(one.id, product.name); });
        // Without a match the product keeps the price and id it has.
        if (found == _prices.end()) continue;
        product.storePrice = found->price;
        product.storeId = found->id;
    }
}

// Points into _products, so the result must not be kept beyond the next setMobileProducts. Only
// the first product with this id is looked at: if it has no price, the answer is null.
const MobileProduct* StoreProducts::findProductByID(double id) const {
    const auto found = std::ranges::find(_products, id, &MobileProduct::id);
    return found != _products.end() && !found->storePrice.empty() ? &*found : nullptr;
}

const MobileProduct* StoreProducts::findProductByName(const std::string& name) const {
    const auto found =
        std::ranges::find_if(_products, [&](const MobileProduct& one) { return equalsAnyCase(one.name, name); });
    return found != _products.end() && !found->storePrice.empty() ? &*found : nullptr;
}

std::vector<MobileProduct> StoreProducts::packages() const {
    std::vector<MobileProduct> packages;
    for (const MobileProduct& one : _products) {
        // Both parts of the name decide: a canceled payment's entry may contain "package_" too,
        // but is not for sale.
        const bool isPackage = contains(one.name, "package_") && !contains(one.name, "paymentcanceled");
        if (isPackage && !one.storePrice.empty()) packages.push_back(one);
    }
    std::ranges::sort(packages, {}, &MobileProduct::name);
    return packages;
}

}  // namespace tilvora
