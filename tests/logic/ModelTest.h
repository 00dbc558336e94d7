/*
 * Puts the test itself in the place of the models' GameRequests, so that each request becomes a
 * word in asked. Tests derived from it act on a seat and compare taken(), which empties the notes,
 * so each check sees what came since the last one.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "base/Clock.h"
#include "base/Platform.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

/// The models alone: we are player 7. What they ask of the managers is noted.
struct ModelTest : testing::Test, GameRequests, Owner {
    ModelTest() {
        models().setRequests(this);
        game().updateNewSession("Login", "token", "7");
    }
    // Both are static and would carry over into the next test.
    ~ModelTest() override {
        Singles::takeDown();
        ScreenState::reset();
    }

    void getTableView() override { asked += "view "; }
    void joinTable(int seat) override { asked += "join" + std::to_string(seat) + " "; }
    void setFeedbackCount(int seconds) override { asked += "watch" + std::to_string(seconds) + " "; }
    void loadPlayerProfileDataByPM(PlayerModel&) override { asked += "profile "; }
    std::string taken() { return std::exchange(asked, ""); }

    static PlayerModel& seat(int number) { return *models().table.getPlayerBySeat(number); }

    ScriptedPlatform platform;
    std::string asked;
};

}  // namespace tilvora
