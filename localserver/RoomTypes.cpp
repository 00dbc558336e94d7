/*
 * Holds the fixed table of room kinds and answers questions about it. Rooms asks roomType() for
 * seats and the lowest skill when it opens a room.
 */
#include "localserver/RoomTypes.h"

#include <algorithm>

#include "base/TextTools.h"
#include "logic/rules/Dealer.h"

namespace tilvora::localserver {

const std::vector<RoomType>& roomTypes() {
    // Key, name, price and prize, level, action, category, features, what players may add, seats.
    static const std::vector<RoomType> TYPES = {
        {"rooms", "rooms", 10, 25, 1, "rooms", ORDINARY_ROOMS, "score,jokers_2", "adding_robot"},
        {"oneOnOne", "oneOnOne", 20, 38, 1, "vip", ONE_ON_ONE_ROOMS, "score,jokers_2", "", 2},
        {"vip_8", "vip_hongkong", 50, 150, 3, "vip", 8, "score,reshuffle,jokers_2", "adding_robot"},
        {"jokerRush", "jokerRush", 50, 150, 4, "vip", 14, "score,reshuffle,jokers_4", "adding_robot"},
        {"vip_7", "vip_rio", 100, 300, 6, "vip", 7, "score,reshuffle,ad_free,jokers_2", "adding_robot"},
        {"vip_10", "vip_space", 250, 750, 10, "vip", 10, "score,reshuffle,ad_free,jokers_2", "adding_robot"},
        {"practice", "practice", 0, 0, 1, "practice", PRACTICE_ROOMS, "reshuffle,jokers_2"},
    };
    // The table is built at the first call and lives until the program ends, so references to its
    // rows can be kept.
    return TYPES;
}

int RoomType::jokers() const {
    constexpr std::string_view FEATURE = "jokers_";
    const size_t start = features.find(FEATURE);
    // In "score,jokers_2" the feature starts at 6 and is 7 long, so the number is read from 13 on:
    // 2. Without the feature, the usual number from the rules counts.
    return start == std::string::npos ? JOKERS : toInt(split(features.substr(start + FEATURE.size())).front());
}

const RoomType& roomType(int category) {
    const auto found = std::ranges::find(roomTypes(), category, &RoomType::category);
    // An unknown category gets the first row, so the ordinary rooms must stay at the top of the
    // table.
    return found != roomTypes().end() ? *found : roomTypes().front();
}

}  // namespace tilvora::localserver
