#pragma once

#include <string>
#include <vector>

namespace tilvora {

/// The end of a game, as the server tells it: the players side by side. Other messages' parts stand in Messages.h.
struct GameResult {
    std::vector<std::string> ids, scores;
    std::string bonusFor;         // the player who gets the coins
    std::string friendsBonusFor;  // one entry for each friend in the game
};

}  // namespace tilvora
