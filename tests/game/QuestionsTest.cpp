/*
 * Checks the windows that ask or tell a player something around a game: whether they are still
 * there, that a game or turn was lost, that a room is refused, or that other turn times can be
 * had. The usual pattern is to bring about an event, wait, and compare the names of the windows
 * over the table or try whether a button can be pressed. Many tests are about two windows that
 * meet, and which one has to give way. Asked starts in a running game; tests of the way into a
 * room use a FingerPlayer and go in themselves.
 */
#include <gmock/gmock.h>

#include "base/TextTools.h"
#include "framework/Lang.h"
#include "framework/protocol/MethodName.h"
#include "game/board/TilesContainer.h"
#include "game/profile/SettingsWindow.h"
#include "game/store/StoreExamples.h"
#include "game/windows/GeneralView.h"
#include "game/windows/OpenWindow.h"
#include "game/windows/WindowsManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/StillInGame.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// Whoever has looked at the question touches it beside its buttons.
void tapQuestion(FingerPlayer& player) {
    // The place is taken once, before the first tap, so the second one also works if the first has
    // closed the window.
    const Point words = TestFinger::centreOf("stillInGame/sss_raster_rec");
    for (int i = 0; i < 2; ++i) {
        player.finger().tap(words);
        player.wait(0.2);
    }
}

/// In a game, and asked things.
struct Asked : FingerPlayer {
    // With 50,000 seconds no turn runs out during a test. Only the test about lost turns asks for
    // short ones.
    explicit Asked(int turnSeconds = 50'000)
        : FingerPlayer(
              {.rules = {.countdown = 5, .turnSeconds = turnSeconds, .robotPause = 1, .robots = 2, .seed = 7}}) {
        EXPECT_TRUE(enterGame());
        wait(3);
    }
    // Sends what opens the question, along with what is to happen if nobody answers.
    static void ask() { models().game.send(GameModelEvent::STILL_IN_GAME_POPUP, {.ignoreAction = "BACK_TO_LOBBY"}); }
    // Sends both events of an ending in their order: first that the game is over, then its result,
    // here a lost one.
    static void endGame() {
        models().game.send(GameModelEvent::GAME_OVER);
        models().game.send(GameModelEvent::GAME_END, {.selfWin = false});
    }
    /// The rack's first tile, behind the others.
    void moveTile() {
        // Turns a cell of the rack into a point on the stage, so the finger drags to where the
        // tile is really drawn.
        const auto middleOf = [](Cell cell) { return TilesContainer::i().boxOf(Side::Rack, cell).centre(); };
        finger().drag(middleOf({0, 0}), middleOf({10, 1}));
    }
    /// The windows over the table, by name.
    static std::string windows() {
        std::string all;
        for (const NodePtr& child : WindowsManager::holder(WindowsManager::Where::Game)->children()) {
            const auto popup = std::dynamic_pointer_cast<Popup>(child);
            // A closed window can still be among the children for a while, so it is skipped. A
            // space follows each name, so one open window gives "stillInGame ", and a comparison
            // also notices a window too many.
            if (popup && !popup->isClosed()) all += popup->name() + " ";
        }
        return all;
    }
};

/// Only players who were asked and neither answer nor play are thrown out.
TEST(Questions, IsSomebodyStillThere) {
    // The lambdas capture nothing and so fit a plain function pointer. What counts as a sign of
    // life is the player's own doing, down to mere sorting; a window closed by the program is no
    // answer.
    const struct {
        const char* story;
        void (*happens)(Asked&);
        bool stays;
    } cases[] = {
        {"no answer", [](Asked& /*player*/) {}, false},
        {"the window is closed by another part", [](Asked&) { WindowsManager::i().closeWindow("stillInGame"); }, false},
        {"the player says yes", [](Asked& player) { player.finger().tap("btn_ok"); }, true},
        {"the player taps the words twice", [](Asked& player) { tapQuestion(player); }, true},
        {"the player moves a tile", [](Asked& player) { player.moveTile(); }, true},
        {"the player only sorts their tiles", [](Asked& player) { player.finger().tap("stop_raster_btn_sort_123"); },
         true},
        {"the player draws a tile", [](Asked&) { logic().actions.getTileFromPool(); }, true},
        {"the player wants the next game", [](Asked&) { generalView().answerStillInGame("YES", "JOIN_GAME"); }, true},
        {"the game ends", [](Asked&) { Asked::endGame(); }, true},
        {"the player goes to another room", [](Asked& player) { EXPECT_TRUE(player.goHome() && player.enterGame()); },
         true},
    };
    for (const auto& c : cases) {
        // A new game for each story, since some of them end with the player outside.
        Asked player;
        player.ask();
        player.wait(2);
        EXPECT_EQ(player.windows(), "stillInGame ");
        c.happens(player);
        // Together with the 2 seconds above this is 13, past the end of the countdown.
        player.wait(11);
        EXPECT_EQ(ScreenState::inGame(), c.stays) << c.story;
    }
}

/// The seat is given up when the countdown ends that the player sees.
TEST(Questions, AskedAgainThePlayerHasNoMoreTime) {
    Asked player;
    player.ask();
    player.wait(6);
    // Asked at 0 and again at 6 seconds, the player is out by 12. Had the second question begun
    // the countdown anew, they would still have time left.
    player.ask();
    player.wait(6);
    EXPECT_FALSE(ScreenState::inGame());
}

TEST(Questions, ARefusedSetIsNotToldOverTheQuestion) {
    Asked player;
    WindowsManager::i().setupInvalidSetWindow(WindowsManager::Wrong::Set);  // a second later
    // Comes within the second that the other window waits, so that one finds the question open and
    // has to stay away.
    player.ask();
    player.wait(2);
    EXPECT_EQ(player.windows(), "stillInGame ");
}

TEST(Questions, WhoHasAWindowOpenIsAskedToo) {
    // Three ways of having something open: the store, a chooser reached through the design button,
    // and a dialog on top of the settings. An empty list means that the window is opened by code.
    const struct {
        const char* window;
        std::vector<const char*> presses;
    } cases[] = {{"paymentsWindow", {}},
                 {"designChooser", {"designOpener", "icon_area_bg"}},
                 {"dialog", {"roomInfo", "language"}}};
    for (const auto& c : cases) {
        Asked player;
        if (c.presses.empty()) openWindow(c.window, fullStore());
        for (const char* press : c.presses) {
            player.finger().tap(press);
            player.wait(1);
        }
        player.ask();
        player.wait(2);
        player.finger().tap("stillInGame/btn_ok");
        // Long enough to be thrown out if the answer had not counted.
        player.wait(11);
        models().game.send(GameModelEvent::IDLE_TIME_END);
        player.wait(2);
        player.finger().tap("idlePopup/btn_ok");
        player.wait(1);
        EXPECT_TRUE(ScreenState::inGame()) << c.window;
        // Both questions came and went above the window, which has to be still open.
        EXPECT_TRUE(openPopups().isOpen(c.window)) << c.window;
    }
}

TEST(Questions, AGameThatEndedDuringAnOutageIsToldAsOver) {
    std::vector<Tile> winning;
    // Fourteen tiles, 1 to 7 in two colours. That is two complete runs, so whoever holds them can
    // lay everything in one turn and win.
    for (int number = 1; number <= 7; ++number) winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
    const std::vector<Tile> poor = {tileOf(3, 1)};
    // After a short outage the news that the game connects anew still shows.
    const struct {
        bool isOurs;
        double outage;
        const char* window;  // the player has opened it
        void (*open)();
    } cases[] = {{false, 10, "settings", [] { generalView().showSettings(); }},
                 {true, 10, "paymentsWindow", [] { openWindow("paymentsWindow", fullStore()); }},
                 {true, 4, "quitPopup", [] { generalView().navigatorClicked("home"); }}};
    // The racks are dealt by hand: the first is the player's, the second the robot's.
    for (const auto& [isOurs, outage, window, open] : cases) {
        FingerPlayer player({.rules = {.countdown = 5,
                                       .robotPause = 0.2,
                                       .robots = 1,
                                       .seed = 7,
                                       .racks = {isOurs ? winning : poor, isOurs ? poor : winning}}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitForTurn());
        player.wait(2);
        // Either the player wins with this turn, or drawing a tile passes the turn to the robot,
        // which wins. The cast gives both branches of the conditional the type void.
        isOurs ? (void)player.takeTurn() : logic().actions.getTileFromPool();
        player.wait(0.08);  // the answer is on its way
        // Set before the connection is cut, so that no new one can be made in between.
        player.network().isUnreachable = true;
        player.network().breakAll();
        // Opened while the player cannot know yet that the game has ended; it must be gone once
        // they do.
        open();
        player.wait(outage);
        player.network().isUnreachable = false;
        ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("stillInGame"); })) << isOurs;
        player.wait(1);
        EXPECT_THAT(player.seen(), testing::HasSubstr(text("UI_Notif_game_over_lose"))) << isOurs;
        EXPECT_THAT(player.seen(), testing::HasSubstr(text("UI_Notif_game_over_play_again"))) << isOurs;
        // The two texts above come in either case. Only this one says that the lost connection hid
        // a victory.
        EXPECT_EQ(contains(player.seen(), text("UI_game_over_win_last_game")), isOurs);
        EXPECT_FALSE(openPopups().isOpen(window)) << window;
    }
}

TEST(Questions, WhoIsRefusedAGameCanWishForItAgain) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Refuses exactly one request to join, so the wish made below can succeed.
    player.servers.games.refuseNext(MethodName::JOIN_GAME, 1);
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("stillInGame"); }));
    player.wait(1);
    // Unlike in a running game, touching the words is no answer here. The window has to stay, or
    // there would be no "btn_ok" to tap next.
    tapQuestion(player);  // asks for no game
    player.wait(1);
    player.finger().tap("btn_ok");
    EXPECT_TRUE(player.beginGame());
}

TEST(Questions, WhoIsThrownOutReadsWhyAtHome) {
    for (const bool isAnswered : {true, false}) {
        Asked player;
        // In the second round the service does not react to the logout; the player must get home
        // and read the reason all the same.
        if (!isAnswered) player.servers.games.ignoreNext(MethodName::LOGOUT);
        player.ask();
        ASSERT_TRUE(player.waitFor(30, ScreenState::atHome));
        // The explanation has to outlast a minute in which nobody looks at the screen.
        player.lookAway(60);  // the device goes to sleep
        player.wait(3);
        EXPECT_TRUE(FingerPlayer::canPress("explain_ignore/btn_ok")) << isAnswered;
    }
}

TEST(Questions, NobodyIsThrownOutUnasked) {
    Asked player;
    // The question arrives while the program is not active, so the player cannot have seen it.
    app().setActive(false);
    player.ask();
    player.wait(1);
    app().setActive(true);
    // Twelve seconds are enough to lose the seat after a question that was seen, as the test of
    // the repeated question shows.
    player.wait(12);
    EXPECT_TRUE(ScreenState::inGame());
}

/// The first turn that is lost to the clock is told until the player can have read it, also among quick robots. The
/// second asks, with nothing over the question.
TEST(Questions, WhoLosesTwoTurnsIsAsked) {
    Asked player(15);
    // Nobody plays, so the turn of 15 seconds ends by the clock.
    ASSERT_TRUE(player.waitFor(30, [] { return !models().game.isSelfTurn(); }));
    player.wait(1);
    EXPECT_EQ(player.windows(), "selfTimeOut ");
    ASSERT_TRUE(player.waitFor(60, [] { return models().game.isSelfTurn(); }));
    player.wait(1);
    // The robots pause for just a second and the player's turn is back soon, yet the note must not
    // vanish with that.
    EXPECT_EQ(player.windows(), "selfTimeOut ");
    player.wait(2);
    // About three seconds into the new turn the note has gone by itself.
    EXPECT_EQ(player.windows(), "");
    ASSERT_TRUE(player.waitFor(30, [] { return !models().game.isSelfTurn(); }));
    player.wait(1);
    // The exact text also says that the note about the lost turn does not come a second time.
    EXPECT_EQ(player.windows(), "stillInGame ");
}

/// Left open, it would hide the results, or come back over the next game.
TEST(Questions, WhatWasOpenedInAGameEndsWithIt) {
    // Covers windows opened through the general view, by name, by the settings and by the finger,
    // because each has to be closed by the end of the game.
    const struct {
        const char* window;
        void (*open)(Asked&);
    } cases[] = {{"quitPopup", [](Asked&) { generalView().navigatorClicked("home"); }},
                 {"paymentsWindow", [](Asked&) { openWindow("paymentsWindow", fullStore()); }},
                 {"profile", [](Asked&) { openWindow("profile", PlayerModelEvent::Info{.isSelf = true}); }},
                 {"delete_account_areSure", [](Asked&) { SettingsWindow::askForDeletion(); }},
                 {"designChooser", [](Asked& player) {
                      player.finger().tap("designOpener");
                      player.wait(0.5);
                      player.finger().tap("icon_area_bg");
                  }}};
    for (const auto& c : cases) {
        Asked player;
        c.open(player);
        player.wait(1);
        ASSERT_TRUE(openPopups().isOpen(c.window)) << c.window;
        Asked::endGame();
        player.wait(2);
        EXPECT_FALSE(openPopups().isOpen(c.window)) << c.window;
        // Being open is not enough: the button of the results must be within the finger's reach.
        EXPECT_TRUE(player.canPress("resultsWindow/btn_ok")) << c.window;
    }
}

/// Robots leave them some seconds to come.
void expectCompany(FingerPlayer& player) {
    localserver::Accounts& accounts = player.servers.accounts;
    accounts.noteHere(accounts.open({.userName = "company"}, "").id, 2);
}

/// It is for players who have joined, and behind whatever they have opened.
TEST(Questions, TheCountdownCoversNothing) {
    const struct {
        // What the finger opens while waiting, and the button that closes it again.
        const char *opener, *way;
    } cases[] = {{"roomInfo", "settings/close"}, {"seat1/panel", "profile/close"}, {"chatIcon", "emoji_close"}};
    for (const auto& c : cases) {
        FingerPlayer player({.rules = {.countdown = 5, .robots = 1, .robotWait = 8, .seed = 7}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        expectCompany(player);
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("WaitingForGameWindow"); }));
        player.wait(1);
        player.finger().tap(c.opener);
        // The countdown begins while the player's window is open, and must place itself behind it.
        ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("staringGame"); }));
        player.wait(0.5);
        // A button that can be pressed proves that nothing lies over it.
        EXPECT_TRUE(player.canPress(c.way)) << c.way;
    }
}

TEST(Questions, OneRefusalOpensOneWindow) {
    Asked player;
    // Each code has its own window, and 1405 opens none.
    const struct {
        int code;
        const char* window;
    } cases[] = {{1403, "fullRoom "}, {1405, ""}, {1406, "joinTableAgeError "}, {1407, "joinTableSkillError "}};
    for (const auto& c : cases) {
        // The same refusal twice with no time between; a second window would appear as a second
        // name in the list.
        for (int time = 0; time < 2; ++time) models().game.updateJoinTableError(c.code);
        player.wait(1);
        EXPECT_EQ(player.windows(), c.window) << c.code;
        openPopups().closeAll();
        player.wait(1);
    }
}

TEST(Questions, AnotherRoomIsLookedFor) {
    Asked player;
    WindowsManager::i().setupFullRoomWindow({"UI_FullRoomTitle", "UI_FullRoomPopupMessage"});
    player.wait(1);
    // A note that belongs to the old room, to see below that it does not follow the player into
    // the next.
    WindowsManager::i().showNotice("note", {"UI_PlayerLeft"});
    const int before = player.messages("JoinRoom");
    player.finger().tap("btn_ok");
    // Only a moment, to catch the loading window before the new room replaces it.
    player.wait(0.04);
    EXPECT_EQ(player.windows(), "loadingRoom ");
    EXPECT_TRUE(player.waitFor(10, [] { return !openPopups().isOpen("loadingRoom"); }));
    // Exactly one more request: looking for another room must not ask for it twice.
    EXPECT_EQ(player.messages("JoinRoom"), before + 1);
    EXPECT_TRUE(ScreenState::inGame());
    EXPECT_FALSE(stage().find("note")) << "of the room before";
}

/// It names the price.
TEST(Questions, TurnTimesAreNotAskedOverTheCountdown) {
    // With 0 the countdown comes at once and the offer must not appear at all; with 5 it appears
    // and has to be gone when the countdown starts.
    for (const double wait : {0, 5}) {  // seconds until somebody else comes
        FingerPlayer player({.rules = {.countdown = 5, .robots = 1, .robotWait = wait, .seed = 7}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        expectCompany(player);
        localserver::Account account = player.account();
        // Level 2 is the first at which the offer is made. It is set both in the model and in the
        // service's account, so that later news from the service does not undo it.
        models().game.account.selfUser->gameSkill = account.skill = 2;
        player.servers.accounts.save(account);
        player.finger().tap("rooms");
        EXPECT_EQ(player.waitFor(8, [] { return FingerPlayer::canPress("roundTime/btn_ok"); }), wait > 0);
        ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("staringGame"); }));
        player.wait(0.5);
        EXPECT_FALSE(openPopups().isOpen("roundTime"));
        EXPECT_TRUE(player.canPress("staringGame/btn_cancel"));
    }
}

/// The way out of the room would show below it, and a game would begin behind it.
TEST(Questions, WhatInvitingSaysStandsAloneUntilTheCountdown) {
    FingerPlayer player({.rules = {.countdown = 5, .robots = 1, .robotWait = 6, .seed = 7}});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    expectCompany(player);
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(8, [] { return FingerPlayer::canPress("WaitingForGameWindow/btn_cancel"); }));
    // The first round answers the notice and gets the waiting window back. The second leaves it
    // open, so that the countdown has to clear it away.
    for (const bool isAnswered : {true, false}) {
        player.finger().tap("seat4/panel");
        player.wait(1);
        EXPECT_TRUE(player.canPress("invite_coming_soon/btn_ok"));
        // Hidden and not closed, as it has to come back after the answer.
        EXPECT_FALSE(openPopups().find("WaitingForGameWindow")->isVisible());
        if (!isAnswered) break;
        player.finger().tap("invite_coming_soon/btn_ok");
        player.wait(1);
        EXPECT_TRUE(player.canPress("WaitingForGameWindow/btn_cancel"));
    }
    ASSERT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("staringGame"); }));
    player.wait(0.5);
    EXPECT_FALSE(openPopups().isOpen("invite_coming_soon"));
    EXPECT_TRUE(player.canPress("staringGame/btn_cancel"));
    // During the countdown the same tap must open nothing over it.
    player.finger().tap("seat4/panel");
    player.wait(1);
    EXPECT_TRUE(player.canPress("staringGame/btn_cancel"));
    EXPECT_THAT(player.seen(), testing::HasSubstr(text("UI_pwf_flow1")));
}

/// With the second level, and once more later, until it could be read; never again. Those whose company comes at once
/// see nothing flash up.
TEST(Questions, LongerOrShorterTurnsAreOffered) {
    Asked player;
    // The rows share one player, so their order matters. Level 1 gets no offer, and 1 second of
    // waiting is too short for one. At level 2 an offer cut off after 4 seconds comes again, and
    // the answer ends it. At level 3 one of 6 seconds counts as read and is not repeated, and at
    // level 5 none comes.
    const struct {
        int skill;
        double waiting;  // seconds until the countdown
        bool isAsked;
        const char* answer = nullptr;
    } rooms[] = {{1, 6, false}, {2, 1, false}, {2, 4, true},  {2, 4, true, "btn_cancel"},
                 {2, 6, false}, {3, 6, true},  {3, 6, false}, {5, 6, false}};
    for (const auto& room : rooms) {
        models().game.account.selfUser->gameSkill = room.skill;
        // Stands for entering a room, without really leaving the one the player is in.
        models().table.selfPlayer()->send(PlayerModelEvent::JOIN_GAME, {.showWaitingPopup = true});
        player.wait(room.waiting);
        EXPECT_EQ(openPopups().isOpen("roundTime"), room.isAsked) << room.skill << " " << room.waiting;
        if (room.answer) player.finger().tap(std::string("roundTime/") + room.answer);
        // Clears away whatever is open, as the countdown would, so the next row starts without
        // windows.
        openPopups().closeAll();
        player.wait(3);
    }
}

/// They are at home by then, where a room needs the game's art first.
TEST(Questions, WhoIsRefusedForTheirLevelPlaysElsewhere) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Asks for a room that a new player's level does not allow.
    generalView().navigatorClicked("vip", 8);
    ASSERT_TRUE(player.waitFor(15, [] { return FingerPlayer::canPress("btn_ok"); }));
    EXPECT_FALSE(ScreenState::inGame());
    // Accepting leads from home into another room, so this also waits for the game's art to load.
    player.finger().tap("btn_ok");
    EXPECT_TRUE(player.waitFor(10, ScreenState::inGame));
}

}  // namespace
}  // namespace tilvora
