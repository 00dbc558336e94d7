/*
 * Feeds tiles and moves as text to a rack model and reads its matrix back as text. One rule runs
 * through the tests: news from the server may change which tiles lie there, but the player's own
 * order stays, unless the rack was reshuffled or belongs to another game.
 */
#include "logic/model/HistoryManager.h"
#include "logic/model/RackModelEvent.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct RackModelTest : ModelTest {
    RackModelTest() {
        rack.listen(RackModelEvent::PASS_TURN, this, &RackModelTest::onTurn);
        rack.updateStartGame("1,1,0/0;2,1,1/0;");
    }
    void onTurn() { asked += "turn "; }

    RackModel& rack = models().rack;
};

TEST_F(RackModelTest, APassedTurnKeepsThePlayersOrder) {
    // Cells don't count, so the first case passes with both tiles elsewhere. A missing tile, or
    // 1,2 in place of 1,1, asks for a view and leaves the rack alone.
    const struct {
        const char *tiles, *asked;
    } cases[] = {{"2,1,0/0;1,1,9/1;", "turn "}, {"2,1;", "view "}, {"2,1;1,2;", "view "}};
    for (const auto& c : cases) {
        rack.updatePassTurn(c.tiles, {});
        rack.refresh();
        EXPECT_EQ(taken(), c.asked) << c.tiles;
        EXPECT_EQ(rack.matrix().getMatrixAsString(), "1,1,0/0;2,1,1/0;");
    }
}

TEST_F(RackModelTest, AViewOfTheTableKeepsThePlayersOrder) {
    // With 1,1 gone and 3,1 new, 2,1 keeps cell 1/0 and 3,1 fills the freed 0/0.
    const struct {
        int game;
        bool isNewRack;
        const char *tiles, *after;
    } cases[] = {{0, false, "2,1,0/0;1,1,0/1;", "1,1,0/0;2,1,1/0;"},
                 {0, false, "2,1,0/0;3,1,1/0;", "3,1,0/0;2,1,1/0;"},
                 {0, true, "2,1,0/0;1,1,0/1;", "2,1,0/0;1,1,0/1;"},
                 {8, false, "2,1,0/0;1,1,0/1;", "2,1,0/0;1,1,0/1;"}};
    for (const auto& c : cases) {
        rack.updateStartGame("1,1,0/0;2,1,1/0;");
        models().game.gameID = c.game;
        rack.updateAllProperties(c.tiles, {.isAfterReshuffle = c.isNewRack});
        EXPECT_EQ(rack.matrix().getMatrixAsString(), c.after) << c.tiles;
    }
}

TEST_F(RackModelTest, AStaleCellIsPutRightAndARefusedMoveStaysAsItWas) {
    Move stale = Move::parseTileMove("1,1,0/8/1/5/0;");
    EXPECT_TRUE(rack.updateTileMove(stale));
    EXPECT_EQ(rack.matrix().getMatrixAsString(), "2,1,1/0;1,1,5/0;");
    // Cell 1/0 is taken by 2,1, with a stale source or a right one; then come column 35 and a tile
    // that isn't on the rack.
    for (const char* text : {"1,1,0/8/1/1/0;", "1,1,0/5/0/1/0;", "1,1,0/8/1/35/0;", "3,1,0/1/0/2/0;"}) {
        Move move = Move::parseTileMove(text);
        EXPECT_FALSE(rack.updateTileMove(move)) << text;
        EXPECT_EQ(move.moveToString(), text);
        EXPECT_EQ(rack.matrix().getMatrixAsString(), "2,1,1/0;1,1,5/0;") << text;
    }
}

TEST_F(RackModelTest, ATileThatWasSortedAwayIsNotTakenForItsTwin) {
    rack.updateStartGame("1,1,0/0;1,2,1/0;");
    // The twin 1,2 lies on 1/0, so the tile must be found by value and deck.
    Move stale = Move::parseTileMove("1,1,0/1/0/5/0;");
    EXPECT_TRUE(rack.updateTileMove(stale));
    EXPECT_EQ(rack.matrix().getMatrixAsString(), "1,2,1/0;1,1,5/0;");
}

TEST_F(RackModelTest, AnEmptyRackHasNothingToSort) {
    // Must still be the last move after sorting nothing.
    HistoryManager::instance().addMove(Move::parseTileMove("1,1,1/0/0/3/3;"));
    rack.updateAllProperties("", {});
    EXPECT_EQ(rack.sortByColor(), 0);
    EXPECT_EQ(HistoryManager::instance().removeLastMove().numOfMoves(), 1);
}

}  // namespace
}  // namespace tilvora
