#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Xml.h"

namespace tilvora {

/// A package of coins for money, as the community service offers it.
struct MobileProduct {
    double id = 0;
    std::string name;  // the platform store's own id for it
    int32_t amount = 0, oldAmount = 0, percentage = 0;
    std::string storePrice;  // as the platform store writes it; "" until that is known
};

std::vector<MobileProduct> parseMobileProductList(const Xml& list);

}  // namespace tilvora
