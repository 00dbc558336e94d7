/*
 * Checks what passes between the game and the web page around it, in both directions. InPage runs
 * a player in a ScriptedPage that records the calls it gets, and told() hands them over as text.
 * The other way, press() calls the game as a page's script would, and the tests look at the
 * screen, the windows, the opened addresses and the requests to the service. The handshake comes
 * first: a page that is not ready in time hears nothing and can press nothing.
 */
#include <gmock/gmock.h>

#include "base/Device.h"
#include "framework/PARAMETERS.h"
#include "framework/protocol/MethodName.h"
#include "game/windows/GeneralView.h"
#include "logic/community/CommunityManager.h"
#include "logic/page/ActivityManager.h"
#include "tests/AppWith.h"
#include "tests/ScriptedPage.h"
#include "tests/game/FingerPlayer.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

/// The game in a web page that publishes what players do.
struct InPage : FingerPlayer {
    explicit InPage(const std::string& settings = "", unsigned seed = 7)
        : FingerPlayer(
              {.rules = {.countdown = 5, .robotPause = 1, .robots = 2, .seed = seed},
               .platform = {.appDirectory = appWith("<version><postTicker>true</postTicker>" + settings + "</version>"),
                            .parameters = {{"HostURL", "https://play.example/games/"}}}}),
          page(ScriptedPage::open()) {}

    /// What the page was told since the last question, a line for each call.
    std::string told() {
        std::string lines;
        // exchange() leaves an empty list behind, so the next question gets only newer calls.
        for (const ScriptedPage::Call& call : std::exchange(page.calls, {})) {
            lines += call.function;
            for (const Value& one : call.arguments) {
                // A text is written as it is and a number by toText(); anything else becomes -1.
                const auto* words = one.get<std::string>();
                lines += "|" + (words ? *words : toText(one.number().value_or(-1)));
            }
            lines += "\n";
        }
        EXPECT_EQ(lines.find(device().id()), std::string::npos);
        return lines;
    }

    ScriptedPage& page;
};

TEST(Page, HandshakeInTimeOrTooLate) {
    // The page is ready at once, after 100 seconds, or after 150, which is too late: it then hears
    // nothing and its press is not taken. The game's patience ends somewhere between the last two.
    for (const auto& [seconds, answer] : {std::pair(0, "setSWFIsReady\n"), {100, "setSWFIsReady\n"}, {150, ""}}) {
        InPage player;
        player.page.isReady = seconds == 0;
        ASSERT_TRUE(player.goHome());
        player.wait(seconds);
        EXPECT_EQ(player.told(), seconds == 0 ? answer : "") << seconds;
        player.page.isReady = true;
        player.wait(2);
        EXPECT_EQ(player.told(), seconds == 0 ? "" : answer) << seconds;
        EXPECT_EQ(player.page.press("gotoMyRoom"), *answer != '\0') << seconds;
    }
}

TEST(Page, LoadedAnewInAGameItHearsOfTheRest) {
    InPage player("", 3);
    ASSERT_TRUE(player.enterGame());
    player.end();
    // Throws away the notes up to here, the first handshake among them, so that the next answer
    // begins with the second one.
    player.told();
    player.start();
    ASSERT_TRUE(player.waitForTurn());
    player.playTurns(1000);
    EXPECT_THAT(player.told(), testing::StartsWith("setSWFIsReady\npost"));
}

TEST(Page, OneGameWithItsNotes) {
    InPage player("", 3);
    ASSERT_TRUE(player.enterGame());
    player.playTurns(1000);
    player.wait(5);
    const std::string name = models().game.account.selfUser->displayName;
    const std::string told = player.told();
    EXPECT_THAT(told, HasSubstr("postTileDraw|" + name + "|" + name +
                                " drew the best tile and begins a game of Velmora.|/images/facebook_share/ticker/"
                                "winner_03.jpg|Win Tile Draw\npostFirstMeld|"));
    EXPECT_THAT(told, testing::EndsWith("|First Initial Meld\npostWinAchievement|2\n"));

    // The other game has a bonus for some of its points.
    PARAMETERS::instance().init(PARAMETERS::GAME_DOMINOES);
    // Of 10, 20 and 21 only 20 is told, so a bonus just above one that has a note gets none.
    for (const int points : {10, 20, 21}) ActivityManager::instance().score5up(points);
    EXPECT_EQ(player.told(), "postScoreFiveUp|Five-up bonus|" + name +
                                 " has scored 20 points at once.|/images/facebook_share/ticker/fiveup_20.jpg\n");
}

TEST(Page, ALevelIsToldOnceAndInTheLanguageThatIsWanted) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "Neues Level"}, {"<postTickersInEnglish>yes</postTickersInEnglish>", "New Level"}};
    for (const auto& [settings, title] : cases) {
        InPage player(settings);
        device().language = "de";
        ASSERT_TRUE(player.goHome());
        EXPECT_EQ(player.told(), "setSWFIsReady\n");
        localserver::Account account = player.account();
        // The level is raised on the server alone, so the game learns of it by asking, which
        // checkBalance() makes it do. The second round asks again with nothing changed.
        account.skill = 4;
        player.servers.accounts.save(account);
        for (int i = 0; i < 2; ++i) {
            CommunityManager::instance().checkBalance();
            player.wait(1);
        }
        const std::string told = player.told();
        EXPECT_THAT(told, testing::StartsWith("postNewLevel|" + account.displayName + "|4|"));
        EXPECT_THAT(told, testing::EndsWith(std::string("/Level_4.jpg|") + title + "\n"));
    }
}

/// Somebody whom the player comes to follow hears of it. Whoever says that they have come for the player is believed
/// only when they are a friend.
TEST(Page, FriendsMeet) {
    InPage player;
    ASSERT_TRUE(player.goHome());
    // Each guest logs in, joins category 1 and asks for the table as a bare client. The waits let
    // one step be dealt with before the next. The caller keeps the result for as long as the guest
    // is needed.
    const auto guest = [&](const std::string& name) {
        player.servers.accounts.open({.userName = name, .displayName = name}, "pw");
        auto other = std::make_unique<localserver::RawPlayer>(*player.servers.accounts.named(name));
        player.wait(0.5);
        other->login();
        player.wait(0.5);
        other->say("JoinRoom", {{"CategoryID", 1}});
        player.wait(0.5);
        other->say("GetTableView");
        return other;
    };
    const auto followed = guest("Ann"), known = guest("Bob"), stranger = guest("Eve");
    const localserver::Accounts& accounts = player.servers.accounts;
    // Only Bob becomes a friend. Ann is the one to be followed, and Eve is neither.
    player.servers.accounts.befriend(toInt(CommunityManager::instance().userID), accounts.named("Bob")->id);
    player.servers.accounts.noteHere(accounts.named("Bob")->id, 1);
    BasicResourceManager::instance().flashvarsParams().set("FollowUMID", accounts.named("Ann")->membershipID);
    player.told();
    generalView().navigatorClicked("rooms", 1);
    ASSERT_TRUE(player.waitFor(20, [] { return ScreenState::inGame(); }));
    player.wait(3);
    const std::string name = models().game.account.selfUser->displayName;
    EXPECT_THAT(player.told(),
                HasSubstr("postMetFriend|" + name + "|Ann|" + name + " has met Ann at a table of Velmora."));
    const MethodObject echo = followed->last(MethodName::PUBLISH_TO_CLIENTS_MESSAGE);
    EXPECT_EQ(echo.getStringParam("EchoMethod"), "FriendsMeeting");
    EXPECT_EQ(fromNumbers(echo.getStringParam("Message")).substr(0, name.size() + 1), name + "|");
    // The next room is the player's own choice.
    EXPECT_EQ(BasicResourceManager::instance().flashvarsParams().text("FollowUMID"), "");

    for (const auto& [who, isTold] : {std::pair(known.get(), true), {known.get(), false}, {stranger.get(), false}}) {
        // The message claims the name The Queen, but the note must carry Bob, the name of the
        // sender's account.
        who->say("PublishToClients", {{"EchoMethod", "FriendsMeeting"}, {"Message", toNumbers("The Queen|")}});
        player.wait(1);
        const std::string told = player.told();
        // When the meeting is told, the text is cut before the last |Bob|, which leaves
        // postMetFriend and the player's name. Without |Bob| rfind() gives npos and substr() the
        // whole text, which then has to be empty.
        EXPECT_EQ(told.substr(0, told.rfind("|Bob|")), isTold ? "postMetFriend|" + name : "");
    }
}

TEST(Page, ItsWishesAreCheckedAndGiveNothingAway) {
    InPage player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(20);
    const Value gift = Value::Record{{"requestType", 2}, {"rsvId", 98}},
                coins = Value::Record{{"requestType", 2}, {"rsvId", 153}};
    const struct {
        const char* name;
        Value::List given;
        const char* asked;  // of the service
        int times;          // within 4 minutes
    } cases[] = {
        {"showAddedCredits", {50}, "playerInfo/", 1},
        {"showAddedCredits", {-50}, "playerInfo/", 0},
        {"showAddedCredits", {}, "playerInfo/", 0},
        {"startUserBalanceProcess", {}, "playerInfo/", 7},
        {"onOfferCompleted", {}, "playerInfo/", 2},
        {"openAppRequestReturn", {gift, "12,13"}, "userrequestscreate", 1},
        {"openAppRequestReturn", {gift, Value::List{12, 13}}, "userrequestscreate", 1},
        {"openAppRequestReturn", {gift, "12,<x>"}, "userrequestscreate", 0},
        {"openAppRequestReturn", {coins, "12"}, "userrequestscreate", 0},
        {"openAppRequestReturn", {}, "userrequestscreate", 0},
    };
    const int balance = models().game.account.userBalance;
    for (const auto& c : cases) {
        // Waits for the regular request first. The 240 seconds measured next then end before the
        // following one, 300 seconds on, so the counted requests come from the press.
        const int asked = player.callsTo("playerInfo/");  // home does so every 5 minutes
        player.waitFor(301, [&] { return player.callsTo("playerInfo/") > asked; });
        player.wait(1);
        const int before = player.callsTo(c.asked);
        EXPECT_TRUE(player.page.press(c.name, c.given));
        player.wait(240);
        EXPECT_EQ(player.callsTo(c.asked) - before, c.times) << c.name;
        // Even showAddedCredits with 50 adds nothing by itself: it only makes the game ask the
        // service.
        EXPECT_EQ(models().game.account.userBalance, balance) << c.name;
    }
}

TEST(Page, ItLeadsToPagesOfItsOwnSite) {
    InPage player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // The host is compared without regard to case, and it has to be the host: play.example in the
    // path of another site doesn't help. A plain http address of the same host is refused as well.
    // The last two open a window of the game and no page.
    const struct {
        const char *address, *opened, *window;
    } cases[] = {
        {"news?id=7", "https://play.example/games/news?id=7", ""},
        {"https://PLAY.example/shop", "https://PLAY.example/shop", ""},
        {"https://evil.example/play.example", "", ""},
        {"//evil.example/", "", ""},
        {"http://play.example/", "", ""},
        {"/MyProfile", "", "profile"},
        {"/Rules", "", "tutorial"},
    };
    std::vector<std::string>& opened = player.desktop.outside.opened;
    for (const auto& c : cases) {
        opened.clear();
        player.page.press("navigateToPage", {c.address});
        player.wait(2);
        EXPECT_EQ(opened.empty() ? "" : opened.front(), c.opened) << c.address;
        EXPECT_EQ(openPopups().isOpen(c.window), *c.window != '\0') << c.address;
        openPopups().close(c.window);
        player.wait(1);
    }
}

TEST(Page, NoGameIsLeftUnasked) {
    InPage player;
    ASSERT_TRUE(player.enterGame());
    // btn_ok stays in the game and btn_cancel leaves it. So the question comes up twice, but the
    // address is opened once, after the second answer.
    for (const char* answer : {"btn_ok", "btn_cancel"}) {
        player.page.press("navigateToPage", {"news"});
        player.wait(1);
        EXPECT_TRUE(ScreenState::inGame());
        EXPECT_TRUE(openPopups().isOpen("quitPopup"));
        player.finger().tap(std::string("quitPopup/") + answer);
        player.wait(5);
    }
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    EXPECT_EQ(player.desktop.outside.opened, std::vector<std::string>{"https://play.example/games/news"});

    player.page.press("gotoMyRoom");
    EXPECT_TRUE(player.waitFor(20, [] { return ScreenState::inGame(); }));
    EXPECT_TRUE(models().game.isOwner());
    player.page.press("browserClose");
    player.wait(1);
    EXPECT_EQ(player.messages(MethodName::LOGOUT), 2);
}

/// The question ends by two taps on its words, too, and with a long absence.
TEST(Page, NothingComesOfAWishWhoseQuestionWasNotAnswered) {
    for (const bool isAway : {false, true}) {
        InPage player;
        ASSERT_TRUE(player.enterGame());
        player.page.press("navigateToPage", {"news"});
        player.wait(1);
        if (isAway) player.lookAway(200);
        for (int tap = 0; tap < 2 && !isAway; ++tap) player.finger().tap(Point{640, 300});
        player.wait(2);
        ASSERT_FALSE(openPopups().isOpen("quitPopup"));
        // Leaves the game in the ordinary way, with btn_cancel as the answer that leaves. The
        // page's address must not open now, since the wish ended with its own question. After a
        // long absence the player is home already.
        if (!isAway) generalView().navigatorClicked("home");
        player.wait(1);
        if (!isAway) player.finger().tap("quitPopup/btn_cancel");
        player.wait(5);
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
        EXPECT_TRUE(player.desktop.outside.opened.empty());
    }
}

/// Whatever it calls, at any moment and with anything.
TEST(Page, ThePlayerStaysWhereTheyAreAndKeepsTheirCoins) {
    // No arguments, wrong types, numbers far beyond int, 5,000 digits, and records or lists nested
    // in the arguments.
    const Value::List odd[] = {{},
                               {true},
                               {-1e300, "x"},
                               {std::string(5'000, '9'), Value::List{Value::Record{}}},
                               {Value::Record{{"rsvId", 1e300}, {"requestType", "1"}}, Value::List{-1, true}}};
    InPage player;
    const auto pressAll = [&] {
        for (const std::string& name : player.page.offered()) {
            for (const Value::List& given : odd) player.page.press(name, given);
        }
    };
    player.start();
    // The condition is checked repeatedly while the player waits, so the presses fall into many
    // moments of the start.
    EXPECT_TRUE(player.waitFor(30, [&] {
        pressAll();
        return ScreenState::atHome();
    }));
    ASSERT_TRUE(player.enterGame());
    const int coins = models().game.account.userBalance, gameID = models().game.gameID;
    pressAll();  // it closes, and wants the player in their own room: the first way leads back to their game
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    player.wait(5);
    ASSERT_TRUE(player.waitForTurn());
    // The same gameID shows that the player is back in the old game and not in a new one.
    EXPECT_EQ(models().game.gameID, gameID);
    EXPECT_EQ(models().game.account.userBalance, coins);

    // With the player signed out, the same presses must not lead back into the game.
    BasicSessionManager::instance().goToLoginScreen();
    pressAll();
    player.wait(5);
    EXPECT_EQ(ScreenState::currentScreen(), "init");
}

}  // namespace
}  // namespace tilvora
