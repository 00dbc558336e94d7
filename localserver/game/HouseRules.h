#pragma once

#include <cstdint>
#include <vector>

#include "logic/rules/Tile.h"

namespace tilvora::localserver {

/// How the games here go. Tests make them short and sure.
struct HouseRules {
    int countdown = 5;       // seconds before a game, once two have joined
    int turnSeconds = 0;     // 0: as the room wants it
    double robotPause = 10;  // no robot waits longer than that before a move
    int robots = 0;          // that many come when somebody waits alone
    double robotWait = 1;    // seconds in which others who are online may come before the robots do
    /// Players who call a robot into a special room pay for it, as on other servers. Here one comes by itself, too.
    bool sellsRobots = true;
    enum class Robots { Play, Draw, Silent } robotsDo = Robots::Play;
    double toldWithResult = 0;             // how often, from 0 to 1, a result tells when the next game begins
    uint64_t seed = 0;                     // of the deals; 0 is another one each time
    std::vector<std::vector<Tile>> racks;  // of the first players in every game, of whom the first begins
};

}  // namespace tilvora::localserver
