#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora::localserver {

constexpr int ORDINARY_ROOMS = 1, PRACTICE_ROOMS = 12, ONE_ON_ONE_ROOMS = 13;

constexpr int HIGHEST_SKILL = 150;  // of players, as clients read it too

/// One kind of room: what a game there costs and brings, and who may enter.
struct RoomType {
    std::string key, name;
    int32_t price = 0, prize = 0;  // coins
    int32_t fromSkill = 1;
    std::string action;
    int32_t category = ORDINARY_ROOMS;
    std::string features;
    std::string extraFeatures;  // "adding_robot": players may ask for robots there
    int32_t seats = 4;
    bool isActive = true;

    int jokers() const;  // "jokers_4" among the features
    /// Coins: as much as a game there; in the ordinary rooms robots come for nothing.
    int robotPrice() const { return action == "vip" ? price : 0; }
    /// The product's name, which also counts those that a player has bought and that have not played yet.
    std::string robot() const { return std::string(ROBOT) + std::to_string(category); }
    static constexpr std::string_view ROBOT = "AddingRobot_";
};

const std::vector<RoomType>& roomTypes();
/// The ordinary ones for a category that is not in the table.
const RoomType& roomType(int category);

}  // namespace tilvora::localserver
