#include "framework/protocol/MethodName.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/InboxEvents.h"
#include "tests/localserver/RawPlayer.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// The same player on another device.
struct OtherDevice : localserver::RawPlayer {
    explicit OtherDevice(TestClient& client)
        : RawPlayer(*client.servers.accounts.member(logic().membershipID)), _client(client) {
        client.wait(1);
        login();
        client.wait(1);
    }
    /// Into an ordinary room, and onto a chair there.
    void sitDown() {
        say("JoinRoom");
        _client.wait(1);
        say("GetTableView");
        say("JoinTable", {{"SeatNumber", 1}});
        _client.wait(1);
        say("JoinGame");
        _client.wait(1);
    }
    /// With the game that runs.
    void goOn() {
        token = models().game.token;
        say("GetTableView");
        _client.wait(1);
    }

private:
    TestClient& _client;
};

TEST_F(GameTest, ATableWhereAnotherDeviceWaitsKeepsNobodyFromTheirRoom) {
    for (const bool isGameLeft : {false, true}) {  // a moment before, and the server has not heard it
        if (isGameLeft) {
            ASSERT_TRUE(enterRoom() && beginGame());
            for (int i = 0; i < 2; ++i) servers.games.ignoreNext(MethodName::LOGOUT);
            logic().home.goingHome1();
            ASSERT_TRUE(waitFor(5, ScreenState::atHome));
        }
        OtherDevice phone(*this);
        phone.sitDown();
        const localserver::Account before = *servers.accounts.member(logic().membershipID);
        EXPECT_TRUE(enterRoom(13));
        EXPECT_EQ(models().game.room.catID, 13);
        EXPECT_EQ(phone.count(MethodName::LOGOUT), 1);
        EXPECT_EQ(servers.accounts.member(logic().membershipID)->balance, before.balance);
        goHome();
    }
}

/// On the way the player has looked at a table, and hears of those who leave it.
TEST_F(GameTest, SomebodyElsesLogoutLeadsNobodyHome) {
    logic().entry.goToRoom(13);
    logic().handleServerEvent({.methodName = std::string(MethodName::LOGOUT), .departure = {.fromTable = "99"}});
    EXPECT_TRUE(waitFor(10, [] { return models().table.isSelfPlayer(); }));
}

/// It may lie in a pocket: nobody wants the next game there, which costs coins.
TEST_F(GameTest, ADeviceWhoseSessionHasEndedUnheardTakesNoTableFromAnother) {
    ASSERT_TRUE(enterRoom(13));
    OtherDevice tablet(*this);
    tablet.sitDown();
    servers.games.refuseNext(MethodName::KEEP_ALIVE, 901);
    logic().protocol().keepAlive(models().game.token);
    EXPECT_TRUE(wait(10).ends_with("home tooltip:UI_PlaysElsewhere ")) << road;
    EXPECT_EQ(tablet.count(MethodName::LOGOUT), 0);
}

/// It may hear of the phone or not. Neither a word that wakes up robots nor the logout after a long absence ends the
/// game.
TEST(PutAwayTest, AWindowLeavesItsGameToThePhone) {
    void (*const lines[])(MemoryNetwork&) = {
        [](MemoryNetwork&) {},
        [](MemoryNetwork& network) { network.silenceAll(); },
        [](MemoryNetwork& network) { network.breakAll(); },
    };
    for (const auto happens : lines) {
        TestClient client({.rules = {.countdown = 5, .turnSeconds = 120, .robotPause = 1, .robots = 1, .seed = 7}});
        ASSERT_TRUE(client.enterRoom() && client.beginGame() && client.playTurns(1) == 1);
        app().setActive(false);
        happens(client.network());
        OtherDevice phone(client);
        phone.goOn();
        client.wait(160);
        app().setActive(true);
        EXPECT_EQ(client.wait(5), "home tooltip:UI_GameRunsOn ");
        EXPECT_EQ(phone.count(MethodName::LOGOUT), 0);
        EXPECT_GT(client.servers.accounts.member(logic().membershipID)->stake, 0);
    }
}

TEST_F(GameTest, APrizeThatThePhoneHasCollectedIsNotSaidToBeOnItsWay) {
    constexpr int BUNDLE = 6842;  // a gift that is there without games
    wait(5);
    wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
    wait(5);
    rest().tell(RestCalls::COLLECT_CAMPAIGN, {CommunityManager::instance().userID, toText(BUNDLE)});
    wait(1);
    wish(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {BUNDLE});
    EXPECT_EQ(wait(5), "tooltip:UI_Inbox_Taken ");
}

/// On phones the game stays open for weeks.
TEST_F(GameTest, WhatOpensTheGameServerIsAskedForAnewWhenItIsRefused) {
    localserver::Account account = *servers.accounts.member(logic().membershipID);
    account.hash = "another";
    servers.accounts.save(account);
    EXPECT_TRUE(enterRoom());
    ASSERT_TRUE(goHome());
    servers.accounts.remove(account.id);  // with another device, by the player
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_EQ(wait(5), "init2 ");
}

}  // namespace
}  // namespace tilvora
