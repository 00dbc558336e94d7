#include "logic/store/ProductCatalogue.h"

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
    return BasicResourceManager::instance().configuration().productsVersion;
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
    if (!products.empty()) models().storeProducts.setMobileProducts(std::move(products));
}

void ProductCatalogue::loadAllProducts() {
    const GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string& wanted = wantedVersion();
    if (!wanted.empty() && cache.getStringValueByKey(VERSION) == wanted) {
        if (const auto stored = parseXml(cache.getStringValueByKey(CATALOGUE).value_or("")))
            return models().products.allProducts.setList(parseUserProductListObject(*stored).products);
    }
    rest().ask(RestCalls::ALL_PRODUCTS, {}, this, &ProductCatalogue::onAllProducts);
}

void ProductCatalogue::onAllProducts(RestReply& reply) {
    const auto products = parseUserProductListObject(reply.document).products;
    // Without them nothing can be bought in a game.
    if (products.empty()) return time().restart(_pause.next(), this, &ProductCatalogue::loadAllProducts);
    _pause.beginAnew();
    models().products.allProducts.setList(products);
    // The version comes last: beside an older catalogue it would keep the new one from ever being loaded.
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.setValue(reply.document.write(), CATALOGUE);
    cache.setValue(wantedVersion(), VERSION);
}

void ProductCatalogue::forgetPlayer() {
    endStarted();
    models().products.userProducts.setList({});
}

void ProductCatalogue::loadUserProducts() {
    const std::string& userID = CommunityManager::instance().userID;
    if (!userID.empty()) rest().ask(RestCalls::USER_PRODUCTS, {userID}, this, &ProductCatalogue::onUserProducts);
}

void ProductCatalogue::onUserProducts(RestReply& reply) {
    if (reply.document) models().products.userProducts.setList(parseUserProductListObject(reply.document).products);
}

}  // namespace tilvora
