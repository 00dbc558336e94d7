/*
 * Keeps the tile moves of a turn in the order they were made, and reads from them what can still
 * be taken back and where laid tiles came from.
 */
#include "logic/model/HistoryManager.h"

#include <algorithm>

namespace tilvora {

// Expects at least one entry and judges the move by its first. A tile that returns to the rack
// takes all its earlier moves with it.
void HistoryManager::addReplayed(const Move& move) {
    const Move::Entry& now = move.entries.front();
    const auto isOfTile = [&](const Move& other) {
        const Move::Entry& then = other.entries.front();
        return then.value == now.value && then.deck == now.deck;
    };
    if (now.moveType == TABLE_TO_RACK) {
        std::erase_if(_moves, isOfTile);
        return;
    }
    // Only the tile's latest move can be undone: after A to B and B to C, a move from C to B
    // removes the second and keeps the first.
    const auto last = std::find_if(_moves.rbegin(), _moves.rend(), isOfTile);
    const bool isBack =
        last != _moves.rend() && last->entries.front().source == now.destination && last->kind() == TABLE_TO_TABLE;
    if (isBack) {
        // base() of a reverse iterator points one element further on, hence the step before it.
        _moves.erase(std::next(last).base());
    } else {
        addMove(move);
    }
}

bool HistoryManager::hasTableMoves() const {
    return std::ranges::any_of(_moves, [](const Move& move) { return move.kind() != RACK_TO_RACK; });
}

// Goes from oldest to newest, so a tile laid again counts with its latest rack cell.
std::map<Tile, Cell> HistoryManager::laidTiles() const {
    std::map<Tile, Cell> tiles;
    for (const Move& move : _moves) {
        for (const Move::Entry& entry : move.entries) {
            const Tile tile{static_cast<int16_t>(entry.value), static_cast<int16_t>(entry.deck)};
            if (entry.moveType == RACK_TO_TABLE) tiles.insert_or_assign(tile, entry.source);
            if (entry.moveType == TABLE_TO_RACK) tiles.erase(tile);
        }
    }
    return tiles;
}

}  // namespace tilvora
