/*
 * Plays the start of the game and the ways back to it, with a fresh game on a scripted desktop in
 * each test. Time passes only as far as a test moves the clock, so each interruption, tap or fault
 * lands at a chosen moment of the start. What happened is then read from the words on the stage,
 * the current screen and the road, a string to which the game's steps are added in order. Faults
 * are set on the scripted servers, the network or the stored files.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/Device.h"
#include "base/Errors.h"
#include "base/Reachability.h"
#include "base/ScriptedServices.h"
#include "base/Services.h"
#include "device/Stage.h"
#include "framework/GeneralCachManager.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "game/start/Splash.h"
#include "game/store/StoreExamples.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/StoreEvents.h"
#include "tests/game/FingerPlayer.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

/// The whole game, started as by a player.
struct World : FingerPlayer {
    explicit World(const Options& options = {}) : FingerPlayer(options) {}
    // Runs also when a failed ASSERT leaves the test early, and while the base class is still
    // whole.
    ~World() { end(); }

    /// Until `seconds` later; the first turn shows the splash.
    void start(double seconds) {
        // The qualification is needed: this start(double) hides the one of the base, so a bare
        // start() would not compile.
        TestClient::start();
        desktop.clock().advance(seconds);
    }
    /// As soon as the choice of a login is there.
    void chooseGuest() {
        // A failed ASSERT leaves only this method. The tap is then skipped, but the calling test
        // goes on and fails at its own checks.
        ASSERT_TRUE(waitFor(0.5, [] { return stage().find("initScreen/guest") != nullptr; }));
        finger().tap("guest");
    }
};

TEST(Start, FromNothingToHome) {
    World world;
    world.start(0);
    EXPECT_TRUE(world.waitFor(1, [&] { return world.seen().find("Please Wait") != std::string::npos; }));
    world.desktop.clock().advance(2);
    // The road is compared as a whole, so a step that is repeated, added or out of order fails
    // too. Each step ends with a space, hence the one at the end.
    EXPECT_EQ(world.road, "user home ");
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    EXPECT_THAT(world.seen(), HasSubstr("Practice Classic rooms"));
}

// Notes at the moment of the event whether the logic had already stored a setting. As wasFirst
// begins as false, an event that never comes fails the test just like one that comes too late.
struct ConfigurationWatch : Owner {
    bool wasFirst = false;
    static bool hasLogicBegun() { return GeneralCachManager::instance().valueExists("vibrate"); }  // its first settings
    void onInterfaceReady() { wasFirst = !hasLogicBegun(); }
};

TEST(Start, TheInterfaceHasTheConfigurationBeforeTheLogic) {
    World world;
    world.start(0);
    // Must listen before the clock moves on, or the loading could pass unnoticed.
    ConfigurationWatch watch;
    AssetsManager::instance().listen(AssetsManager::DICTIONARY_LOADED, &watch, &ConfigurationWatch::onInterfaceReady);
    world.desktop.clock().advance(2);
    EXPECT_TRUE(watch.wasFirst);
    // Proves that the key does get stored in the end; without this, the check above would also
    // hold for a key that nobody ever sets.
    EXPECT_TRUE(ConfigurationWatch::hasLogicBegun());
}

TEST(Start, TheSplashFillsAStageOfAnotherSize) {
    const ScriptedDesktop desktop({640, 360});
    const auto splash = std::make_shared<Splash>();
    desktop.stage->top()->add(splash);
    desktop.clock().advance(0.1);
    splash->showProblem("No server");
    // The new stage is wider in proportion, 20:9 after 16:9. Scaling the old size by height alone
    // would give 1280 x 720 and miss the corner at 1599.
    desktop.stage->setSize({1600, 720});
    const Rect box = splash->stageBounds();
    EXPECT_TRUE(box.contains({0, 0}) && box.contains({1599, 719}));
    EXPECT_EQ(World::wordsOf(*splash), "No server");
}

TEST(Start, FromHomeIntoAGameAndBack) {
    World world;
    world.start(2);
    models().game.account.level.skill = 2;  // beginners have the table covered by a hint
    generalView().navigatorClicked("rooms", 1);
    world.desktop.clock().advance(12);
    EXPECT_TRUE(ScreenState::inGame());
    EXPECT_NO_THROW(TestFinger::reachable("menuOpener"));
    EXPECT_EQ(models().game.tmpUserRoom.maxSkill, 150);
    EXPECT_EQ(models().table.numberOfPlayers(), 3);
    GeneralController::instance().navigate("home", 1);
    logic().home.goingHome1();
    world.desktop.clock().advance(5);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

TEST(Start, ANewWishAfterAnErrorIsNotTakenBack) {
    World world;
    world.start(2);
    logic().send(LogicManagerEvent::CRITICAL_ERROR);
    world.desktop.clock().advance(1);
    generalView().navigatorClicked("rooms", 1);
    // Long enough for a return home left over from the error to show itself by pulling the player
    // out of the room again.
    world.desktop.clock().advance(12);
    EXPECT_TRUE(ScreenState::inGame());
}

// Visits both rooms in one session, so the rules of the second have to take the place of those of
// the first.
TEST(Start, TheOwnRoomsHaveTheirRules) {
    World world;
    world.start(2);
    generalView().navigatorClicked("practice", 1);
    world.desktop.clock().advance(5);
    EXPECT_TRUE(ScreenState::inGame());
    EXPECT_EQ(models().game.room.catID, RoomTypesManager::PRACTICE_ROOM_CAT_ID);
    logic().home.goingHome1();
    world.desktop.clock().advance(5);

    generalView().navigatorClicked("pwf", 1);
    world.desktop.clock().advance(5);
    EXPECT_TRUE(ScreenState::inGame());
    EXPECT_TRUE(ScreenState::isPWFmode);
    EXPECT_EQ(models().game.tmpUserRoom.name, "My Private Room");
    EXPECT_EQ(models().game.tmpUserRoom.maxNumOfPlayers, 2);
}

TEST(Start, ThePlayerLooksAwayMeanwhile) {
    // The moments run from before the first step of the clock to a second into the start. Each
    // gets its own World, as an interrupted start can't be used again.
    for (const double seconds : {0.0, 0.02, 0.05, 0.1, 0.2, 1.0}) {
        World world;
        world.start(seconds);
        app().setActive(false);
        world.desktop.clock().advance(20);
        EXPECT_FALSE(app().isKeptAwake()) << seconds;
        app().setActive(true);
        world.desktop.clock().advance(3);
        EXPECT_TRUE(app().isKeptAwake()) << seconds;
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << seconds;
        EXPECT_FALSE(ScreenState::isBG());
    }
}

TEST(Start, AGameWonBehindOnesBackIsTold) {
    World world;
    world.start(2);
    app().setActive(false);
    // Set once only. If the first, short return used it up without showing the window, the last
    // check would fail.
    logic().hasWonWhileAway = true;
    app().setActive(true);
    world.desktop.clock().advance(1.2);
    app().setActive(false);  // too quick: nothing has been shown yet
    app().setActive(true);
    world.desktop.clock().advance(4);
    EXPECT_THAT(world.seen(), HasSubstr("You won your last game"));
}

TEST(Start, ReconnectingBeginsAnew) {
    World world;
    world.start(2);
    // Drops the steps of the first start, so that the road below holds those of the reconnection
    // alone.
    world.road.clear();
    world.wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    // Checked before the clock moves: the wish itself has to forget the user, not some later step.
    EXPECT_FALSE(models().game.account.wasSelfUserLoaded());
    world.desktop.clock().advance(3);
    EXPECT_EQ(world.road, "netReconnect user home ");
}

TEST(Start, ADeletedAccountLeavesNothingToTheNextPlayer) {
    World world;
    world.start(2);
    // Kept as a plain number, since selfUser belongs to another player by the time of the
    // comparison.
    const double before = models().game.account.selfUser->id;
    generalView().navigatorClicked("rooms", 1);
    // The clock has not moved since the click on the rooms, so the way into a room is still open
    // when the account goes.
    world.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    world.road.clear();
    world.chooseGuest();  // at once: the old account still exists
    world.desktop.clock().advance(5);
    EXPECT_EQ(world.road, "user home ");
    EXPECT_NE(models().game.account.selfUser->id, before);

    // No way into a room goes on behind the login.
    generalView().navigatorClicked("rooms", 1);
    world.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    world.desktop.clock().advance(30);
    EXPECT_THAT(world.seen(), HasSubstr("Play as Guest"));
    EXPECT_EQ(ScreenState::currentScreen(), "init");
    logic().home.goingHome1();
    world.desktop.clock().advance(5);
    EXPECT_EQ(ScreenState::currentScreen(), "init");
}

TEST(Start, NothingOfAPlayerCoversTheNextLogin) {
    // Lambdas without captures turn into plain function pointers. Each case runs twice, with the
    // logout at once and a second later, to catch a window both while it opens and when it stands.
    const std::pair<const char*, void (*)()> cases[] = {
        {"the store", [] { openWindow("paymentsWindow", fullStore()); }},
        {"the store after a moment", [] { openWindow("noCredits", WindowInfo{}); }},
        {"an offer", [] { openWindow("offer", weekendOffer()); }},
        {"a game that was won", [] { openWindow("WinLastGame", WindowInfo{}); }},
        {"the daily bonus", [] { openWindow("dailyBonus", WindowInfo{}); }},
        {"a broken payment", [] { GeneralModel::instance().send(GeneralModelEvent::TYPE_OPEN_QUENLA_CRY); }},
        {"the tutorial", [] { openWindow("tutorial", WindowInfo{}); }},
        {"the choice of a language", [] { generalView().onOpenLangSelection(); }},
    };
    for (const auto& [name, open] : cases) {
        for (const double after : {0.0, 1.0}) {
            World world;
            ScriptedServices phone;
            ASSERT_TRUE(world.goHome());
            world.takeBonus();
            open();
            world.wait(after);
            generalView().loginClicked("logout");
            world.wait(3);
            // Compares all the words on the stage, so a single word left over from a window is
            // enough to fail.
            EXPECT_EQ(world.seen(), "Play as Guest Connect") << name << ' ' << after;
        }
    }
}

TEST(Start, ALoginThatIsRefusedInAnAbsenceIsExplainedAtTheReturn) {
    World world;
    world.start(0);
    world.servers.community.mishap("login/tl", localserver::Mishap::refusal());
    // Waits until the request has reached the server, so that its refusal falls into the absence
    // which follows.
    world.waitFor(5, [&] { return world.callsTo("login/tl") > 0; });
    world.lookAway(40);
    world.wait(3);
    EXPECT_THAT(world.seen(), HasSubstr("Play as Guest"));
    EXPECT_THAT(world.seen(), HasSubstr("server"));
    world.finger().tap("guest");
    world.wait(5);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

TEST(Start, WhateverIsMissingIsSaid) {
    const struct {
        const char* name;
        void (*break_)(World& test);
        const char* expected;
        // Ends the fault and gives the game the time it needs for that. The first two cases also
        // check that the message outlasts an absence while the fault remains.
        void (*mend)(World& test);
    } cases[] = {
        {"no network", [](World&) { reachability().setNetwork(false); }, "No internet connection.",
         [](World& test) {
             test.lookAway(3);
             test.desktop.clock().advance(3);
             EXPECT_THAT(test.seen(), HasSubstr("No internet connection.")) << "still";
             reachability().setNetwork(true);
         }},
        {"no servers", [](World& test) { test.servers.first.reset(); }, "Problem with server..\nReconnecting...",
         [](World& test) {
             test.lookAway(3);
             test.desktop.clock().advance(3);
             EXPECT_THAT(test.seen(), HasSubstr("Problem with server..")) << "still";
             // Puts back the listener that reset() took away. With the 3 seconds after mend(), the
             // game has 9 in all to find it.
             test.servers.first = test.network().listen(7701, test.servers.community.server());
             test.desktop.clock().advance(6);  // the next try, whose time is scattered
         }},
        {"refused",
         [](World& test) {
             // Here the server does answer, but with an error. The way on is a new choice by the
             // player, not a wait for the next try.
             test.servers.community.mishap("login/tl",
                                           {.body = "<Error><Message>Invalid Credentials</Message></Error>"});
         },
         "Problem with server..", [](World& test) { test.chooseGuest(); }},
    };
    for (const auto& c : cases) {
        World world;
        c.break_(world);
        world.start(3);
        EXPECT_THAT(world.seen(), HasSubstr(c.expected)) << c.name;
        c.mend(world);
        world.desktop.clock().advance(3);
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << c.name;
    }
}

TEST(Start, WhoTapsOnAProblemDoesNotWaitForTheNextTry) {
    for (const char* call : {"UDDI", "login/tl"}) {
        World world;
        world.servers.community.mishap(call, {.cutAt = 0, .isLasting = true});
        world.start(600);
        world.servers.community.endMishaps();
        // Read before the clock moves again, so it counts the failed tries alone.
        const int before = world.callsTo(call);
        EXPECT_THAT(world.seen(), HasSubstr("Problem with server.."));
        // The first tap may meet a try that is on its way, and fails.
        for (int taps = 0; taps < 2 && !ScreenState::atHome(); ++taps) {
            world.finger().tap(Point{640, 360});
            world.wait(3);
        }
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << call;
        // Two taps may cost two calls at the most; a tap that set off a burst of tries would fail
        // here.
        EXPECT_LE(world.callsTo(call), before + 2) << "one may have been on its way";
    }
}

TEST(Start, DamagedSettingsAreSaidAndStartAnew) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tilvora-start-test" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the World reads it.
    std::ofstream(folder / "localInfo1.store") << "rubbish";
    {
        World world({.platform = {.storageDirectory = folder}});
        world.start(2);
        EXPECT_THAT(world.seen(), HasSubstr("Your settings could not be read"));
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    }
    std::filesystem::remove_all(folder);
}

TEST(Start, OfAHundredErrorsAtOnceTheFirstIsTold) {
    World world;
    world.start(2);
    GeneralCachManager::instance().setValue(true, "show_error");
    // Reports one error and counts the hits for it. Clearing them first makes each result stand
    // for its own report; "First" is looked for as "/home_uncaughtError2_7_First".
    const auto reportsOf = [&](const std::string& name) {
        auto& hits = world.desktop.platform.analytics().hits;
        hits.clear();
        errors().report(
            {.number = 7, .name = name, .stack = "[here] called by" + std::string(40, '.') + "[there] ..."});
        return std::ranges::count_if(hits,
                                     [&](const auto& hit) { return hit.screen == "/home_uncaughtError2_7_" + name; });
    };
    world.road.clear();
    EXPECT_EQ(reportsOf("First"), 1);
    // The stack has 67 characters, of which the road shows the first 62: the text breaks off after
    // "[there".
    EXPECT_EQ(world.road, "data:1 Error:7   First\n_ [here] called by" + std::string(40, '.') + "[there ");
    world.desktop.clock().advance(1);
    // One second after the first error the second is held back; three seconds later, at 4 in all,
    // the third gets through.
    EXPECT_EQ(reportsOf("Second"), 0);
    world.desktop.clock().advance(3);
    EXPECT_EQ(reportsOf("Third"), 1);
}

TEST(Start, SpeaksTheDevicesLanguageOrEnglish) {
    World world;
    // Set before the start, so it is in place when the game picks its language. "xx" has to end as
    // "en".
    device().language = "xx";
    world.start(2);
    EXPECT_EQ(Lang::instance().lang(), "en");
}

}  // namespace
}  // namespace tilvora
