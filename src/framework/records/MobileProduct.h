#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// A package of coins for money, as the community service offers it.
struct MobileProduct {
    double id = 0;
    std::string name;  // the platform store's id for it, perhaps in other letters
    int32_t amount = 0, oldAmount = 0, percentage = 0;

    // What the platform store says; "" until that is known.
    std::string storePrice, storeId;
};

std::vector<MobileProduct> parseMobileProductList(const Xml& list);

}  // namespace tilvora
