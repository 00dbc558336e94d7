/*
 * Runs the client once as "and" and once as "ios", and checks where the two differ and where they
 * must not: names at the services, a turn during an absence, and the way after a logout. Each
 * round creates Build::As before its TestClient, so the client starts under the chosen system and
 * is gone before the choice ends.
 */
#include "framework/Build.h"

#include <gmock/gmock.h>

#include "base/ScriptedServices.h"
#include "framework/records/Conventions.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/start/Activation.h"
#include "logic/store/PurchasingManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

constexpr const char* SYSTEMS[] = {"and", "ios"};

TEST(BuildTest, EachSystemHasItsOwnNamesAtTheServices) {
    // The first column belongs to "and", the second to "ios". So names[1 - system] is the other
    // system's name, which must not be called even once.
    constexpr const char* ADDRESSES[][2] = {{"roomTypes_AndNew.xml", "roomTypes_IOS_DEV.xml"},
                                            {"androidProducts/US", "iosProducts/US"},
                                            {"/home/android", "/home/ios"},
                                            {"Android_BuyProduct", "ios_BuyProduct"}};
    for (const size_t system : {0, 1}) {
        const Build::As build(SYSTEMS[system]);
        TestClient client;
        const ScriptedServices phone;
        ASSERT_TRUE(client.goHome());
        client.wait(10);
        const int coins = models().game.account.userBalance;
        client.wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {PurchasingManager::productIds().front()});
        client.wait(10);
        EXPECT_GT(models().game.account.userBalance, coins);
        for (const auto& names : ADDRESSES) {
            EXPECT_GE(client.callsTo(names[system]), 1) << names[system];
            EXPECT_EQ(client.callsTo(names[1 - system]), 0) << names[1 - system];
        }
        EXPECT_EQ(shownName("Mobile Guest"), system == 0 ? "Mobile Android" : "Mobile IOS");
    }
}

/// On "ios" nothing is heard of the game from the player's turn until their return.
TEST(BuildTest, ATurnThatCameWhileAwayIsPlayedAtTheReturn) {
    for (const char* system : SYSTEMS) {
        const Build::As build(system);
        // The player has just finished a turn when they leave. Two robots that pause 5 seconds
        // each bring the turn back after about 10, well inside the 20 seconds away, and its 60
        // seconds aren't over at the return.
        TestClient client({.rules = {.countdown = 5, .turnSeconds = 60, .robotPause = 5, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        ASSERT_TRUE(client.beginGame());
        ASSERT_TRUE(client.waitFor(60, [] { return models().game.isSelfTurn(); }));
        client.takeTurn();
        client.wait(1);
        ASSERT_FALSE(models().game.isSelfTurn());
        app().setActive(false);
        client.wait(20);
        EXPECT_TRUE(LogicProtocol::instance().ignoreGamingMessages);
        app().setActive(true);
        client.wait(5);
        EXPECT_FALSE(LogicProtocol::instance().ignoreGamingMessages);
        ASSERT_TRUE(models().game.isSelfTurn()) << system;
        EXPECT_EQ(client.playTurns(2), 2) << system;

        app().setActive(false);
        // Two seconds past the limit the connection must be closed on both systems, without
        // waiting for an answer.
        client.wait(Activation::BACKGROUND_LIMIT + 2);
        EXPECT_FALSE(LogicProtocol::instance().isConnected()) << system << " has not heard the answer to its goodbye";
    }
}

TEST(BuildTest, WithoutASocialNetworkOnlyTheOtherSystemLeadsToTheLogin) {
    for (const char* system : SYSTEMS) {
        const Build::As build(system);
        TestClient client;
        ASSERT_TRUE(client.goHome());
        client.wait(3);
        client.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
        client.wait(1);
        EXPECT_EQ(ScreenState::currentScreen(), std::string(system) == "ios" ? "init" : "home");
    }
}

}  // namespace
}  // namespace tilvora
