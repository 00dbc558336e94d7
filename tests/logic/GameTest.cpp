#include <gmock/gmock.h>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "framework/resources/BasicResourceManager.h"
#include "localserver/Accounts.h"
#include "localserver/LocalKeys.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"
#include "localserver/game/GameServer.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {
namespace {

using localserver::GameServer;

/// A client with nothing but its logic, and both servers beside it. It notes the road that it takes.
struct GameTest : testing::Test, GameShell, CommunityRequests, Owner {
    GameTest() {
        BasicResourceManager::instance().init();
        logic().init(this, this);
        logic().listen(LogicManagerEvent::ROOM_READY, this, &GameTest::onRoomReady);
        logic().listen(LogicManagerEvent::STATE_COMPLETE, this, &GameTest::onStateComplete);
        logic().listen(LogicManagerEvent::CRITICAL_ERROR, this, &GameTest::onCriticalError);
        desktop.clock().advance(1);
        localserver::Account account = accounts.open({.userName = "ann", .displayName = "Ann"}, "pw");
        logic().membershipID = account.membershipID;
        logic().userMD5 = account.hash;
        models().game.account.updateSelfUser({.userBalance = 500, .memID = account.membershipID});
        models().game.account.userBalance = 500;
    }
    ~GameTest() override { Singles::takeDown(); }

    void updateScreen(const std::string& screen) override {
        ScreenState::updateScreen(screen);
        road += screen + " ";
    }
    void activateUserRoomProcess(bool isOn) override {
        if (!isOn) return;
        const localserver::HostedRoom* room = rooms.find(std::stoi(models().game.room.roomID));
        models().game.updateUserRoomSettings({.id = static_cast<double>(room->id),
                                              .minNumOfPlayers = 2,
                                              .ownerMemID = room->owner,
                                              .turnTimeOut = 60,
                                              .catID = room->category});
    }
    // What the shell does.
    void onRoomReady() {
        road += "room ";
        logic().getTableView();
    }
    void onStateComplete() {
        if (!ScreenState::inGame()) updateScreen(ScreenState::SCREEN_GAME);
        logic().getTableView();
    }
    void onCriticalError() { road += "error "; }

    std::string wait(double seconds) {
        road.clear();
        desktop.clock().advance(seconds);
        return road;
    }
    void enter() {
        logic().entry.goToRoom(1);
        desktop.clock().advance(3);
    }

    ScriptedDesktop desktop;
    localserver::Accounts accounts;
    localserver::Rooms rooms;
    localserver::CommunityServer community{
        accounts, rooms, {.places = {.gamePort = 7700, .communityPort = 7701}, .console = [](const std::string&) {}}};
    GameServer games{accounts,
                     rooms,
                     {.key = localserver::routerKey(),
                      .rules = {.countdown = 5, .robotPause = 1, .robots = 2, .seed = 7},
                      .robots = localserver::houseRobots(),
                      .console = {}}};
    std::unique_ptr<Network::Listening> first = Network::current().listen(7701, community.server());
    std::unique_ptr<Network::Listening> second = Network::current().listen(7700, games.server());
    std::string road;
};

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
    EXPECT_EQ(accounts.named("ann")->gamesPlayed, 1);
    EXPECT_EQ(accounts.named("ann")->balance, models().game.account.userBalance);
}

}  // namespace
}  // namespace tilvora
