/*
 * Tests the table's model alone: who sits and plays, which moves are announced, and what an empty
 * text of tiles does. Handlers write words into `asked`, and taken() reads and empties it.
 */
#include "logic/model/TableModelEvent.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct TableModelTest : ModelTest {
    TableModelTest() { table.listen(TableModelEvent::UPDATE_PASS_TURN, this, &TableModelTest::onTurn); }
    void onTurn(TableModelEvent::TurnPassed& turn) { asked += turn.dontDrawTile ? "keep " : "draw "; }
    void onMove() { asked += "move "; }

    TableModel& table = models().table;
};

TEST_F(TableModelTest, WhoStoodUpIsKnownButNotSeated) {
    seat(1).updateAllProperties({.playerID = "8"});
    seat(3).updateAllProperties({.isInGame = true, .playerID = "7"});
    // Zero marks a seat that is taken, and a free seat shows its number: 1 and 3 are taken here.
    // In the playing list seat 1 keeps its number, because its player is not in the game.
    EXPECT_EQ(table.getSeatList(), (std::vector<int>{0, 2, 0, 4}));
    EXPECT_EQ(table.getPlayingList(), (std::vector<int>{1, 2, 0, 4}));
    EXPECT_EQ(table.selfSeatNumber(), 3);
    table.reset();
    EXPECT_EQ(table.selfPlayer(), &seat(3));
    EXPECT_EQ(table.selfSeatNumber(), -1);
    EXPECT_EQ(table.freeSeat(), 1);
    EXPECT_TRUE(table.matrix().isEmpty());
}

TEST_F(TableModelTest, AMoveIsShownWhereItEnds) {
    table.listen(TableModelEvent::TILES_MOVE, this, &TableModelTest::onMove);
    table.updatePassTurn(50, "1,1,3/3;2,1,4/3;");
    // Drops the "draw " that updatePassTurn has just caused.
    taken();
    const struct {
        const char* move;
        Step step;
        const char* asked;
    } cases[] = {{"1,1,3/3/3/0/0;", Step::Lift, ""},  // the rack shows it
                 {"1,1,1/0/0/3/3;", Step::Put, "move "},
                 {"1,1,5/3/3/0/0;", Step::Lift, "move "}};  // into a rack that we do not see
    for (const auto& c : cases) {
        Move move = Move::parseTileMove(c.move);
        // The move is accepted in all three cases, also where no event follows.
        EXPECT_TRUE(table.updateTileMove(move, c.step)) << c.move;
        EXPECT_EQ(taken(), c.asked) << c.move;
    }
}

TEST_F(TableModelTest, AnEmptyTextIsAnEmptyTable) {
    table.updateAllProperties(50, "1,1,3/3;");
    table.updateAllProperties(50, "");
    EXPECT_TRUE(table.matrix().isEmpty());
    table.updatePassTurn(50, "");
    EXPECT_TRUE(table.matrix().isEmpty());
    table.updatePassTurn(50, "1,1,3/3;");
    // This call writes the "keep " and leaves the tiles, unlike the empty text with 50 above.
    // updateAllProperties writes no word.
    table.updatePassTurn(-1, "");
    EXPECT_EQ(taken(), "draw draw keep ");
    EXPECT_FALSE(table.matrix().isEmpty()) << "the game is over, and its last table stays until the result shows";
}

}  // namespace
}  // namespace tilvora
