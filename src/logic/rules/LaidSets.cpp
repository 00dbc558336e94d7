/*
 * Finds the sequences on the table that hold tiles of the player's and grades each by how many are
 * theirs. The whole turn counts too: five tiles laid anywhere raise every set that is wholly the
 * player's to Large, unless First takes precedence.
 */
#include "logic/rules/LaidSets.h"

#include <algorithm>

#include "logic/rules/Sets.h"

namespace tilvora {

namespace {

constexpr int LARGE_SET = 4, LARGE_TURN = 5;  // tiles

}  // namespace

std::vector<LaidSet> laidSets(const Matrix& table, std::span<const Tile> ownTiles, bool isFirstOfGame) {
    const auto ownOf = [&](std::span<const Tile> tiles) {
        return static_cast<int>(std::ranges::count_if(
            tiles, [&](const Tile& tile) { return std::ranges::find(ownTiles, tile) != ownTiles.end(); }));
    };
    const int laid = ownOf(table.tiles());
    std::vector<Sequence> sequences;
    scan(table, sequences);
    std::vector<LaidSet> sets;
    for (const Sequence& sequence : sequences) {
        const int count = static_cast<int>(sequence.tiles.size()), own = ownOf(sequence.tiles);
        // A lone tile is no set, and sequences without a tile of the player's earn nothing.
        if (own == 0 || count == 1) continue;
        const bool isWhole = own == count, isLarge = own >= LARGE_SET || laid >= LARGE_TURN;
        const Praise whole = isFirstOfGame ? Praise::First : isLarge ? Praise::Large : Praise::Laid;
        // In a shared set only its own tiles count: two give Laid, one gives Joined.
        const Praise shared = own >= 2 ? Praise::Laid : Praise::Joined;
        sets.push_back({sequence.first, count, isWhole, isWhole ? whole : shared});
    }
    return sets;
}

}  // namespace tilvora
