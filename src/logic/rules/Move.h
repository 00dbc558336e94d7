#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "logic/rules/Tile.h"

namespace tilvora {

enum TileMoveType {
    RACK_TO_RACK = 0,  // stays on the device
    RACK_TO_TABLE = 1,
    TABLE_TO_TABLE = 2,
    TABLE_TO_RACK = 3,
    INSERT_TO_TABLE = 4,    // RACK_TO_TABLE as the other players see it
    REMOVE_FROM_TABLE = 5,  // TABLE_TO_RACK as the other players see it
};

/// How much of a move a grid does: between two grids, the one lifts and the other puts.
enum class Step { Lift, Put, LiftAndPut };

/// What a player did with tiles in one go. All entries are of one kind.
struct Move {
    struct Entry {
        int value = 0, deck = 0;
        int moveType = RACK_TO_RACK;
        Cell source, destination;
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry> entries;
    /// The tiles that a grid lifted for the entries; they go on to the other grid.
    std::vector<Tile> tiles;

    int numOfMoves() const { return static_cast<int>(entries.size()); }
    /// The kind of the first entry, -1 without one.
    int kind() const { return entries.empty() ? -1 : entries.front().moveType; }

    /// "value,deck,kind/column/row/column/row;" for each tile, as the game server writes and reads it.
    std::string moveToString() const;
    static Move parseTileMove(std::string_view text);

    /// Becomes the move that takes it back.
    void setUndoMove();
    /// Becomes what those see who do not have this rack.
    void setReverseMove();

    bool operator==(const Move& other) const { return entries == other.entries; }
};

}  // namespace tilvora
