#pragma once

#include <string>
#include <vector>

#include "logic/rules/Tile.h"

namespace tilvora {

/// One line of a game's result, the winner's first.
struct Standing {
    std::string id;  // of the player, on the game server
    std::string displayName, userID, avatarURL;
    int color = 0;  // the seat
    int score = 0;
    int skill = 0;
    bool isRobot = false;
    std::vector<Tile> rackTiles;  // what was left
};

}  // namespace tilvora
