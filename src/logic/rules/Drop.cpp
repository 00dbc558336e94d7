/*
 * Judges where lifted tiles may land and turns an allowed drop into a Move, with a refusal in the
 * other cases. Neither grid is changed here: the move still has to be carried out by the caller.
 * The refusals are tested in a fixed order, so the first that applies is the one reported. A drop
 * on a taken rack cell goes through shiftInRow to make room, and a tile pulled out of a group on
 * the table may bring a second entry from closeGroup.
 */
#include "logic/rules/Drop.h"

#include <algorithm>

#include "logic/rules/Placing.h"
#include "logic/rules/Sets.h"

namespace tilvora {

namespace {

int kindOf(Side from, Side to) {
    if (from == Side::Rack) return to == Side::Rack ? RACK_TO_RACK : RACK_TO_TABLE;
    return to == Side::Rack ? TABLE_TO_RACK : TABLE_TO_TABLE;
}

Move::Entry entryOf(Tile tile, int kind, Cell from, Cell to) {
    return {.value = tile.value, .deck = tile.deck, .moveType = kind, .source = from, .destination = to};
}

/// The tile at its cell and, when it was pulled out of a group's middle, the one that closes the gap.
void addClosing(const Matrix& table, Cell pulled, Move& move) {
    // The table must still show the pulled tile, since closeGroup counts it among the group's
    // tiles. Both columns of the answer count from the group's first cell, so a group that begins
    // at column 5 and closes with {2, 1} moves the tile at 7 to 6.
    const std::optional<Sequence> group = sequenceAt(table, pulled);
    const auto closing = group ? closeGroup(group->tiles, pulled.column - group->first.column) : std::nullopt;
    if (!closing) return;
    const Cell first = group->first;
    move.entries.push_back(entryOf(group->tiles[static_cast<size_t>(closing->tile)], TABLE_TO_TABLE,
                                   {first.column + closing->tile, first.row},
                                   {first.column + closing->column, first.row}));
}

Move insertion(const Matrix& rack, const HeldTiles& held, Cell to, int columns) {
    Move move;
    for (const Shift& shift : shiftInRow(rack, to, held.first, columns))
        move.entries.push_back(entryOf(rack.getFrom(shift.from), RACK_TO_RACK, shift.from, shift.to));
    // The held tile comes last, onto the cell that the shifts have cleared. Without shifts the
    // move stays empty, which judgeDrop reads as a full row.
    if (!move.entries.empty()) move.entries.push_back(entryOf(held.tiles.front(), RACK_TO_RACK, held.first, to));
    return move;
}

}  // namespace

Drop judgeDrop(const Matrix& rack, const Matrix& table, const HeldTiles& held, Side to, Cell first,
               const DropRules& rules) {
    const Matrix& grid = to == Side::Rack ? rack : table;
    const int columns = to == Side::Rack ? rules.rackColumns : table.width();
    const int count = static_cast<int>(held.tiles.size());
    bool isTaken = false;
    for (int i = 0; i < count; ++i) {
        const Tile there = grid.getFrom({first.column + i, first.row});
        // Cells under the held tiles themselves do not count, so a set at columns 4 to 6 can slide
        // to 5 to 7.
        isTaken |= there.isThere() && std::ranges::find(held.tiles, there) == held.tiles.end();
    }

    if (to == Side::Table && !rules.isOwnTurn) return {Drop::NotYourTurn, {}, isTaken};  // also for a mere touch
    if (to == held.side && first == held.first) return {Drop::Unmoved, {}};
    if (to == Side::Rack && held.side == Side::Table && !held.isOwn) return {Drop::NotOwn, {}, isTaken};
    // All tiles must fit: three tiles from column 20 would end at 22, outside a table 22 wide.
    const bool isShown =
        first.column >= 0 && first.column + count <= columns && first.row >= 0 && first.row < grid.height();
    if (!isShown) return {Drop::Outside, {}};
    if (isTaken) {
        const bool isInsertion = count == 1 && held.side == Side::Rack && to == Side::Rack;
        if (!isInsertion) return {Drop::Taken, {}, isTaken};
        Move move = insertion(rack, held, first, columns);
        const Drop::Refusal refusal = move.entries.empty() ? Drop::RowFull : Drop::None;
        return {refusal, std::move(move), isTaken};
    }

    Drop drop;
    const int kind = kindOf(held.side, to);
    for (int i = 0; i < count; ++i) {
        drop.move.entries.push_back(entryOf(held.tiles[static_cast<size_t>(i)], kind,
                                            {held.first.column + i, held.first.row}, {first.column + i, first.row}));
    }
    // A lifted set is led by its last tile, which the finger holds.
    std::rotate(drop.move.entries.begin(), drop.move.entries.end() - 1, drop.move.entries.end());
    // The closing entry is added after the rotation, so the tile under the finger stays the first
    // entry.
    if (count == 1 && kind == TABLE_TO_TABLE && rules.closesGroups) addClosing(table, held.first, drop.move);
    return drop;
}

}  // namespace tilvora
