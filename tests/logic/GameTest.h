#pragma once

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/MemoryNetwork.h"
#include "device/Desktop.h"
#include "framework/resources/BasicResourceManager.h"
#include "localserver/Servers.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

/// A client with nothing but its logic, and both servers beside it. It notes the road that it takes.
struct GameTest : testing::Test, GameShell, CommunityRequests, Owner {
    GameTest() {
        BasicResourceManager::instance().init();
        logic().init(this, this);
        logic().listen(LogicManagerEvent::ROOM_READY, this, &GameTest::onRoomReady);
        logic().listen(LogicManagerEvent::STATE_COMPLETE, this, &GameTest::onStateComplete);
        logic().listen(LogicManagerEvent::CRITICAL_ERROR, this, &GameTest::onCriticalError);
        logic().listen(LogicManagerEvent::LOCKED_ROOM_ERROR, this, &GameTest::onCriticalError);
        desktop.clock().advance(1);
        localserver::Account account = servers.accounts.open({.userName = "ann", .displayName = "Ann"}, "pw");
        logic().membershipID = account.membershipID;
        logic().userMD5 = account.hash;
        models().game.account.updateSelfUser({.userBalance = 500, .memID = account.membershipID});
        models().game.account.userBalance = 500;
    }
    ~GameTest() override {
        Singles::takeDown();
        ScreenState::reset();
    }

    void updateScreen(const std::string& screen) override {
        ScreenState::updateScreen(screen);
        road += screen + " ";
    }
    void showGameRoom() override { updateScreen(ScreenState::SCREEN_GAME); }
    void activateUserRoomProcess(bool isOn) override {
        if (!isOn) return;
        const localserver::HostedRoom* room = servers.rooms.find(std::stoi(models().game.room.roomID));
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
    void onStateComplete() { logic().entry.showGame(); }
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
    localserver::Servers servers{{.countdown = 5, .robotPause = 1, .robots = 2, .seed = 7}};
    std::string road;
};

}  // namespace tilvora
