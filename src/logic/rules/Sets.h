#pragma once

#include <optional>
#include <span>
#include <vector>

#include "logic/rules/Matrix.h"

namespace tilvora {

// A set is a group (one number, different colours) or a run (one colour, numbers in a row). Jokers stand for any tile
// and count as what they stand for.

enum class SetKind { None, Group, Run };

struct SetCheck {
    SetKind kind = SetKind::None;
    int points = -1;
    /// What the first tile of a run stands for.
    int firstNumber = 0;
    bool isValid() const { return points >= 0; }
};

/// At least 3 tiles from left to right. What reads as both is a group.
SetCheck checkSet(std::span<const Tile> tiles);
/// The points of a group or a run of any length; -1 when the tiles are none.
int groupPoints(std::span<const Tile> tiles);
SetCheck checkRun(std::span<const Tile> tiles);

/// One valid set after the other, though no empty cell parts them.
bool areSetsInARow(std::span<const Tile> tiles);

/// Neighbours in one row of a grid, with an empty cell or the edge at both ends.
struct Sequence {
    Cell first;
    std::span<const Tile> tiles;  // in the grid: as it was when it was scanned
    SetCheck check;
};
/// All of a grid, from the top left; `sequences` is emptied first, and can be used again and again.
void scan(const Matrix& grid, std::vector<Sequence>& sequences);
/// The one that holds this cell; none when the cell is empty.
std::optional<Sequence> sequenceAt(const Matrix& grid, Cell cell);
/// What a long press lifts, from left to right: by the last tile of a pair or of a valid set all of it, else one tile.
std::span<const Tile> liftedBy(const Matrix& grid, Cell cell);
/// The points of all sets; -1 when one is not valid or a tile stands alone.
int tablePoints(const Matrix& table);

constexpr int INITIAL_MELD = 30;

/// A first meld counts sets that are made of the player's own tiles only.
struct InitialMeld {
    enum Result { Fine, TooFew, Mixed, Invalid };  // mixed: an own tile lies in a set with others'
    /// Neighbours that a warning points at. Lone tiles come before all else.
    struct Wrong {
        Cell first;
        int count = 0;
        bool isInvalid = false;  // else too few points, or mixed
        bool operator==(const Wrong&) const = default;
    };
    Result result = Fine;
    int points = 0;
    std::vector<Wrong> wrong;
};
/// Without own tiles, when they are not known, it is left to the server.
InitialMeld checkInitialMeld(const Matrix& table, std::span<const Tile> ownTiles);

}  // namespace tilvora
