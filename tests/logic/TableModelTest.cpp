#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct TableModelTest : ModelTest {
    TableModelTest() {
        table.listen(TableModelEvent::UPDATE_ALL, this, &TableModelTest::onView);
        table.listen(TableModelEvent::UPDATE_PASS_TURN, this, &TableModelTest::onTurn);
        table.updateAllProperties(50, "1,1,3/3;");
        taken();
    }
    void onView(TableModelEvent::Updated& update) { asked += update.hasTiles ? "tiles " : "seats "; }
    void onTurn(TableModelEvent::TurnPassed& turn) { asked += turn.dontDrawTile ? "keep " : "draw "; }

    TableModel& table = models().table;
};

TEST_F(TableModelTest, WhoStoodUpIsKnownButNotSeated) {
    seat(1).updateAllProperties({.playerID = "8"});
    seat(3).updateAllProperties({.isInGame = true, .playerID = "7"});
    EXPECT_EQ(table.getSeatList(), (std::vector<int>{0, 2, 0, 4}));
    EXPECT_EQ(table.getPlayingList(), (std::vector<int>{1, 2, 0, 4}));
    EXPECT_EQ(table.selfSeatNumber(), 3);
    table.reset();
    EXPECT_EQ(table.selfPlayer(), &seat(3));
    EXPECT_EQ(table.selfSeatNumber(), -1);
    EXPECT_EQ(table.freeSeat(), 1);
    EXPECT_TRUE(table.matrix().isEmpty());
}

TEST_F(TableModelTest, AnEmptyTextIsAnEmptyTableOnlyWhenATurnPasses) {
    table.updateAllProperties(50, "");
    EXPECT_EQ(taken(), "seats ");
    EXPECT_FALSE(table.matrix().isEmpty());
    table.updatePassTurn(-1, "");  // the game is over, and its last table stays on the screen
    EXPECT_EQ(taken(), "keep ");
    EXPECT_TRUE(table.matrix().isEmpty());
}

}  // namespace
}  // namespace tilvora
