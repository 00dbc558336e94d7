#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/LocalServers.h"
#include "localserver/community/CommunityServer.h"
#include "localserver/game/HouseRules.h"

namespace tilvora::localserver {

/// What the one who starts the servers may want.
struct Options {
    std::string folder;             // of players and rooms; "" is where the game keeps its own
    std::string log;                // file of the console's lines; "" is the console
    int port = LocalServers::PORT;  // the first of four
    bool isWithGames = false;       // ends when the last game of this user does
    double delay = 0;               // seconds that each answer comes later
    int offer = OfferCalls::NONE;
    HouseRules rules{.robots = 2, .robotWait = 5, .sellsRobots = false};
    std::vector<std::pair<std::string, Mishap>> mishaps;  // of calls to the community service
};

/// From the program's words, without its name. Throws std::invalid_argument, which says what is wrong.
Options readOptions(const std::vector<std::string>& words);
/// All switches and what they do.
std::string usage();

}  // namespace tilvora::localserver
