#include "logic/model/ProductsModel.h"

#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr int ROBOT_PRICE = 20;  // coins, where the catalogue says nothing

template <class Key>
const CommunityUserProduct* find(const std::map<Key, CommunityUserProduct>& products, const Key& key) {
    const auto found = products.find(key);
    return found == products.end() ? nullptr : &found->second;
}

}  // namespace

void ProductsModel::ProductList::setList(const std::vector<CommunityUserProduct>& products) {
    _byId.clear();
    _byName.clear();
    for (const CommunityUserProduct& product : products) {
        _byId[static_cast<int>(product.id)] = _byName[product.name] = product;
    }
}

const CommunityUserProduct* ProductsModel::ProductList::getProductById(int id) const {
    return find(_byId, id);
}

const CommunityUserProduct* ProductsModel::ProductList::getProductByName(const std::string& name) const {
    return find(_byName, name);
}

bool ProductsModel::refuse(const CommunityUserProduct& product, Use use) {
    if (use.opensStore) models().game.send(GameModelEvent::NO_CREDITS, {product.price});
    return false;
}

bool ProductsModel::canUserUseProduct(int id, Use use) {
    const UserAccount& account = models().game.account;
    if (id == PRODUCT_ID_GAME) {
        const CommunityUserProduct entry{
            .id = PRODUCT_ID_GAME, .price = account.gamePrice(), .name = "game", .type = PRODUCT_TYPE_GAME};
        // The model takes the price off when the game begins.
        return account.userWonCredits + account.userBalance >= entry.price * use.count || refuse(entry, use);
    }
    const CommunityUserProduct* owned = userProducts.getProductById(id);
    if (owned && owned->type == PRODUCT_TYPE_BACKGROUND) return true;
    const CommunityUserProduct* listed = allProducts.getProductById(id);
    if (listed && listed->price == 0 && !use.buys) return true;
    CommunityUserProduct product = listed ? *listed : CommunityUserProduct{.id = static_cast<double>(id)};
    if (id == PRODUCT_ID_ADDING_ROBOT) {
        if (!listed) product.price = ROBOT_PRICE;
        const std::string name = "AddingRobot_" + std::to_string(models().game.room.catID);
        if (const CommunityUserProduct* ofRoom = allProducts.getProductByName(name)) product = *ofRoom;
        if (product.price + account.gamePrice() > account.userBalance) return refuse(product, use);
    } else if (product.price * use.count > account.userBalance) {
        return refuse(product, use);
    }
    if (!use.buys) return true;
    if (!listed && id != PRODUCT_ID_ADDING_ROBOT) return false;
    lastProductTryingToUse = product;
    models().requests().buyProduct(product, use.count);
    return true;
}

}  // namespace tilvora
