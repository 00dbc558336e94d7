#pragma once

#include <span>
#include <vector>

#include "logic/rules/Matrix.h"

namespace tilvora {

/// How much is made of a set that the player has laid, or laid to.
enum class Praise {
    Joined,  // one tile of theirs completes others'
    Laid,    // more of them do, or a usual set of their own
    Large,   // a whole set of many tiles, or one of many laid at once
    First,   // a whole set, while they have laid none in this game
};

/// A set on the table that holds tiles which the player has laid in the turn that ended.
struct LaidSet {
    Cell first;
    int count = 0;         // of its tiles
    bool isWhole = false;  // all of them are the player's
    Praise praise = Praise::Joined;
    bool operator==(const LaidSet&) const = default;
};
/// `ownTiles` is what the player held when the turn began.
std::vector<LaidSet> laidSets(const Matrix& table, std::span<const Tile> ownTiles, bool isFirstOfGame);

}  // namespace tilvora
