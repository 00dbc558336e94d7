#include "framework/protocol/MethodName.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

using localserver::GameServer;

TEST_F(GameTest, IsBackAfterALostConnectionAtEveryStep) {
    for (const std::string_view step : {MethodName::LOGIN, MethodName::JOIN_ROOM, MethodName::GET_TABLE_VIEW,
                                        MethodName::JOIN_TABLE, MethodName::JOIN_GAME}) {
        servers.games.dropAt(step);
        enterRoom();
        desktop.clock().advance(12);
        EXPECT_TRUE(ScreenState::inGame()) << step;
        EXPECT_GT(models().table.selfSeatNumber(), 0) << step;
        logic().home.goingHome1();
        desktop.clock().advance(4);
        EXPECT_FALSE(ScreenState::inGame()) << step;
    }
}

TEST_F(GameTest, ARunningGameGoesOnAfterALostConnection) {
    enterRoom();
    desktop.clock().advance(8);
    ASSERT_TRUE(models().game.isGameProgressStatus());
    const size_t tiles = models().rack.matrix().tiles().size();
    desktop.platform.network().breakAll();
    desktop.clock().advance(4);
    EXPECT_TRUE(logic().protocol().isConnected());
    EXPECT_TRUE(models().game.isGameProgressStatus());
    EXPECT_GE(models().rack.matrix().tiles().size(), tiles);
}

TEST_F(GameTest, AStartThatWasMissedIsPaidForAllTheSame) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(waitFor(20, [] { return models().game.isGamePendingStatus(); }));
    desktop.clock().advance(4.7);
    network().breakAll();
    ASSERT_TRUE(beginGame());
    desktop.clock().advance(2);
    EXPECT_EQ(models().game.account.userBalance, servers.accounts.all().begin()->second.balance);
    EXPECT_FALSE(models().game.account.futureSkillVector.empty());
}

TEST_F(GameTest, ARefusedViewOfTheTableIsAskedForAgain) {
    enterRoom();
    desktop.clock().advance(8);
    servers.games.refuseNext(MethodName::GET_TABLE_VIEW, 9999);
    desktop.platform.network().breakAll();
    desktop.clock().advance(20);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, AGameThatWasLeftBehindIsFoundAgain) {
    enterRoom();
    desktop.clock().advance(8);
    const int gameID = models().game.gameID;
    desktop.platform.network().isUnreachable = true;
    servers.games.dropAt(MethodName::KEEP_ALIVE);
    logic().protocol().keepAlive(models().game.token);
    EXPECT_TRUE(wait(70).starts_with("home "));
    desktop.platform.network().isUnreachable = false;
    enterRoom();
    EXPECT_TRUE(models().game.isGameProgressStatus());
    EXPECT_EQ(models().game.gameID, gameID);
}

TEST_F(GameTest, OfSeveralOpenGamesTheFirstWithARoomGoesOn) {
    const std::string first = std::to_string(servers.rooms.open(1).id),
                      second = std::to_string(servers.rooms.open(1).id);
    logic().handleServerEvent(
        {.methodName = std::string(MethodName::LOGIN),
         .session = {.token = "new", .openTokens = {"c", "b", "a"}, .openRooms = {"-1", first, second}}});
    EXPECT_EQ(models().game.token, "b");
    EXPECT_EQ(models().game.room.roomID, first);
}

TEST_F(GameTest, EveryWayHomeEndsThere) {
    const auto ignored = [](GameTest& test) { test.servers.games.ignoreNext(MethodName::LOGOUT); };
    const auto refused = [](GameTest& test) { test.servers.games.refuseNext(MethodName::LOGOUT, 1); };
    const auto broken = [](GameTest& test) { test.desktop.platform.network().breakAll(); };
    const auto unknown = [](GameTest&) { models().game.token.clear(); };
    for (const auto& go : {&GoingHome::goingHome1, &GoingHome::logoutAndReset}) {
        for (void (*mishap)(GameTest&) : {+ignored, +refused, +broken, +unknown}) {
            enterRoom();
            ASSERT_TRUE(ScreenState::inGame());
            mishap(*this);
            (logic().home.*go)();
            EXPECT_EQ(wait(7), "home ");
            EXPECT_FALSE(logic().protocol().isConnected());
            EXPECT_FALSE(logic().home.isGoingHome);
        }
    }
}

TEST_F(GameTest, ADeadRouterGivesWayToTheNext) {
    servers.community.mishap("UDDI", {.body = "<x><Env id='1' name='production' active='true'><Servers>"
                                              "<Server name='Router' address='one' port='7700'/>"
                                              "<Server name='Router2' address='two'/></Servers></Env></x>"});
    BasicResourceManager::instance().init();
    desktop.clock().advance(1);
    desktop.platform.network().deadHosts = {"one"};
    logic().entry.goToRoom(1);
    EXPECT_EQ(wait(10), "game ");
    EXPECT_EQ(BasicResourceManager::instance().logicURL(), "two");
}

TEST_F(GameTest, ARouterWithAnotherKeyIsNotTrusted) {
    servers.gamePort.reset();
    GameServer stranger{servers.accounts, servers.rooms, {.key = localserver::communityKey()}};
    servers.gamePort = Network::current().listen(7700, stranger.server());
    logic().entry.goToRoom(1);
    EXPECT_EQ(wait(6), "home ");
    EXPECT_TRUE(stranger.heard().empty());
    servers.gamePort.reset();
}

TEST_F(GameTest, WhatIsAlwaysRefusedEndsAtHome) {
    const struct {
        std::string_view step;
        int code;
    } cases[] = {
        {MethodName::LOGIN, 1001},  // no other router lets us in
        {MethodName::JOIN_ROOM, 1384},
        {MethodName::JOIN_ROOM, 9999},
        {MethodName::JOIN_ROOM, 1385},  // a friend who is nowhere, whatever we ask for
    };
    for (const auto& c : cases) {
        for (int i = 0; i < 9; ++i) servers.games.refuseNext(c.step, c.code);
        logic().entry.goToRoom(1);
        const std::string way = wait(60);
        EXPECT_TRUE(way.ends_with("home ")) << c.step << " " << c.code << ": " << way;
        logic().home.navigateToReferencePage();
        servers.games.forgetMishaps();
    }
}

TEST_F(GameTest, AServerThatNeverAnswersIsNotWaitedForForever) {
    for (int i = 0; i < 40; ++i) servers.games.ignoreNext(MethodName::LOGIN);
    logic().entry.goToRoom(1);
    const std::string way = wait(200);
    EXPECT_FALSE(ScreenState::inGame());
    EXPECT_TRUE(way.ends_with("home ")) << way;
}

/// It shows the table, so that each reconnect succeeds.
TEST_F(GameTest, AServerThatGivesNoPlaceIsNotTriedForEver) {
    for (const std::string_view step : {MethodName::JOIN_TABLE, MethodName::JOIN_GAME}) {
        for (int i = 0; i < 40; ++i) servers.games.ignoreNext(step);
        enterRoom();
        const std::string way = wait(90);
        EXPECT_TRUE(way.ends_with("home tooltip:UI_CheckInternet ")) << step << ": " << way;
        servers.games.forgetMishaps();
    }
}

}  // namespace
}  // namespace tilvora
