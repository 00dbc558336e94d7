#pragma once

#include <vector>

#include "logic/rules/Matrix.h"

namespace tilvora {

enum class Side { Rack, Table };

/// Tiles that a finger has lifted: neighbours in one row, from left to right.
struct HeldTiles {
    std::vector<Tile> tiles;
    Side side = Side::Rack;
    Cell first;          // where the leftmost lay
    bool isOwn = false;  // they came from the player's rack in this turn
};

/// What a drop does: a move, or the reason why the tiles go back.
struct Drop {
    enum Refusal {
        None,
        Unmoved,
        Outside,
        Taken,
        RowFull,      // of the rack: no tile can make room there
        NotOwn,       // tiles of the table stay there
        NotYourTurn,  // only the own rack can be arranged then
    };
    Refusal refusal = None;
    Move move;
    bool isTaken = false;  // another tile lies there, whatever the reason of a refusal
};

struct DropRules {
    bool isOwnTurn = true;
    bool closesGroups = false;  // a tile pulled out of a group's middle leaves no gap
    int rackColumns = 15;       // that are seen
};

/// `first` is the cell for the leftmost tile. A single rack tile on a taken cell of the rack is inserted there.
Drop judgeDrop(const Matrix& rack, const Matrix& table, const HeldTiles& held, Side to, Cell first,
               const DropRules& rules);

}  // namespace tilvora
