#pragma once

#include <vector>

#include "framework/records/MobileProduct.h"

namespace tilvora {

/// What the coin store has to sell.
struct CoinStore {
    std::vector<MobileProduct> packages;  // from the left
    int reward = 0;                       // coins for watching an advert; 0 when there is none

    /// The store as it is now.
    static CoinStore open();
};

}  // namespace tilvora
