/*
 * Runs whole starts of the game against local servers and checks what the player gets to see,
 * which calls were sent and who is logged in afterwards. Most tests plan mishaps or take servers
 * away, start the client and compare the road, which is the list of screens and messages in their
 * order. A call of end followed by another start stands for the next launch. The servers live on
 * in between, so accounts stay known and counts of calls run on over all starts of a test.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/Device.h"
#include "base/Files.h"
#include "base/Reachability.h"
#include "base/ScriptedServices.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "framework/OwnPicture.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;

struct SessionTest : testing::Test, TestClient {
    // Hides the start of the client, which therefore has to be named in full. It also lets the
    // clock run and answers with what was shown in that time.
    std::string start(double seconds = 2) {
        TestClient::start();
        return wait(seconds);
    }
    /// What the next start is told.
    void directory(const std::string& router, const std::string& community) {
        // Only the router has a port of its own here. The community address is passed on as it
        // stands, so a test can give it a scheme, a port or nonsense.
        servers.community.mishap(
            "UDDI", {.body = "<x><Env id='1' name='production' active='true'><Servers><Server name='Router' address='" +
                             router + "' port='7700'/><Server name='WebSite' address='" + community +
                             "'/></Servers></Env></x>"});
    }
};

// Entries of a road end with a space, and a message has its text after a colon. PROBLEM below is
// two entries: the choice of a login and a tooltip on it.
constexpr const char* NO_CONNECTION_CHECK = "problemWithConnection:UI_CheckInternet ";
constexpr const char* PROBLEM = "init2 tooltip:UI_ServerProblem ";

TEST_F(SessionTest, ANewGuestIsRegisteredAndKnownAtTheNextStart) {
    EXPECT_EQ(start(), "user home ");
    // Copied, because the account is filled anew by the second start and has to be compared with
    // this one.
    const CommunityUser ann = *models().game.account.selfUser;
    EXPECT_EQ(ann.userName, device().id() + "@guest.tilvora");
    EXPECT_EQ(logic().membershipID, ann.memID);
    EXPECT_EQ(models().game.account.userBalance, 500);
    EXPECT_TRUE(game().account.isNewcomer());

    end();
    EXPECT_EQ(start(), "user home ");
    EXPECT_EQ(models().game.account.selfUser->id, ann.id);
    // Two starts but one registration: the second start has logged in to the account of the first.
    EXPECT_EQ(callsTo("users/tl"), 1);
}

/// Each costs the player one to three ways there and back before it carries anything.
TEST_F(SessionTest, TheWayHomeTakesFewConnections) {
    start();
    end();
    desktop.clock().advance(10);
    int connections = 0;
    servers.first.reset();
    // Takes the place of the first server on the same port, counts each connection and hands it to
    // the same service. The guest was registered by the start before, so a usual way home is
    // measured.
    servers.first = Network::current().listen(7701, [&, server = servers.community.server()](auto peer) {
        ++connections;
        return server(std::move(peer));
    });
    const int before = callsTo("/");
    start(3);
    EXPECT_EQ(callsTo("usergiftcampaign"), 2);
    // At least twelve calls over at most three connections can only pass when connections are used
    // again.
    EXPECT_GE(callsTo("/") - before, 12);
    EXPECT_LE(connections, 3);  // side by side
}

TEST_F(SessionTest, TheStoreIsThatOfThePlayersCountry) {
    servers.community.mishap("mobileinit", {.body = "<MobileInitData><CountryCode>DE</CountryCode></MobileInitData>"});
    start();
    end();
    start();
    EXPECT_EQ(callsTo("Products/DE"), 1);
}

TEST_F(SessionTest, ASecondPressAsksAgainWhenTheFirstCallIsLost) {
    ScriptedServices phone;  // where players choose a login
    ASSERT_EQ(start(5), "init2 ");
    // Planned for two calls in turn: the first login never gets an answer, the second gets one
    // after three seconds.
    servers.community.mishap("login/tl", {.isSilent = true});
    servers.community.mishap("login/tl", {.delay = 3});
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    wait(18.3);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    // The second press comes at 18.3 seconds and is answered at 21.3. The first call ends between
    // the two, and its end must not take the second one along.
    EXPECT_EQ(wait(5), "user home ");  // though the first one has ended in between
}

TEST_F(SessionTest, AnAnswerForAGuestIsNotForWhoConnectsInstead) {
    ScriptedServices phone;
    start();
    const auto choose = [&](const char* login, double seconds) {
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {login});
        wait(seconds);
    };
    choose("guest_login", 5);
    choose("logout", 1);
    Mishap refused = Mishap::refusal();
    refused.delay = 19;
    // Counted from the first press, the refusal comes at 19 seconds. The second guest login, sent
    // at 18.3, is answered at 22.3, and the other login, sent at 19.8, at 27.8. So an answer for
    // the guest arrives while the player already waits for the other account.
    for (const Mishap& mishap : {refused, Mishap{.delay = 4}, Mishap{.delay = 8}})
        servers.community.mishap("login/", mishap);
    choose("guest_login", 18.3);
    choose("guest_login", 1.5);  // the first call is refused now, the second has no answer yet
    choose("fb_login", 15);
    EXPECT_EQ(models().game.account.selfUser->userName, rest().authorName);
}

/// An environment may have a community service of its own.
TEST_F(SessionTest, TheStoreIsThatOfThePlayersEnvironment) {
    directory("127.0.0.1", "http://own.example:7702");
    start();
    // Makes sure that there is a call to look at, since the loop below would pass without one.
    ASSERT_EQ(callsTo("androidProducts"), 1);
    for (const HttpRequest& call : servers.community.heard()) {
        if (call.address.find("androidProducts") != std::string::npos) {
            EXPECT_EQ(findHeader(call.headers, "Host"), "own.example");
        }
    }
}

TEST_F(SessionTest, TheFirstLabelKnowsWhereToGo) {
    // Has to be in place before the start, as the very first hit is checked and not a later one.
    files().store("app/Config.xml", "<data><service><analyticsId>P-1</analyticsId></service></data>");
    const Files packaged(files().storageDirectory() + "/app", files().storageDirectory());
    start();
    const auto& hits = desktop.platform.analytics().hits;
    ASSERT_FALSE(hits.empty());
    EXPECT_EQ(hits[0].property, "P-1") << hits[0].screen;
}

TEST_F(SessionTest, NobodyPlaysAsThePlayerBefore) {
    start();
    servers.community.mishap("login/tl", Mishap::refusal());
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    // The wish for a room follows the reconnect at once, while the old player may still seem to be
    // there. After the refused login it must not lead anywhere.
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    desktop.clock().advance(30);
    EXPECT_EQ(ScreenState::currentScreen(), "init");
}

TEST_F(SessionTest, EveryEndOfALoginIsSeen) {
    const auto error = [](const std::string& text) {
        return Mishap{.body = "<Error><Message>" + text + "</Message></Error>"};
    };
    const Mishap closed{.cutAt = 0}, silent{.isSilent = true};
    const struct {
        const char* call;
        Mishap mishap;
        std::string expected;
        // How many logins are sent in all. Lost answers and two of the error texts are worth a
        // second try, while wrong credentials, an unknown error or a profile without a user lead
        // to the choice after one.
        int logins;
    } cases[] = {
        {"serverpkey", silent, "user home ", 1},  // the configured key will do
        {"serverpkey", closed, "user home ", 1},
        {"serverpkey", {.body = "<PKey><Mod>?</Mod><Exp>AQAB</Exp></PKey>"}, "user home ", 1},
        {"login/tl", closed, "user home ", 2},
        {"login/tl", silent, "user home ", 2},
        {"login/tl", error("Invalid Credentials"), PROBLEM, 1},
        {"login/tl", error("not a valid encrypted credentials"), "user home ", 2},
        {"login/tl", error("Account not approved yet, wait"), "user home ", 2},
        {"login/tl", error("Closed"), PROBLEM, 1},
        {"login/tl", {.body = "<PlayerInfo/>"}, PROBLEM, 1},  // nobody
    };
    for (const auto& c : cases) {
        const int before = callsTo("login/tl");
        // Told again before every start. Over https a key is asked for, while in the clear none
        // is, and the rows about serverpkey would then test nothing.
        directory("127.0.0.1", "https://127.0.0.1:7701");
        servers.community.mishap(c.call, c.mishap);
        // Fifty seconds leave time for a silent call to be given up and for the try after it.
        EXPECT_EQ(start(50), c.expected) << c.call << ' ' << c.mishap.body.value_or("");
        EXPECT_EQ(callsTo("login/tl") - before, c.logins);
        end();
    }
}

TEST_F(SessionTest, TheLogOfAnOutageIsShort) {
    // Spent twice, once by a player at home and once by a fresh start. Both together may write
    // twenty lines, so a failure that repeats cannot have a line each time.
    constexpr double HOURS = 3 * 3600;
    start();
    servers.community.mishap("/api/", {.status = 503, .isLasting = true});
    services().analytics = std::make_unique<Analytics>();  // writes to the log
    testing::internal::CaptureStderr();
    wait(HOURS);
    end();
    start(HOURS);
    const std::string log = testing::internal::GetCapturedStderr();
    // The place of the user's name stays a bare {0} in the log, so the line tells which call
    // failed but not for whom.
    EXPECT_THAT(log, HasSubstr("login/{0} answers with status 503\n"));
    EXPECT_LE(std::ranges::count(log, '\n'), 20) << log;
}

/// A guest's password follows from their name.
TEST_F(SessionTest, TheLogNamesNoPlayerWhoIsRefused) {
    servers.community.mishap("login/tl", Mishap::refusal("Device " + device().id() + "@guest.tilvora is blocked"));
    services().analytics = std::make_unique<Analytics>();  // writes to the log
    testing::internal::CaptureStderr();
    EXPECT_EQ(start(), PROBLEM);
    const std::string log = testing::internal::GetCapturedStderr();
    // The reason of the service is kept and only the name in it gives way to dots. The check below
    // covers the rest of the log too.
    EXPECT_THAT(log, HasSubstr("The login was refused: Device ... is blocked\n"));
    EXPECT_THAT(log, testing::Not(HasSubstr(device().id())));
}

TEST_F(SessionTest, WhoCanComeAnotherWayTooChoosesSoonWhenLoginsGetNoAnswer) {
    ScriptedServices phone;
    // Lasting, so that no later try can succeed. The player is to be back at the choice within
    // sixteen seconds and not to wait for an endless row of tries.
    servers.community.mishap("login/tl", {.cutAt = 0, .isLasting = true});
    EXPECT_EQ(start(), "init2 ");
    comeAsGuest();
    EXPECT_EQ(wait(16), "init2 tooltip:UI_CheckInternet ");  // three tries with the longest pauses
    EXPECT_GT(callsTo("login/tl"), 1);
}

/// Only one that the service has just made an account for is welcomed.
TEST_F(SessionTest, ANewPlayerWhoseRegistrationIsAnsweredTooLateIsWelcome) {
    // The service makes the account and only its answer is lost. The game has to find out by
    // itself that this account is new, or the welcome and the thanks to the friend would be
    // missing.
    servers.community.mishap("users/tl", {.cutAt = 0});
    BasicSessionManager::instance().followLink.newPlayersFriend = "12";
    EXPECT_EQ(start(5), "user home ");
    EXPECT_TRUE(game().account.isNewcomer());
    EXPECT_EQ(callsTo("userrequestscreatebyuserid"), 1);
}

TEST_F(SessionTest, ANewPlayerWhoseProgramEndsDuringTheRegistrationIsWelcome) {
    servers.community.mishap("users/tl", {.isSilent = true});
    start(2);
    // Ends the program while the registration has no answer yet, so whatever marks the player as
    // new has to outlast it.
    end();
    EXPECT_EQ(start(5), "user home ");
    EXPECT_TRUE(game().account.isNewcomer());
    EXPECT_EQ(game().account.welcomeGift(), 500);
}

TEST_F(SessionTest, AFriendIsThankedUntilTheServiceHasHeard) {
    servers.community.mishap("userrequestscreatebyuserid", Mishap::refusal());
    BasicSessionManager::instance().followLink.newPlayersFriend = "12";
    start(30);
    // One call is refused and one is accepted. Half a minute would show a third.
    EXPECT_EQ(callsTo("userrequestscreatebyuserid"), 2);
}

TEST_F(SessionTest, AFriendIsNotThankedTwiceWhenOnlyTheAnswerIsLost) {
    servers.community.mishap("userrequestscreatebyuserid", {.cutAt = 0});
    BasicSessionManager::instance().followLink.newPlayersFriend = "12";
    start(30);
    // A lost answer is no refusal: the service may have done its part, and asking again could
    // thank the friend twice.
    EXPECT_EQ(callsTo("userrequestscreatebyuserid"), 1);
}

TEST_F(SessionTest, AKeyThatIsRefusedTwiceIsAskedForAnew) {
    directory("127.0.0.1", "https://127.0.0.1:7701");
    for (int i = 0; i < 2; ++i)
        servers.community.mishap("login/tl",
                                 {.body = "<Error><Message>not a valid encrypted credentials</Message></Error>"});
    EXPECT_EQ(start(), PROBLEM);
    BasicSessionManager::instance().restLogin();
    EXPECT_EQ(wait(2), "user home ");
    // One key for each login: two that are refused during the start and the one that works after
    // it. A key that was refused is not kept for the next try.
    EXPECT_EQ(callsTo("serverpkey"), 3);
}

TEST_F(SessionTest, InTheClearNoKeyIsAskedFor) {
    EXPECT_EQ(start(), "user home ");
    EXPECT_EQ(callsTo("serverpkey"), 0);
    EXPECT_EQ(callsTo("ActiveFeatures"), 1);
}

TEST_F(SessionTest, ARegistrationWithABadAnswerEndsInTheChoice) {
    servers.community.mishap("users/tl", {.body = "<p>Busy</p>"});
    EXPECT_EQ(start(), PROBLEM);
    // The player tries again. By now the service knows them.
    road.clear();
    BasicSessionManager::instance().restLogin();
    EXPECT_EQ(wait(2), "user home ");
    EXPECT_TRUE(game().account.isNewcomer());
}

TEST_F(SessionTest, AnAccountThatWasThereGivesTheSessionItsName) {
    // The registration below answers with this older account in place of a new one. The session
    // and the author of later calls have to take over its name, and nobody is welcomed.
    const localserver::Account& old = servers.accounts.open({.userName = "old@name", .displayName = "Old"}, "pw");
    servers.community.mishap("users/tl",
                             {.body = "<PlayerInfo><UserID>" + std::to_string(old.id) + "</UserID><MembershipID>" +
                                      old.membershipID + "</MembershipID><Username>old@name</Username></PlayerInfo>"});
    EXPECT_EQ(start(), "user home ");
    EXPECT_EQ(BasicSessionManager::instance().userName(), "old@name");
    EXPECT_EQ(rest().authorName, "old@name");
    EXPECT_FALSE(game().account.isNewcomer());
}

TEST_F(SessionTest, WaitsForTheNetwork) {
    reachability().setNetwork(false);
    // Half a minute without a network gives a single message and not a row of them.
    EXPECT_EQ(start(30), "noConnection:UI_logic_noInternet2 ");
    road.clear();
    reachability().setNetwork(true);
    EXPECT_EQ(wait(2), "user home ");
}

TEST(SessionStartTest, TheConfiguredAddressTellsWhetherThereIsAnInternet) {
    // The process number keeps test runs that go on side by side out of each other's folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tilvora-session" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "Config.xml")
        << "<data><service><urlMonitorAddress>http://monitor</urlMonitorAddress></service></data>";
    {
        TestClient client({.platform = {.appDirectory = folder}});
        client.start();
        EXPECT_THAT(client.wait(5), HasSubstr("noConnection"));
        // Still no answer from the monitor, but the message is not repeated.
        EXPECT_EQ(client.wait(60), "");
        // Port 80, because the configured address is plain http and names no port.
        const auto monitor = client.network().listen(80, client.servers.community.server());
        EXPECT_THAT(client.wait(20), HasSubstr("UI_ServerProblem"));  // the start goes on
    }
    // Stands behind the inner block, so the client that was given this folder is gone before its
    // files are.
    std::filesystem::remove_all(folder);
}

TEST_F(SessionTest, ThePictureGivesItsTokenAway) {
    servers.community.mishap("login/tl", {.body = "<PlayerInfo><UserID>7</UserID><MembershipID>m</MembershipID>"
                                                  "<AvatarUrl>http://p/a.png?x=1&amp;amp;access_token=T1&amp;y=2"
                                                  "</AvatarUrl></PlayerInfo>"});
    start();
    EXPECT_EQ(OwnPicture::instance().accessToken, "T1");
    // In the answer the first ampersand is escaped twice and the second once, yet both have to
    // come out plain. The token ends at the next ampersand, which gives T1 and leaves y=2 out.
    EXPECT_EQ(models().game.account.selfUser->avatarURL, "http://p/a.png?x=1&access_token=T1&y=2");
}

TEST_F(SessionTest, TheSecondServerTakesOver) {
    start();
    // From here only the second server, on port 7702, can answer. The account is asked for before
    // the change and the room during it, and neither request may get lost on the way.
    servers.first.reset();
    CommunityManager& community = CommunityManager::instance();
    models().game.account.forget();
    community.self.activateSelfUserProcess(true);
    desktop.clock().advance(20);
    // Meanwhile the player enters another room.
    const int room = servers.rooms.open(1).id;
    models().game.room.roomID = std::to_string(room);
    models().game.userRoomDataLoaded = true;
    community.rooms.activateUserRoomProcess(true);
    desktop.clock().advance(600);
    EXPECT_EQ(models().game.tmpUserRoom.id, room);
    EXPECT_TRUE(models().game.account.wasSelfUserLoaded());
    EXPECT_THAT(rest().serverName(), HasSubstr("7702"));
}

TEST_F(SessionTest, TheServiceIsFoundAgainWhereTheDirectoryHasNamedIt) {
    directory("one", "http://new:7701");
    EXPECT_EQ(start(), "user home ");
    // With the packaged host dead, only the host that the directory has named can bring the game
    // back. It has to be remembered through a minute in which nobody answers there.
    network().deadHosts = {"127.0.0.1"};  // where it was when the game was packaged
    servers.first.reset();
    wait(60);
    servers.first = Network::current().listen(7701, servers.community.server());
    EXPECT_TRUE(enterRoom());
}

/// An address that nobody can reach or even use, and one that dies later.
TEST_F(SessionTest, AServerThatCannotBeReachedGivesWay) {
    network().deadHosts = {"wrong"};
    // One address without a scheme, one with a space in it and one that is well formed but leads
    // to a dead host.
    for (const char* address : {"www.wrong", "http://wro ng", "http://wrong:7701"}) {
        end();
        directory("one", address);
        EXPECT_EQ(start(), "user home ") << address;
    }
    ASSERT_TRUE(enterRoom());
    servers.first.reset();
    ASSERT_TRUE(enterRoom());
    // The second server goes before the first one returns, so the client has to change back to a
    // server that it has already left once.
    servers.second.reset();
    servers.first = Network::current().listen(7701, servers.community.server());
    EXPECT_TRUE(enterRoom());
}

TEST_F(SessionTest, ServersThatAreDownAreAskedWithPausesAndHomeComesSoonAfterThem) {
    servers.first.reset();
    start(3600);
    // An hour has 3600 seconds, so fewer than 600 pieces means less than one report every six
    // seconds on average.
    EXPECT_LT(split(road, "Problem").size(), 600U);
    servers.first = Network::current().listen(7701, servers.community.server());
    EXPECT_TRUE(wait(12).ends_with("user home "));
}

TEST_F(SessionTest, ALoadingThatIsUnderWayIsNotBegunAnew) {
    servers.first.reset();
    start(600);
    // The directory takes five seconds to answer while a check is wished for every second, so
    // several checks fall into the loading. If one of them began it anew, a second call would be
    // counted.
    servers.community.mishap("UDDI", {.delay = 5});
    servers.first = Network::current().listen(7701, servers.community.server());
    for (int second = 0; second < 8; ++second) {
        wish(GeneralViewEvent::TYPE_CHECK_CONNECTION);
        wait(1);
    }
    EXPECT_EQ(callsTo("UDDI"), 1);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

TEST_F(SessionTest, WithoutANetworkTheServersAreNotBlamed) {
    servers.first.reset();
    EXPECT_EQ(start(1), "UI_ServerProblem ");
    reachability().setNetwork(false);
    EXPECT_THAT(wait(10), HasSubstr("UI_NoInternet"));
}

/// A message would be read at home, when it is over.
TEST_F(SessionTest, OnlyTheSplashTellsOfAnOutageDuringTheLogin) {
    start(0);
    // The servers must vanish while the login is under way, so the test waits for the call itself
    // and not for a fixed time.
    ASSERT_TRUE(waitFor(5, [&] { return callsTo("login/tl") > 0; }));
    servers.first.reset();
    servers.second.reset();
    EXPECT_EQ(wait(30), "");
}

TEST_F(SessionTest, TheyAreAskedAtOnceWhenTheInternetOrThePlayerIsBack) {
    const std::function<void()> returns[] = {[] {
                                                 reachability().setNetwork(false);
                                                 reachability().setNetwork(true);
                                             },
                                             [this] { lookAway(1); },
                                             [this] { wish(GeneralViewEvent::TYPE_CHECK_CONNECTION); }};
    for (const auto& comeBack : returns) {
        servers.first.reset();
        start(600);
        servers.first = Network::current().listen(7701, servers.community.server());
        comeBack();
        // Four seconds, where the test of the pauses allows twelve: after ten minutes of outage
        // the return itself has to set off the next try.
        EXPECT_TRUE(wait(4).ends_with("home ")) << &comeBack - returns;  // the login may have come while away
        end();
    }
}

TEST_F(SessionTest, ASecondErrorDoesNotPutTheWayHomeOff) {
    start();
    ASSERT_TRUE(enterRoom());
    // The errors come a second apart. If each one set the time for leaving the room back to its
    // beginning, the player would still sit in the game at the end.
    for (int i = 0; i < 4; ++i) {
        logic().send(LogicManagerEvent::CRITICAL_ERROR);
        wait(1);
    }
    EXPECT_FALSE(ScreenState::inGame());
}

TEST_F(SessionTest, TwoFailuresInARowAreLookedInto) {
    start();
    servers.first.reset();
    servers.second.reset();
    reachability().setNetwork(false);
    road.clear();
    // Serves only as a call that must fail, since no server is left. The first failure raises a
    // check of the connection, and the second in a row brings the message that there is no
    // internet.
    rest().tell(RestCalls::DELETE_ACCOUNT, {"1"});
    EXPECT_EQ(wait(1), NO_CONNECTION_CHECK);
    rest().tell(RestCalls::DELETE_ACCOUNT, {"1"});
    EXPECT_EQ(wait(1), "noConnection:UI_logic_noInternet2 ");  // the other is known
}

}  // namespace
}  // namespace tilvora
