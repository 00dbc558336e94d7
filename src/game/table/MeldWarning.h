#pragma once

#include <vector>

#include "game/board/TilesContainer.h"

namespace tilvora {

/// Keeps a player from ending a turn with a wrong meld, which would cost them: it frames the tiles and says what is
/// wrong. The next "Done" goes to the server all the same.
class MeldWarning : public Owner {
public:
    /// `startingTiles` is what the rack held when the turn began, kept by the rack.
    MeldWarning(TilesContainer& board, const std::vector<Tile>& startingTiles)
        : _board(board), _startingTiles(startingTiles) {}

    // Both answer whether there was something to warn of.
    bool warnOfFirstMeld();
    bool warnOfWrongSets();

    /// The player was warned of what lies on the table now.
    bool isGiven() const { return _isGiven; }
    /// The player can't have seen it yet.
    bool isTooNew() const;
    /// Other sets lie there: the next "Done" is looked at anew.
    void forget() { _isGiven = false; }
    /// The player goes on: what was told of this turn or the last, by a warning or by the server, is out of their way.
    void close();
    /// A warning ends with its turn. What the server says of that turn comes afterwards, and stays.
    void endTurn();
    /// The player's next turn begins. Robots are quick: why the last one was refused can still be read for a moment.
    void beginTurn();

private:
    void frameFirstMeld();
    /// False when no set is wrong.
    bool frameWrongSets();
    void show();

    TilesContainer& _board;
    const std::vector<Tile>& _startingTiles;
    bool _isGiven = false, _isShown = false;
    double _givenAt = 0;  // by the clock
};

}  // namespace tilvora
