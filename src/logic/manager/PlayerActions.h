#pragma once

#include "logic/model/BaseModel.h"
#include "logic/rules/Matrix.h"

namespace tilvora {

class LogicManager;

/// What the player does in a turn. Tiles move at once on the screen; the server hears of those that touch the table and
/// has the last word.
class PlayerActions {
public:
    explicit PlayerActions(LogicManager& logic) : _logic(logic) {}

    /// The player moved tiles: the server hears of it unless they stayed in the rack, and it can be taken back.
    void play(const Move& move);
    /// After a lost connection: lays again what the server has not heard of. Does nothing when the table has changed
    /// since.
    void layAgain(const Matrix& laid);
    /// Applies a move to rack and table. False when it cannot be: then nothing has changed.
    bool moveTilesSwitch(Move move, Show show = Show::Yes);

    /// Takes the last move back.
    void undo();
    /// The turn is over, and what it has laid does not count: it goes back to the rack, where all else stays as the
    /// player has arranged it.
    void takeLaidBack();
    /// Ends the turn with what lies on the table.
    void meld();
    /// Ends it with a tile from the pool.
    void getTileFromPool();
    void reshuffle();
    /// Something was done in the player's turn: missed turns are counted anew.
    void noteActivity();

private:
    void tilesMove(const Move& move);

    LogicManager& _logic;
};

}  // namespace tilvora
