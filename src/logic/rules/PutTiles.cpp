/*
 * Finds the valid sets that already stand together on a rack, adds up their points, and proposes
 * moves that lay them on the table. The rack is not changed, and the table is a copy that the
 * caller does not see altered.
 */
#include "logic/rules/PutTiles.h"

#include "logic/rules/Placing.h"
#include "logic/rules/Sets.h"

namespace tilvora {

ReadySets readySets(const Matrix& rack) {
    std::vector<Sequence> sequences;
    scan(rack, sequences);
    ReadySets ready;
    for (const Sequence& sequence : sequences) {
        if (!sequence.check.isValid()) continue;
        ++ready.count;
        ready.points += sequence.check.points;
    }
    return ready;
}

std::vector<Move> putTiles(const Matrix& rack, Matrix table, int most) {
    std::vector<Sequence> sequences;
    scan(rack, sequences);
    std::vector<Move> moves;
    for (const Sequence& sequence : sequences) {
        if (static_cast<int>(moves.size()) >= most) break;
        if (!sequence.check.isValid()) continue;
        const auto place = findPlace(table, static_cast<int>(sequence.tiles.size()), sequence.check);
        // A set without room is passed over, as a shorter one after it may still fit.
        if (!place) continue;
        Move& move = moves.emplace_back();
        Cell from = sequence.first, to = *place;
        for (const Tile& tile : sequence.tiles) {
            // Marks the cells as taken, so findPlace keeps the next set clear of this one.
            table.insertAt(tile, to);
            move.entries.push_back({tile.value, tile.deck, RACK_TO_TABLE, from, to});
            ++from.column;
            ++to.column;
        }
    }
    return moves;
}

}  // namespace tilvora
