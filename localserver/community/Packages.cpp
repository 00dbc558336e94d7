/*
 * Builds the table of packages once and looks them up by name or id. Better versions for broken
 * payments are derived from the first twelve rows; the rest are added as they stand.
 */
#include "localserver/community/Packages.h"

#include <algorithm>
#include <vector>

namespace tilvora::localserver {

namespace {

// Ids follow from the base package: 1 gives 13 and 14, 12 gives 35 and 36, so the derived ones
// fill 13 to 36 without overlap. package_003 with 1000 coins becomes 1200 in tier 1 and 1600 in
// tier 2.
Package betterThan(const Package& package, int tier) {
    return {.id = 10 + 2 * package.id + tier,
            .name = package.name + "_paymentcanceled_" + std::to_string(tier),
            .coins = package.coins * (tier == 1 ? 6 : 8) / 5,
            .before = package.coins};
}

/// Clients keep the numbers, so none ever changes. The next package is 40.
std::vector<Package> makePackages() {
    std::vector<Package> all = {{1, "package_001", 100, 0},
                                {2, "package_002", 300, 0},
                                {3, "package_003", 1000, 0},
                                {4, "package_004", 2500, 0},
                                {5, "package_005", 6000, 0},
                                {6, "mobile_offer_83", 500, 300},
                                {7, "mobile_offer_84", 1500, 1000},
                                {8, "mobile_offer_85", 400, 300},
                                {9, "mobile_offer_90", 1200, 1000, 10},
                                {10, "mobile_offer_91", 2500, 2000, 10},
                                {11, "mobile_offer_92", 4000, 3000, 10},
                                {12, "mobile_offer_100", 800, 600}};
    // Walks over a copy, because push_back may move the elements of all.
    for (const Package& package : std::vector(all)) {
        for (const int tier : {1, 2}) all.push_back(betterThan(package, tier));
    }
    // Added after the loop, so they get no better versions.
    for (const Package& alone :
         {Package{37, "mobile_offer_20", 150, 100}, {38, "mobile_offer_21", 250, 100}, {39, "no_ads1", 0, 0}})
        all.push_back(alone);
    return all;
}

}  // namespace

std::span<const Package> packages() {
    // Built at the first call and kept to the end of the program, so the pointers handed out below
    // stay valid.
    static const std::vector<Package> PACKAGES = makePackages();
    return PACKAGES;
}

const Package* packageNamed(std::string_view name) {
    const auto found = std::ranges::find(packages(), name, &Package::name);
    return found == packages().end() ? nullptr : &*found;
}

const Package* packageWithID(int id) {
    const auto found = std::ranges::find(packages(), id, &Package::id);
    return found == packages().end() ? nullptr : &*found;
}

}  // namespace tilvora::localserver
