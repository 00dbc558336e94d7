#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/records/CommunityProduct.h"
#include "logic/model/GameRequests.h"

namespace tilvora {

/// What can be had for coins in a game, and what the player already owns.
class ProductsModel {
public:
    enum Id {
        PRODUCT_ID_LOCK_ROOM = 40,
        PRODUCT_ID_GAME = 41,  // its price is the room's
        PRODUCT_ID_AUTO_TURN = 45,
        PRODUCT_ID_SINGLE_MOVE = 46,
        PRODUCT_ID_ADDING_ROBOT = 49,
        PRODUCT_ID_RESHUFFLE_CRAZY = 71
    };
    static constexpr int PRODUCT_TYPE_BACKGROUND = 2, PRODUCT_TYPE_GAME = 3;

    class ProductList {
    public:
        void setList(const std::vector<CommunityUserProduct>& products);
        /// Null when there is none; of several with that id or name, the last.
        const CommunityUserProduct* getProductById(int id) const;
        const CommunityUserProduct* getProductByName(const std::string& name) const;
        void removeProduct(int id) { _byId.erase(id); }

    private:
        std::map<int, CommunityUserProduct> _byId;
        std::map<std::string, CommunityUserProduct> _byName;
    };
    ProductList userProducts, allProducts;

    /// Whether the player owns it or has the coins for it.
    bool canUserUseProduct(int id, int count = 1) const;
    /// Like canUserUseProduct, but a player without the coins hears a sound, and is offered the store unless told
    /// otherwise.
    bool tryToUse(int id, int count = 1, WhenShort whenShort = WhenShort::OfferStore) const;
    /// The product that would be bought for this id: some rooms have robots of their own price. None when it is not for
    /// sale.
    std::optional<CommunityUserProduct> offered(int id) const;
    /// The coins that it takes in this room, as its button says; 0 for what is free or not for sale.
    int priceOf(int id) const;
};

}  // namespace tilvora
