#pragma once

#include <map>
#include <vector>

#include "base/Single.h"
#include "logic/rules/Move.h"

namespace tilvora {

/// The player's tile moves of the running turn, to take them back one by one.
class HistoryManager : public Single<HistoryManager> {
public:
    HistoryManager() : Single("HistoryManager") {}

    void addMove(const Move& move) { _moves.push_back({move.entries, {}}); }
    /// Adds a move of a turn that is played again, as after a reconnect. Where it takes a tile back, both moves go: the
    /// player has nothing to take back there.
    void addReplayed(const Move& move);
    /// Gives the last move back as it was added. There must be one.
    Move removeLastMove() {
        Move last = std::move(_moves.back());
        _moves.pop_back();
        return last;
    }
    bool isEmpty() const { return _moves.empty(); }
    /// Whether any move but those inside the rack can be taken back.
    bool hasTableMoves() const;
    /// What came from the rack and still lies on the table, each with the cell where it stood.
    std::map<Tile, Cell> laidTiles() const;
    void resetHistory() { _moves.clear(); }

private:
    std::vector<Move> _moves;
};

}  // namespace tilvora
