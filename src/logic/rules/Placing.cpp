/*
 * Works out positions without changing a grid: free places for sets on the table, shifts that make
 * room in a rack row, and the tile that closes a gap in a group. The callers turn the answers into
 * moves.
 */
#include "logic/rules/Placing.h"

#include <algorithm>

namespace tilvora {

std::optional<Cell> findPlace(const Matrix& table, int size, std::optional<int> column) {
    const int start = std::max(column.value_or(0), 0);
    for (int row = 1; row < table.height(); ++row) {
        const auto isTaken = [&](int at) { return table.getFrom({at, row}).isThere(); };
        // At column 0 there is no left neighbour to keep clear of.
        bool needsGap = start > 0;
        int free = 0;
        for (int at = start; at < table.width(); ++at) {
            if (isTaken(at)) {
                if (column) break;
                free = 0;
                needsGap = true;
                continue;
            }
            if (needsGap) {
                // This cell becomes the gap after a taken one. For three tiles in a row taken only
                // at column 3, columns 0 to 2 would touch it, 4 is the gap, and the place begins
                // at 5.
                if (isTaken(at - 1)) continue;
                needsGap = false;
            }
            if (++free < size) continue;
            // Past the right edge getFrom gives an empty tile, so a set may end in the last
            // column.
            if (!isTaken(at + 1)) return Cell{at - size + 1, row};
            free = 0;
            needsGap = true;
        }
    }
    return std::nullopt;
}

std::optional<Cell> findPlace(const Matrix& table, int size, const SetCheck& set) {
    constexpr int GROUPS[] = {0, 4}, BEFORE_ONE = 8;
    if (set.kind == SetKind::Run) {
        // A run from 1 begins at column 9, and one from 10 to 13 just fills 18 to 21.
        if (const auto place = findPlace(table, size, BEFORE_ONE + set.firstNumber)) return place;
    } else {
        for (const int column : GROUPS) {
            if (const auto place = findPlace(table, size, column)) return place;
        }
    }
    return findPlace(table, size);
}

std::vector<Shift> shiftInRow(const Matrix& rack, Cell dropped, Cell source, int columns) {
    const auto isTaken = [&](int column) {
        const Cell cell{column, dropped.row};
        // The dragged tile's old cell counts as free, so the row can close up into it.
        return cell != source && rack.getFrom(cell).isThere();
    };
    for (int distance = 1; distance < columns; ++distance) {
        for (const int step : {-1, 1}) {  // the left one wins when both are as near
            const int free = dropped.column + step * distance;
            if (free < 0 || free >= columns || isTaken(free)) continue;
            std::vector<Shift> shifts;
            // Starts beside the free cell and works back to the dropped one. Dropped on 3, with 4
            // taken and 5 free, it gives 4 to 5, then 3 to 4.
            for (int column = free - step; column != dropped.column - step; column -= step)
                shifts.push_back({{column, dropped.row}, {column + step, dropped.row}});
            return shifts;
        }
    }
    return {};
}

std::optional<Closing> closeGroup(std::span<const Tile> sequence, int pulled) {
    const int size = static_cast<int>(sequence.size());
    if (size < 2 || groupPoints(sequence) < 0) return std::nullopt;
    // Pulling an end tile leaves no gap. Of four tiles the nearer end one moves in, so the
    // remaining three stand together.
    if (size == 3 && pulled == 1) return Closing{2, 1};
    if (size == 4 && pulled == 1) return Closing{0, 1};
    if (size == 4 && pulled == 2) return Closing{3, 2};
    return std::nullopt;
}

}  // namespace tilvora
