#pragma once

#include <algorithm>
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
    /// Of a turn that is played again: a tile that was taken back since leaves nothing to take back.
    void addReplayed(const Move& move) {
        const Move::Entry& now = move.entries.front();
        const auto isOfTile = [&](const Move& other) {
            const Move::Entry& then = other.entries.front();
            return then.value == now.value && then.deck == now.deck;
        };
        if (now.moveType == TABLE_TO_RACK) return (void)std::erase_if(_moves, isOfTile);
        const auto last = std::find_if(_moves.rbegin(), _moves.rend(), isOfTile);
        const bool isBack =
            last != _moves.rend() && last->entries.front().source == now.destination && last->kind() == TABLE_TO_TABLE;
        isBack ? (void)_moves.erase(std::next(last).base()) : addMove(move);
    }
    /// The last one, as it was added. There must be one.
    Move removeLastMove() {
        Move last = std::move(_moves.back());
        _moves.pop_back();
        return last;
    }
    bool isEmpty() const { return _moves.empty(); }
    bool hasTableMoves() const {
        return std::ranges::any_of(_moves, [](const Move& move) { return move.kind() != RACK_TO_RACK; });
    }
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
