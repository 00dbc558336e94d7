#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/ScriptedServices.h"
#include "logic/community/CommunityManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using testing::HasSubstr;
using testing::Not;

constexpr const char *GUEST = "", *ANN = "7", *BOB = "8";  // by their numbers in the social network
constexpr const char* OVER = "UI_Notif_game_over_lose";

/// A tablet on which a family and their guests play.
struct SharedDevice : TestClient {
    static Options options() {
        std::vector<Tile> rack = {tileOf(0, 10), tileOf(0, 11), tileOf(0, 12)};  // the only set
        for (int number = 1; number <= 7; number += 2)
            rack.insert(rack.end(), {tileOf(1, number), tileOf(2, number + 1), tileOf(3, number)});
        rack.pop_back();
        return {.delay = 0.2,
                .rules = {.countdown = 5,
                          .turnSeconds = 60,
                          .robotPause = 0.5,
                          .robots = 1,
                          .robotsDo = localserver::HouseRules::Robots::Draw,
                          .seed = 7,
                          .racks = {rack}}};
    }
    SharedDevice() : TestClient(options()) {}

    /// Opens the program, which the one before has closed. Answers what the player reads, until nothing more comes.
    std::string open(const char* player) {
        end();
        phone.network.id = player;
        start();
        return play();
    }
    /// The program stays open, and another player logs in.
    std::string takeOver(const char* player) {
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
        wait(2);
        phone.network.id = player;
        return play();
    }
    bool startGame(const char* player) {
        open(player);
        return enterRoom() && beginGame();
    }
    /// Until the player has as many tiles again as were dealt: then only the device knows that they have melded.
    void meldAndDraw() {
        playTurns(1);
        while (models().rack.matrix().tiles().size() < RACK_SIZE) {
            waitFor(30, [] { return models().game.isSelfTurn(); });
            logic().actions.getTileFromPool();
            wait(1);
        }
    }
    static bool isBack() { return ScreenState::inGame() && models().table.isSelfInGame(); }

    ScriptedServices phone;

private:
    std::string play() {
        road.clear();
        waitFor(10, [] { return ScreenState::currentScreen() == "init"; });
        comeAsGuest();
        desktop.clock().advance(5);
        // Into any room, as the interface does when a game was found.
        if (logic().probe.isUnderWay()) wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        desktop.clock().advance(8);
        return road;
    }
};

TEST(SharedDevice, EachPlayerFindsTheirOwnGameAgain) {
    for (const char* first : {GUEST, ANN}) {
        for (const double away : {20.0, 200.0}) {  // seconds; the server keeps the game for three minutes
            SharedDevice tablet;
            ASSERT_TRUE(tablet.startGame(first));
            EXPECT_THAT(tablet.open(BOB), Not(HasSubstr(OVER)));
            tablet.wait(away);
            const std::string told = tablet.takeOver(first);
            EXPECT_EQ(tablet.isBack(), away < 180) << *first << away << told;
            EXPECT_EQ(told.find(OVER) != std::string::npos, away > 180) << *first << away << told;
        }
    }
}

TEST(SharedDevice, TwoGamesWaitForTheirPlayers) {
    SharedDevice tablet;
    ASSERT_TRUE(tablet.startGame(ANN));
    ASSERT_TRUE(tablet.startGame(BOB));
    for (const char* player : {ANN, BOB}) {
        tablet.open(player);
        EXPECT_TRUE(tablet.isBack());
    }
}

TEST(SharedDevice, AFirstMeldIsRememberedWhileOthersPlay) {
    SharedDevice tablet;
    for (const char* player : {GUEST, ANN}) {
        ASSERT_TRUE(tablet.startGame(player));
        tablet.meldAndDraw();
    }
    for (const char* player : {GUEST, ANN}) {
        tablet.open(player);
        ASSERT_TRUE(tablet.isBack());
        EXPECT_TRUE(models().table.selfPlayer()->hasMelded) << player;
    }
}

/// The line was lost, and the player reads at home that their game runs on.
TEST(SharedDevice, AGameThatRunsOnIsNotForgottenByALogout) {
    SharedDevice tablet;
    ASSERT_TRUE(tablet.startGame(ANN) && tablet.loseTheGame());
    tablet.takeOver(BOB);
    tablet.takeOver(ANN);
    EXPECT_TRUE(tablet.isBack());
}

}  // namespace
}  // namespace tilvora
