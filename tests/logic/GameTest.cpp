/*
 * Takes one client into a room, back home and through a whole game, and checks the client's models
 * against what the server has booked.
 */
#include "tests/logic/GameTest.h"

#include "logic/interface/AppEvents.h"

namespace tilvora {
namespace {

TEST_F(GameTest, EntersARoomAndGoesHome) {
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_EQ(wait(5), "game ");
    ASSERT_EQ(models().table.selfSeatNumber(), 1);
    EXPECT_TRUE(models().table.selfPlayer()->playerIsActive);
    logic().home.goingHome1();
    EXPECT_EQ(wait(3), "home ");
    EXPECT_FALSE(logic().protocol().isConnected());
    EXPECT_TRUE(enterRoom());
}

TEST_F(GameTest, PlaysToTheEndAgainstRobots) {
    ASSERT_TRUE(enterRoom() && beginGame());
    EXPECT_EQ(models().game.account.userBalance, 490);
    EXPECT_GT(playTurns(1000), 3);
    EXPECT_FALSE(models().game.isGameProgressStatus());
    // Read from the server's own accounts, so the game must be booked there once and both sides
    // must show the same balance.
    const localserver::Account* account = servers.accounts.member(logic().membershipID);
    EXPECT_EQ(account->gamesPlayed, 1);
    EXPECT_EQ(account->balance, models().game.account.userBalance);
}

}  // namespace
}  // namespace tilvora
