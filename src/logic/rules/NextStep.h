#pragma once

#include <span>

#include "logic/rules/Matrix.h"

namespace tilvora {

/// What a beginner should do or know next.
enum class NextStep { None, Goal, GetTile, SortByColour, SortByNumber, Rearrange, FirstMeld, PutDown, Done };

struct Situation {
    const Matrix &rack, &table;
    std::span<const Tile> startingTiles;  // what the rack held when the turn began
    bool isOwnTurn = false;
    bool hasLaid = false;         // tiles, in this turn
    bool wasInitialMeld = false;  // the player's first meld counts already
    bool knowsGoal = false, knowsRearranging = false;
};
NextStep nextStep(const Situation& now);

}  // namespace tilvora
