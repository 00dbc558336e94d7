/*
 * Answers what something costs in the current room and whether the player can have it. Prices come
 * from offered, which combines the catalogue with those that depend on the room; tryToUse adds the
 * report of a shortage. No coins are taken here, and setList must have filled the lists before
 * anything is found in them.
 */
#include "logic/model/ProductsModel.h"

#include "framework/RoomTypesManager.h"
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

// Replaces the whole list, so an empty vector clears it, and pointers that the getters handed out
// before are no longer valid.
void ProductsModel::ProductList::setList(const std::vector<CommunityUserProduct>& products) {
    _byId.clear();
    _byName.clear();
    for (const CommunityUserProduct& product : products) {
        _byId[product.id] = _byName[product.name] = product;
    }
}

const CommunityUserProduct* ProductsModel::ProductList::getProductById(int id) const {
    return find(_byId, id);
}

const CommunityUserProduct* ProductsModel::ProductList::getProductByName(const std::string& name) const {
    return find(_byName, name);
}

std::optional<CommunityUserProduct> ProductsModel::offered(int id) const {
    const GameModel& game = models().game;
    if (id == PRODUCT_ID_GAME) {
        return CommunityUserProduct{
            .id = PRODUCT_ID_GAME, .price = game.account.gamePrice(), .name = "game", .type = PRODUCT_TYPE_GAME};
    }
    const CommunityUserProduct* listed = allProducts.getProductById(id);
    // The room's own robot comes first, then the entry under the id, then the fixed price. In
    // category 5 the name looked up is AddingRobot_5.
    if (id == PRODUCT_ID_ADDING_ROBOT) {
        const std::string ofRoom = "AddingRobot_" + std::to_string(game.room.catID);
        if (const CommunityUserProduct* robot = allProducts.getProductByName(ofRoom)) listed = robot;
        if (!listed) return CommunityUserProduct{.id = PRODUCT_ID_ADDING_ROBOT, .price = ROBOT_PRICE};
    }
    return listed ? std::optional(*listed) : std::nullopt;
}

int ProductsModel::priceOf(int id) const {
    // As unsigned, a negative category becomes a huge number and does not pass for 0 or 1, where
    // robots are free.
    const unsigned category = models().game.room.catID;
    const bool areRobotsFree = category <= 1 || category == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
    if (id == PRODUCT_ID_ADDING_ROBOT && areRobotsFree) return 0;
    return offered(id).value_or(CommunityUserProduct()).price;
}

bool ProductsModel::canUserUseProduct(int id, int count) const {
    const CommunityUserProduct* owned = userProducts.getProductById(id);
    if (owned && owned->type == PRODUCT_TYPE_BACKGROUND) return true;
    const CommunityUserProduct product = offered(id).value_or(CommunityUserProduct());
    const UserAccount& account = models().game.account;
    // Multiplied in 64 bits, because 50000 times 50000 does not fit a 32-bit int.
    int64_t price = int64_t{product.price} * count;
    // With a robot at 20 coins and a game at 100, the balance must reach 120.
    if (id == PRODUCT_ID_ADDING_ROBOT) price += account.gamePrice();  // a robot is of use in a game
    return price == 0 || price <= account.userBalance;
}

bool ProductsModel::tryToUse(int id, int count, WhenShort whenShort) const {
    if (canUserUseProduct(id, count)) return true;
    models().requests().onOutOfCredits(offered(id).value_or(CommunityUserProduct()), whenShort);
    return false;
}

}  // namespace tilvora
