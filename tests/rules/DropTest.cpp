/*
 * Checks how held tiles are judged when they are dropped, which tiles a long press lifts and which
 * cell a position on the screen belongs to. judgeDrop() reads rack and table and answers with a
 * refusal or a move, and the expected moves are compared in their text form. It changes neither
 * grid, so one pair serves all cases; moves within the rack are then carried out on a copy to show
 * that Matrix accepts them.
 */
#include "logic/rules/Drop.h"

#include <gtest/gtest.h>

#include "logic/rules/CellGrid.h"
#include "logic/rules/Sets.h"

namespace tilvora {
namespace {

TEST(Drop, StandsOrSaysWhyNot) {
    // Rack: 1 2 3 _ _ 6 in orange; table: 7 in orange, blue, red at the first columns of the second row, 9o alone.
    Matrix rack = Matrix::rack(), table = Matrix::table();
    // An entry reads value,deck,column/row. The value counts 13 numbers per colour, so 20 is 13 +
    // 7, the 7 of the second colour.
    rack.initFromString("1,1,0/0;2,1,1/0;3,1,2/0;6,1,5/0;");
    table.initFromString("7,1,0/1;20,1,1/1;33,1,2/1;9,1,9/1;");
    const std::vector<Tile> one = {tileOf(0, 1)}, set = {tileOf(0, 1), tileOf(0, 2), tileOf(0, 3)};
    const std::vector<Tile> laid = {tileOf(0, 9)}, middle = {tileOf(1, 7)};
    // A narrow rack of 3 columns is filled by the 1 2 3 at its start, so the 6 finds no gap to
    // open there. Column 15 is outside by default but allowed with 19 columns.
    const DropRules own, wide{.rackColumns = 19}, narrow{.rackColumns = 3}, others{.isOwnTurn = false},
        closing{.closesGroups = true};
    // The held cell is where the first tile came from, and first is where it shall go. A move
    // entry reads value,deck,kind/from column/from row/to column/to row, with kind 0 within the
    // rack, 1 rack to table, 2 within the table and 3 table to rack. Dropping the 1 on the 2 gives
    // 2,1,0/1/0/0/0 first: the 2 makes way to the left.
    const struct {
        const char* what;
        HeldTiles held;
        Side to;
        Cell first;
        DropRules rules;
        Drop::Refusal refusal;
        const char* move;
    } cases[] = {
        {"to the table", {one, Side::Rack, {0, 0}}, Side::Table, {4, 3}, own, Drop::None, "1,1,1/0/0/4/3;"},
        {"where it was", {one, Side::Rack, {0, 0}}, Side::Rack, {0, 0}, own, Drop::Unmoved, ""},
        {"on another tile", {one, Side::Rack, {0, 0}}, Side::Table, {9, 1}, own, Drop::Taken, ""},
        {"between its neighbours",
         {one, Side::Rack, {0, 0}},
         Side::Rack,
         {1, 0},
         own,
         Drop::None,
         "2,1,0/1/0/0/0;1,1,0/0/0/1/0;"},
        {"into a full row", {{tileOf(0, 6)}, Side::Rack, {5, 0}}, Side::Rack, {1, 0}, narrow, Drop::RowFull, ""},
        {"where nobody sees it", {one, Side::Rack, {0, 0}}, Side::Rack, {15, 0}, own, Drop::Outside, ""},
        {"where a wide screen shows it",
         {one, Side::Rack, {0, 0}},
         Side::Rack,
         {15, 0},
         wide,
         Drop::None,
         "1,1,0/0/0/15/0;"},
        {"in another's turn", {one, Side::Rack, {0, 0}}, Side::Table, {4, 3}, others, Drop::NotYourTurn, ""},
        {"only touched in another's turn",
         {laid, Side::Table, {9, 1}},
         Side::Table,
         {9, 1},
         others,
         Drop::NotYourTurn,
         ""},
        {"the rack in another's turn",
         {one, Side::Rack, {0, 0}},
         Side::Rack,
         {3, 1},
         others,
         Drop::None,
         "1,1,0/0/0/3/1;"},
        {"a set, its last tile first",
         {set, Side::Rack, {0, 0}},
         Side::Table,
         {4, 3},
         own,
         Drop::None,
         "3,1,1/2/0/6/3;1,1,1/0/0/4/3;2,1,1/1/0/5/3;"},
        {"a set one column on",
         {set, Side::Rack, {0, 0}},
         Side::Rack,
         {1, 0},
         own,
         Drop::None,
         "3,1,0/2/0/3/0;1,1,0/0/0/1/0;2,1,0/1/0/2/0;"},
        {"a set over the edge", {set, Side::Rack, {0, 0}}, Side::Table, {20, 3}, own, Drop::Outside, ""},
        {"a set on a tile", {set, Side::Rack, {0, 0}}, Side::Table, {7, 1}, own, Drop::Taken, ""},
        {"another's tile to the rack", {laid, Side::Table, {9, 1}}, Side::Rack, {3, 0}, own, Drop::NotOwn, ""},
        {"an own one back", {laid, Side::Table, {9, 1}, true}, Side::Rack, {3, 0}, own, Drop::None, "9,1,3/9/1/3/0;"},
        {"out of a group", {middle, Side::Table, {1, 1}}, Side::Table, {5, 5}, own, Drop::None, "20,1,2/1/1/5/5;"},
        {"and the group closes",
         {middle, Side::Table, {1, 1}},
         Side::Table,
         {5, 5},
         closing,
         Drop::None,
         "20,1,2/1/1/5/5;33,1,2/2/1/1/1;"},
    };
    for (const auto& c : cases) {
        const Drop drop = judgeDrop(rack, table, c.held, c.to, c.first, c.rules);
        EXPECT_EQ(drop.refusal, c.refusal) << c.what;
        EXPECT_EQ(drop.move.moveToString(), c.move) << c.what;
        // Only a move within the rack can be tried on this one grid, since other kinds need the
        // table as well. It runs on a copy, so the next case finds the rack unchanged.
        Matrix after = rack;
        Move move = drop.move;
        EXPECT_TRUE(drop.move.kind() != RACK_TO_RACK || after.updateTileMove(move)) << c.what;
    }
}

TEST(Drop, ALongPressLiftsAPairOrAValidSetByItsLastTile) {
    Matrix table = Matrix::table();
    table.initFromString("7,1,0/1;20,1,1/1;33,1,2/1;9,1,9/1;1,1,11/1;5,1,12/1;1,2,14/1;5,2,15/1;9,2,16/1;");
    // Column 2 ends the group of 7s and lifts all three, while column 1 lifts one. Column 12 lifts
    // the pair 1 5 although it could not become a set, but column 16 lifts one tile, because 1 5 9
    // is three tiles and no valid set. The empty column 3 gives nothing.
    const struct {
        int column;
        size_t tiles;
    } cases[] = {{2, 3}, {1, 1}, {0, 1}, {3, 0}, {9, 1}, {11, 1}, {12, 2}, {16, 1}};
    for (const auto& c : cases) EXPECT_EQ(liftedBy(table, {c.column, 1}).size(), c.tiles) << c.column;
    // In the middle of a set the touched tile itself is lifted, not the first of its set.
    EXPECT_EQ(liftedBy(table, {1, 1}).front(), tileOf(1, 7));
}

TEST(Drop, ATileBelongsToTheCellThatItCoversMost) {
    const CellGrid grid{.x = 100,
                        .y = 50,
                        .columnStep = 30,
                        .rowStep = 40,
                        .tileWidth = 28,
                        .tileHeight = 38,
                        .columns = 22,
                        .rows = 8};
    // Half a step decides: 13 of 30 to the right and 18 of 40 upwards still belong to the cell,
    // while 17 to the right is past the half of 15 and gives the next column.
    EXPECT_EQ(grid.at(grid.left(3) + 13, grid.top(2) - 18), (Cell{3, 2}));
    EXPECT_EQ(grid.at(grid.left(3) + 17, grid.top(2)), (Cell{4, 2}));
    EXPECT_EQ(grid.at(100 - 40, 50), (Cell{0, 0}));  // beside the first column still counts
}

}  // namespace
}  // namespace tilvora
