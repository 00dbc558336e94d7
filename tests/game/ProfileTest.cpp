/*
 * Checks the settings and profile windows with a test finger, mostly from home, and the rules for
 * ranges of turn times. Settings take effect when their window closes: they hold in the program at
 * once, while turn times also travel to the community service, which may refuse them. Tests
 * therefore look right after the closing tap and again after a wait, and one restarts the player
 * on the same storage folder. The rest is about words that fit in every language, touches beside a
 * window, and the question that comes before leaving a game or logging out.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "base/App.h"
#include "base/Device.h"
#include "base/ScriptedServices.h"
#include "device/Touches.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "game/windows/OpenWindow.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/rules/TurnTimes.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

/// At home.
struct Visitor : FingerPlayer {
    explicit Visitor(const Options& options = {}) : FingerPlayer(options) {
        EXPECT_TRUE(goHome());
        takeBonus();
    }
    // Taps the names in order with a second after each, so that a window opened by one is there
    // for the next. Where the moment right after a tap matters, the tests call finger().tap()
    // themselves.
    void press(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            finger().tap(name);
            wait(1);
        }
    }
    void openSettings() { press({"button_menu", "dropMenu/settings"}); }
    // Gives the two preferences of the player's own account as "least-most", such as "30-120".
    static std::string times() {
        const CommunityUser& self = *models().game.account.selfUser;
        return TurnTimes{self.playNowMinPref, self.playNowMaxPref}.text();
    }
    static const PlayerSettings& settings() { return models().game.playerSettings; }
};

// Gives each TEST_F a fresh player at home. Tests that need their own options, or several players
// one after the other, use TEST and make a Visitor themselves.
struct ProfileTest : testing::Test, Visitor {};

TEST(Settings, HoldFromTheMomentTheirWindowCloses) {
    // The process number keeps test runs at the same time out of each other's folder.
    const std::string folder = testing::TempDir() + "settings" + std::to_string(getpid());
    // A folder left behind by an earlier process with the same number would bring its settings
    // along.
    std::filesystem::remove_all(folder);
    // All three blocks use these options. Each ends one run of the program and the next starts on
    // the same folder, so only what was stored or sent is left.
    const TestClient::Options options{.platform = {.storageDirectory = folder}};
    {
        Visitor player(options);
        player.openSettings();
        // One press turns the sound off; two on vibration bring it back to where it was.
        player.press({"settings/sound", "settings/vibrate", "settings/vibrate"});
        EXPECT_TRUE(player.settings().sound);  // not yet
        player.press({"settings/close"});
        EXPECT_FALSE(player.settings().sound);
        EXPECT_TRUE(player.settings().vibrate);
        EXPECT_EQ(player.callsTo("playerinfo/"), 0) << "nobody touched the turn times";
        player.openSettings();
        player.press({"settings/60"});
        // Not through press(), which would wait a second: the player ends here with the change
        // still unsent.
        player.finger().tap("settings/close");
    }  // before the service has heard of it
    {
        Visitor player(options);
        EXPECT_FALSE(player.settings().sound);
        // From the full range of 30-120 a tap on 60 leaves 30-30. Seen after a restart, this means
        // that the choice was stored before the service could answer.
        EXPECT_EQ(player.times(), "30-30");
        player.openSettings();
        player.press({"settings/sound"});
        // Leaves with the window open. The next run finds the sound on, so quitting has to count
        // as closing the window.
        app().quit();
    }
    {
        const Visitor player(options);
        EXPECT_TRUE(player.settings().sound);
        EXPECT_EQ(player.times(), "30-30");
        // The run before has passed the times on, so they are not sent a second time.
        EXPECT_EQ(player.callsTo("playerinfo/"), 0) << "the service knows them";
    }
    std::filesystem::remove_all(folder);
}

TEST_F(ProfileTest, TurnTimesThatNobodyTouchesStayAsTheServiceTellsThem) {
    CommunityUser& self = *models().game.account.selfUser;
    const std::pair<int, const char*> cases[] = {
        {60, "60-60"}, {45, "45-45"}, {0, "30-120"}};  // 45 is not offered, 0 is never chosen
    for (const auto& [told, kept] : cases) {           // while the settings are open
        // Each case opens the window without a preference, so the news from the service differs
        // from what the window began with.
        self.playNowMinPref = self.playNowMaxPref = 0;
        openSettings();
        // The news arrives under the open window. Closing it must not write back the older times
        // it was opened with, as nobody has touched them.
        self.playNowMinPref = self.playNowMaxPref = told;
        finger().tap("settings/close");
        EXPECT_EQ(times(), kept);
        wait(2);
    }
}

TEST_F(ProfileTest, ATurnTimeThatTheServiceRefusesIsToldAndTakenBack) {
    const std::string before = times();
    // Has to be in place before the window closes, since closing is what sends the times.
    servers.community.mishap("playerinfo/", localserver::Mishap::refusal());
    openSettings();
    press({"settings/60"});
    finger().tap("settings/close");
    // The new times hold from the tap on, before the service has said anything; only its refusal
    // takes them back.
    EXPECT_NE(times(), before);
    // Here wait() also returns what came up meanwhile: the tooltip and nothing else.
    EXPECT_EQ(wait(2), "tooltip:UI_Settings_round_time_failed ");
    EXPECT_EQ(times(), before);
}

TEST_F(ProfileTest, TheLanguageChangesInTheOpenWindow) {
    openSettings();
    press({"settings/language", "dialog/option_2"});
    // The window was not opened again, so its words must have been replaced in place.
    EXPECT_THAT(wordsOf(*stage().find("settings")), HasSubstr("Deutsch Sprache 30s 60s 120s Zugzeit"));
    // Cancelling the second choice keeps the first one.
    press({"settings/language", "dialog/cancel"});
    EXPECT_EQ(Lang::instance().lang(), "de");
}

TEST_F(ProfileTest, ATouchBesideTheUppermostWindowClosesIt) {
    const auto touchBeside = [&] {
        // Near the left edge at half the height, where neither of the two windows reaches.
        finger().tap({20, stage().height() / 2});
        wait(1);
    };
    openSettings();
    press({"settings/language"});
    // The first touch may close only the dialog; the settings below it need a second one.
    touchBeside();
    EXPECT_FALSE(stage().find("dialog"));
    EXPECT_TRUE(openPopups().isOpen("settings"));
    touchBeside();
    EXPECT_FALSE(openPopups().isOpen("settings"));
}

TEST_F(ProfileTest, ShowsWhatIsKnownOfAPlayer) {
    // The first player has everything: markup in the name is shown as text, and 2 wins in 3 games
    // give 66%, cut and not rounded. The second has no date and a country code without a name, so
    // both lines are left out, and 0 games give 0% without a division by zero.
    const struct {
        CommunityUser player;
        const char* words;
    } cases[] = {
        {{.gameSkill = 14,
          .userBalance = 12480,
          .displayName = "<b>Tomás",
          .joinDate = Date{.year = 2016, .month = 1, .day = 31},
          .countryCode = "mx",
          .totalGames = 3,
          .totalWin = 2},
         "Profile &lt;b&gt;Tomás 14 Level 12,480 Coins Mexico Country 1/2016 Member since Statistics 66%"},
        {{.displayName = "Ann", .countryCode = "01"}, "Profile Ann 0 Level 0 Coins Statistics 0%"},
    };
    ASSERT_TRUE(enterGame());
    for (const auto& c : cases) {
        models().table.getPlayerBySeat(2)->updateCommunity(c.player);
        openWindow("profile", PlayerModelEvent::Info{.seat = 2});
        wait(1);
        EXPECT_THAT(wordsOf(*stage().find("profile")), StartsWith(c.words));
    }
    // The window opens with what little is known and has to fill itself when the profile arrives.
    openWindow("profile", PlayerModelEvent::Info{.seat = 4});  // whose profile is still on its way
    wait(1);
    models().table.getPlayerBySeat(4)->updateCommunity({.displayName = "Bo"});
    EXPECT_THAT(wordsOf(*stage().find("profile")), HasSubstr("Bo"));
    finger().tap("profile/close");
    wait(1);
    // Looking at profiles must neither end the player's turn nor play in it.
    EXPECT_TRUE(models().game.isSelfTurn());
}

/// Rows are built when they come into view, so the test of all windows sees only the first ones.
TEST(ProfileWords, AllOfAllLanguagesStayInTheirBoxes) {
    // One narrow stage of 800 by 600 and one wide one of 1600 by 720.
    for (const double width : {800.0, 1600.0}) {
        FingerPlayer player({.width = width, .height = width > 1000 ? 720.0 : 600.0});
        device().system = "An iphone";  // has the zoom
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        for (const char* name : {"settings", "profile"}) {
            name == std::string("settings") ? openWindow(name)
                                            : openWindow(name, PlayerModelEvent::Info{.isSelf = true});
            player.wait(1);
            for (const Language& language : LANGUAGES) {
                // The language changes under the open window, so every language is also tested as
                // a change from the one before.
                GeneralModel::instance().replaceLogicDictionary(std::string(language.id));
                player.wait(1);
                // Scrolls to one end and then to the other, so that the rows of both are built and
                // measured.
                for (const double notches : {-20.0, 20.0}) {
                    const Node& window = *stage().find(name);
                    touch().wheel(window.stageBounds().centre(), notches);
                    player.wait(1);
                    EXPECT_EQ(FingerPlayer::lostWords(window), "") << name << " " << language.id << " " << width;
                }
            }
        }
    }
}

TEST(TurnTimesTest, AreARange) {
    // A tap outside the range stretches it: 60 makes 30-60 out of 30-30. A tap on one end takes
    // that end away, so 30 makes 60-60 out of 30-60. A range of a single time stays when that time
    // is tapped. The middle of 30-120 is the special case: 60 leaves 30-30.
    const struct {
        TurnTimes times;
        const char *after30, *after60, *after120;
    } cases[] = {
        {{30, 30}, "30-30", "30-60", "30-120"},    {{30, 60}, "60-60", "30-30", "30-120"},
        {{30, 120}, "60-120", "30-30", "30-60"},   {{60, 60}, "30-60", "60-60", "60-120"},
        {{60, 120}, "30-120", "120-120", "60-60"}, {{120, 120}, "30-120", "60-120", "120-120"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.times.tapped(30).text(), c.after30) << c.times.text();
        EXPECT_EQ(c.times.tapped(60).text(), c.after60) << c.times.text();
        EXPECT_EQ(c.times.tapped(120).text(), c.after120) << c.times.text();
    }
    // Pairs from outside are brought to offered times: a missing or unknown lower end becomes 30,
    // a missing upper end 120, and a pair in the wrong order comes out as 30-120.
    EXPECT_EQ(TurnTimes::of(0, 60).text(), "30-60");
    EXPECT_EQ(TurnTimes::of(45, 0).text(), "30-120");
    EXPECT_EQ(TurnTimes::of(120, 30).text(), "30-120");
}

TEST(Settings, AHastySecondTapLeavesNoGame) {
    Visitor player;
    ASSERT_TRUE(player.enterGame());
    player.press({"menuOpener"});
    // The place is remembered before the first tap, because the second has to land there again
    // with the question already on top.
    const Point leave = TestFinger::reachable("leave_room");
    for (int taps = 0; taps < 2; ++taps) {
        player.finger().tap(leave);
        player.wait(0.3);
        // In the second round this says that a tap meant for the menu, 0.3 seconds later, does not
        // answer the question.
        EXPECT_TRUE(openPopups().isOpen("quitPopup"));
    }
    // The guard against hasty taps must not hold up a deliberate answer.
    player.finger().tap(TestFinger::reachable("quitPopup/btn_cancel"));  // whoever knows the question is quick
    EXPECT_FALSE(openPopups().isOpen("quitPopup"));
}

/// One touch in the settings must not cost the coins of a game, also while the connection to it is made anew, and at
/// home without one.
TEST(Settings, WhoLogsOutOfAGameIsAskedFirst) {
    for (const bool isAtHome : {false, true}) {
        Visitor player;
        ScriptedServices().network.id = "7";
        ASSERT_TRUE(player.enterGame());
        // The game is given up only in the round at home; in the other one the condition is met
        // without calling loseTheGame().
        ASSERT_TRUE(!isAtHome || player.loseTheGame());
        // "btn_ok" keeps the player where they are and "btn_cancel" goes on with logging out. The
        // order matters, as there is nothing left to ask after the second.
        for (const char* answer : {"quitPopup/btn_ok", "quitPopup/btn_cancel"}) {
            openWindow("settings");
            player.wait(1);
            if (!isAtHome) player.network().breakAll();
            // Both rounds have to reach the avatar button with no game in progress, which is the
            // state where the question could be forgotten.
            ASSERT_TRUE(player.waitFor(9, [] { return !models().game.isGameProgressStatus(); }));
            player.press({"settings/avatar"});
            // The press alone must not log out; only the answer may.
            EXPECT_NE(ScreenState::currentScreen(), "init");
            player.press({answer});
        }
        EXPECT_EQ(ScreenState::currentScreen(), "init");
    }
}

}  // namespace
}  // namespace tilvora
