#pragma once

#include <set>
#include <vector>

#include "base/Single.h"
#include "logic/rules/Move.h"

namespace tilvora {

/// The player's tile moves of the running turn, to take them back one by one.
class HistoryManager : public Single<HistoryManager> {
public:
    HistoryManager() : Single("HistoryManager") {}

    void addMove(const Move& move) { _moves.push_back({move.entries, {}}); }
    /// The last one, as it was added. There must be one.
    Move removeLastMove() {
        Move last = std::move(_moves.back());
        _moves.pop_back();
        return last;
    }
    bool isEmpty() const { return _moves.empty(); }
    /// What came from the rack and still lies on the table.
    std::set<Tile> laidTiles() const {
        std::set<Tile> tiles;
        for (const Move& move : _moves) {
            for (const Move::Entry& entry : move.entries) {
                const Tile tile{static_cast<int16_t>(entry.value), static_cast<int16_t>(entry.deck)};
                if (entry.moveType == RACK_TO_TABLE) tiles.insert(tile);
                if (entry.moveType == TABLE_TO_RACK) tiles.erase(tile);
            }
        }
        return tiles;
    }
    void resetHistory() { _moves.clear(); }

private:
    std::vector<Move> _moves;
};

}  // namespace tilvora
