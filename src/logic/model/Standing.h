#pragma once

#include <string>

namespace tilvora {

/// One line of a game's result, the winner's first.
struct Standing {
    std::string id;  // of the player, on the game server
    std::string displayName, userID, avatarURL;
    int score = 0;
    int skill = 0;
    bool isRobot = false;
};

}  // namespace tilvora
