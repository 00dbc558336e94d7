#pragma once

#include <optional>
#include <span>
#include <vector>

#include "logic/rules/Matrix.h"
#include "logic/rules/Sets.h"

namespace tilvora {

/// Where a set of that many tiles can begin on the table, with an empty cell on both sides; none when no row has room.
/// With a column, only there or one cell right of it. The first row stays free.
std::optional<Cell> findPlace(const Matrix& table, int size, std::optional<int> column = std::nullopt);
/// Where that set belongs on a tidy table: groups on the left, runs below the numbers that they begin with.
std::optional<Cell> findPlace(const Matrix& table, int size, const SetCheck& set);

/// Makes room for a rack tile that was dropped on an occupied cell: its neighbours move one cell on, towards the
/// nearest free one of the first `columns`. The moves are in the order in which they can be done; none when the row is
/// full.
struct Shift {
    Cell from, to;
    bool operator==(const Shift&) const = default;
};
std::vector<Shift> shiftInRow(const Matrix& rack, Cell dropped, Cell source, int columns);

/// A tile that is pulled out of the middle of a group leaves a gap: which other tile closes it. `pulled` counts from
/// the left.
struct Closing {
    int tile;    // from the left, in the sequence as it was
    int column;  // where it goes, seen from the sequence's first
    bool operator==(const Closing&) const = default;
};
std::optional<Closing> closeGroup(std::span<const Tile> sequence, int pulled);

}  // namespace tilvora
