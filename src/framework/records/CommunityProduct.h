#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// Something that a player pays for with coins.
struct CommunityUserProduct {
    int32_t id = 0;
    int32_t price = 0;  // coins
    std::string name;
    int32_t type = 0;
};

/// What is for sale, or what a player owns.
struct CommunityUserProductList {
    std::vector<CommunityUserProduct> products;
    std::optional<int> userBalance;  // the coins after a purchase; other answers lack it
};

CommunityUserProductList parseUserProductListObject(const Xml& list);
/// The body of a purchase.
Xml parseUserProductToXML(const CommunityUserProduct& product);

}  // namespace tilvora
