#include "tests/logic/GameTest.h"

#include "logic/model/HistoryManager.h"

namespace tilvora {
namespace {

TEST_F(GameTest, EntersARoomAndGoesHome) {
    logic().entry.goToRoom(1);
    EXPECT_EQ(wait(2), "room game ");
    EXPECT_EQ(models().table.selfSeatNumber(), 1);
    EXPECT_TRUE(models().table.selfPlayer()->playerIsActive);
    logic().home.goingHome1();
    EXPECT_EQ(wait(3), "home ");
    EXPECT_FALSE(logic().protocol().isConnected());
    enter();
    EXPECT_TRUE(ScreenState::inGame());
}

TEST_F(GameTest, PlaysToTheEndAgainstRobots) {
    enter();
    desktop.clock().advance(8);
    ASSERT_TRUE(models().game.isGameProgressStatus());
    EXPECT_EQ(models().game.account.userBalance, 490);
    int turns = 0;
    for (int seconds = 0; seconds < 3000 && models().game.isGameProgressStatus(); ++seconds) {
        desktop.clock().advance(1);
        if (!models().game.isSelfTurn() || !models().rack.matrix().noTileRemoved()) continue;
        ++turns;
        const std::vector<Tile> rack = models().rack.matrix().tiles();
        const Matrix& table = models().table.matrix();
        const auto laid = laySets(table, rack, models().table.selfPlayer()->hasMelded);
        if (!laid) {
            logic().actions.getTileFromPool();
            continue;
        }
        laid->forEach([&](Tile tile, Cell cell) {
            if (table.getFrom(cell) == tile) return;
            Cell source;
            models().rack.matrix().forEach([&](Tile other, Cell place) {
                if (other == tile) source = place;
            });
            const Move move{{{tile.value, tile.deck, RACK_TO_TABLE, source, cell}}, {}};
            logic().actions.tilesMove(move);
            HistoryManager::instance().addMove(move);
            logic().actions.moveTilesSwitch(move);
        });
        logic().actions.meld();
    }
    EXPECT_GT(turns, 3);
    EXPECT_FALSE(models().game.isGameProgressStatus());
    EXPECT_EQ(servers.accounts.named("ann")->gamesPlayed, 1);
    EXPECT_EQ(servers.accounts.named("ann")->balance, models().game.account.userBalance);
}

}  // namespace
}  // namespace tilvora
