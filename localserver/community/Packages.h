#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace tilvora::localserver {

/// Coins for money, by the name that the platforms' stores have for the package.
struct Package {
    int32_t id = 0;
    std::string name;
    int32_t coins = 0;
    int32_t before = 0;    // coins for that price without the offer; 0 for what is no offer
    int32_t boosters = 0;  // only a bundle has them
};

/// Each package that can be broken off has two better ones, "..._paymentcanceled_1" and "_2".
std::span<const Package> packages();

/// Null when there is none.
const Package* packageNamed(std::string_view name);
const Package* packageWithID(int id);

}  // namespace tilvora::localserver
