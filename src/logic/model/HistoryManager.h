#pragma once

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
    void resetHistory() { _moves.clear(); }

private:
    std::vector<Move> _moves;
};

}  // namespace tilvora
