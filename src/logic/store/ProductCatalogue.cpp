/*
 * Fetches three lists from the service and puts them into the models: packages for money, products
 * for coins, and what the player owns. Each load method asks, and its handler stores the answer.
 * The products for coins may come from the device's cache instead, if its version is the
 * configured one. Failed answers leave the known lists as they are.
 */
#include "logic/store/ProductCatalogue.h"

#include <algorithm>
#include <tuple>

#include "base/Time.h"
#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/GeneralCachManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr const char* VERSION = GeneralCachManager::PRODUCTS_VERSION;
constexpr const char* CATALOGUE = GeneralCachManager::REST_ALL_PRODUCTS;

const std::string& wantedVersion() {
    return configuration().productsVersion;
}

/// What the store's window says of a package.
bool isSame(const MobileProduct& one, const MobileProduct& other) {
    const auto shown = [](const MobileProduct& package) {
        return std::tie(package.name, package.amount, package.oldAmount, package.percentage, package.storePrice);
    };
    return shown(one) == shown(other);
}

}  // namespace

void ProductCatalogue::loadMobileProducts() {
    // The player's settings may not be read yet.
    const std::string country = GeneralCachManager::instance().getStringValueByKey("countryCode").value_or("");
    rest().ask(RestCalls::MOBILE_PRODUCTS, {Build::platform(), country.empty() ? "US" : country}, this,
               &ProductCatalogue::onMobileProducts);
}

void ProductCatalogue::onMobileProducts(RestReply& reply) {
    std::vector<MobileProduct> products = parseMobileProductList(reply.document);
    // An empty list counts as a failed answer, so the known packages stay on sale.
    if (products.empty()) return;
    StoreProducts& store = models().storeProducts;
    // A copy, since the next step replaces the list. A package that is added, removed or moved
    // also counts as a change.
    const std::vector<MobileProduct> before = store.packages();
    store.setMobileProducts(std::move(products));
    if (!std::ranges::equal(before, store.packages(), isSame)) send(PACKAGES_CHANGED);
}

void ProductCatalogue::loadAllProducts() {
    const GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string& wanted = wantedVersion();
    // Without a configured version the stored catalogue is not used. One that cannot be parsed is
    // passed over too, and the service is asked.
    if (!wanted.empty() && cache.getStringValueByKey(VERSION) == wanted) {
        if (const auto stored = parseXml(cache.getStringValueByKey(CATALOGUE).value_or(""))) {
            _hasProducts = true;
            return models().products.allProducts.setList(parseUserProductListObject(*stored).products);
        }
    }
    askForAllProducts();
}

void ProductCatalogue::askForAllProducts() {
    rest().ask(RestCalls::ALL_PRODUCTS, {}, this, &ProductCatalogue::onAllProducts);
}

void ProductCatalogue::onAllProducts(RestReply& reply) {
    const auto products = parseUserProductListObject(reply.document).products;
    if (products.empty()) {
        // Only as long as there is no catalogue does this ask again by itself, after growing
        // pauses. Otherwise the known one serves until somebody calls askForAllProducts.
        if (!_hasProducts) time().restart(_pause.next(), this, &ProductCatalogue::askForAllProducts);
        return;
    }
    _hasProducts = true;
    _pause.beginAnew();
    models().products.allProducts.setList(products);
    // The version comes last: beside an older catalogue it would keep the new one from ever being loaded.
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.setValue(reply.document.write(), CATALOGUE);
    cache.setValue(wantedVersion(), VERSION);
    send(PRODUCTS_CAME);
}

// The catalogue for coins stays, as it belongs to no player. A repeat that was waiting ends here
// too; loadAllProducts makes up for it when the next player is known.
void ProductCatalogue::forgetPlayer() {
    endStarted();
    models().products.userProducts.setList({});
}

void ProductCatalogue::loadUserProducts() {
    const std::string& userID = CommunityManager::instance().userID;
    if (!userID.empty()) rest().ask(RestCalls::USER_PRODUCTS, {userID}, this, &ProductCatalogue::onUserProducts);
}

void ProductCatalogue::onUserProducts(RestReply& reply) {
    // Here an empty list is a valid answer, since a player may own nothing. Only a missing
    // document leaves the old list.
    if (reply.document) models().products.userProducts.setList(parseUserProductListObject(reply.document).products);
}

}  // namespace tilvora
