#include <gtest/gtest.h>

#include "game/menus/GameMenus.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// In a running game of an ordinary room, whose turns do not end.
struct Regular : FingerPlayer {
    Regular()
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robotPause = 1, .robots = 2, .seed = 7}}) {
        EXPECT_TRUE(goHome());
        takeBonus();
        finger().tap("rooms");
        EXPECT_TRUE(waitFor(60, [] { return models().game.isGameProgressStatus() && models().game.isSelfTurn(); }));
        wait(3);
    }
    static std::string chest() { return wordsOf(*stage().find("bonusCountdown")); }
};

TEST(Menus, TheGamesMenuAsksBeforeItLeads) {
    Regular player;
    player.finger().tap("menuOpener");
    player.wait(0.5);
    player.finger().tap("background");  // of the table: the menu closes
    player.wait(0.5);
    EXPECT_THROW(player.finger().tap("leave_room"), std::invalid_argument);
    player.finger().tap("menuOpener");
    player.wait(0.5);
    player.finger().tap("leave_room");
    player.wait(1);
    EXPECT_TRUE(openPopups().isOpen("quitPopup"));
    EXPECT_TRUE(ScreenState::inGame());
    player.finger().tap("btn_cancel");
    player.wait(5);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

TEST(Menus, TimeAtTheTableIsPaidWithGifts) {
    Regular player;
    PlayTimeGifts& gifts = GameMenus::i().gifts;
    const int needed = gifts.gifts().at(1).playTime, coins = models().game.account.userBalance;
    EXPECT_LT(gifts.secondsLeft(), needed);
    const int reports = player.callsTo("TimerGift_SetData");
    player.wait(100);
    EXPECT_EQ(player.callsTo("TimerGift_SetData"), reports + 3);  // each 31 s
    EXPECT_EQ(player.chest(), PlayTimeGifts::countdown(gifts.secondsLeft()));
    player.wait(needed);
    EXPECT_EQ(player.chest(), "COLLECT");
    player.finger().tap("bonusCountdown");
    player.finger().tap("bonusCountdown");  // once is enough
    player.wait(3);
    EXPECT_EQ(gifts.current(), 2);
    EXPECT_EQ(models().game.account.userBalance, coins + gifts.gifts().at(1).credits);
    EXPECT_NE(player.chest(), "COLLECT");

    // At home no time counts.
    EXPECT_TRUE(player.goHome());
    const int left = gifts.secondsLeft();
    player.wait(50);
    EXPECT_EQ(gifts.secondsLeft(), left);
}

}  // namespace
}  // namespace tilvora
