#pragma once

#include <span>
#include <vector>

#include "logic/rules/Matrix.h"

namespace tilvora {

/// A set on the table that holds tiles which the player has laid in the turn that ended.
struct LaidSet {
    Cell first;
    int count = 0;         // of its tiles
    bool isWhole = false;  // all of them are the player's
    /// How it is celebrated: "A" and "B" for what was added to others' tiles or laid as usual, "C" for much at once,
    /// "D" for the first whole sets of a game.
    char effect = 'A';
    bool operator==(const LaidSet&) const = default;
};
/// `ownTiles` is what the player held when the turn began.
std::vector<LaidSet> laidSets(const Matrix& table, std::span<const Tile> ownTiles, bool isFirstOfGame);

}  // namespace tilvora
