#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/records/CommunityProduct.h"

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
        PRODUCT_ID_HINTS = 64,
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

    struct Use {
        int count = 1;
        bool buys = true;        // otherwise it is only asked
        bool opensStore = true;  // when the coins are too few
    };
    /// Whether the player has it or can pay for it. A purchase goes to the community service.
    bool canUserUseProduct(int id, Use use);
    bool canUserUseProduct(int id) { return canUserUseProduct(id, Use()); }

    CommunityUserProduct lastProductTryingToUse;

private:
    static bool refuse(const CommunityUserProduct& product, Use use);
};

}  // namespace tilvora
