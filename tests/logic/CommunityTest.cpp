/*
 * Runs the community client against servers in the same process and checks what it sends, which
 * answers it accepts and when it moves to another address. The fixture builds a desktop with a
 * scripted clock, then the servers, then starts the global logic on top. A call goes out through
 * ask, its answer lands in outcome, and the service's record shows what arrived. Later tests write
 * a settings folder per case and build the fixture from it by hand.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "base/Device.h"
#include "base/Errors.h"
#include "base/MemoryNetwork.h"
#include "base/Services.h"
#include "base/Time.h"
#include "device/Desktop.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "localserver/Servers.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;
using testing::Not;

/// A client that knows its settings, and the service.
struct CommunityTest : testing::Test, Owner {
    // The members exist before this body runs, so the logic starts with the desktop and the
    // servers in place. Listening comes first, so that errors raised during start-up are counted
    // too.
    explicit CommunityTest(const PlatformOptions& options = {}) : desktop({1280, 720}, options) {
        errors().listen(UNCAUGHT_ERROR, this, &CommunityTest::onError);
        logic().init();
        BasicResourceManager::instance().init();
        desktop.clock().advance(1);
    }
    // This body runs before the members are destroyed, so the singletons go down while the desktop
    // and the servers still exist.
    ~CommunityTest() override {
        Singles::takeDown();
        ScreenState::reset();
    }

    // "nothing" means that the callback came with neither document nor error. The "silence" set by
    // ask stays when no callback came.
    void onReply(RestReply& reply) {
        outcome = reply.document ? reply.document.name() : !reply.error.empty() ? reply.error : "nothing";
    }
    void onError() { ++reports; }
    /// What the caller hears, and how the service heard it: "GET /path for whom".
    std::string ask(const RestCall& call, const std::vector<std::string>& about) {
        // Tells a new request from an old one: back() alone would return the previous request when
        // this call sent none.
        const size_t before = servers.community.heard().size();
        outcome = "silence";
        rest().ask(call, about, this, &CommunityTest::onReply);
        desktop.clock().advance(1);
        if (servers.community.heard().size() == before) return "";
        const HttpRequest& heard = servers.community.heard().back();
        return heard.method + " " + heard.address + " " +
               std::string(findHeader(heard.headers, "Rest-Impersonate-User"));
    }
    /// All that the analytics have heard.
    std::string labels() const {
        std::string all;
        for (const Analytics::Hit& hit : desktop.platform.analytics().hits) all += hit.screen + "\n";
        return all;
    }

    ScriptedDesktop desktop;
    localserver::Servers servers;
    std::string outcome;
    int reports = 0;  // that pass every filter
};

TEST_F(CommunityTest, CallsSayForWhomTheyAreMade) {
    const struct {
        const RestCall& call;
        std::vector<std::string> about;
        const char *author, *heard;
    } cases[] = {
        {RestCalls::USER_DATA, {"a/b ?c"}, "ann", "GET /api/membership.ashx/playerInfo/a%2Fb%20%3Fc "},
        {RestCalls::OWN_ROOMS, {"7"}, "ann", "GET /api/membership.ashx/CreateDefaultRoom/7/1,12 ann"},
        {RestCalls::CREATE_USER, {"tl"}, "ann", "POST /api/membership.ashx/users/tl client"},
        {RestCalls::ROOM_UNCACHED, {"7"}, "bo", "GET /api/rooms.ashx/rooms/7/nocache bo"},
        {RestCalls::ROOM, {"7"}, "bo\r\nRest-User-Token:x", ""},
    };
    for (const auto& c : cases) {
        rest().init("", c.author);  // no address: the configured one
        EXPECT_EQ(ask(c.call, c.about), c.heard);
    }
    // Belongs to the last case, whose author contains a line break: no request reached the
    // service, yet the caller was answered. Keep that case last, since outcome holds the latest
    // answer.
    EXPECT_EQ(outcome, "nothing");
    EXPECT_EQ(findHeader(servers.community.heard().back().headers, "Host"), "127.0.0.1");
}

TEST_F(CommunityTest, OnlyTheRightDocumentIsAnAnswer) {
    // The same PlayerInfo body is an answer with status 404 but not with 503. Two roots in one
    // body are the one case that also raises a report; a wrong root or plain text does not.
    const struct {
        Mishap mishap;
        const char* outcome;
        int reports = 0;
    } cases[] = {
        {{.body = "<PlayerInfo/>", .before = "\uFEFF"}, "PlayerInfo"},
        {{.body = "<PlayerInfo/>", .before = "?"}, "PlayerInfo"},
        {{.body = "<PlayerInfo/>", .status = 404}, "PlayerInfo"},
        {{.body = "<PlayerInfo/>", .status = 503}, "nothing"},
        {{.body = "<PlayerInfo/>", .cutAt = 90}, "nothing"},
        {{.body = "<PlayerInfo/><PlayerInfo/>"}, "nothing", 1},
        {{.body = "<Room/>"}, "nothing"},
        {{.body = "OK"}, "nothing"},
        {{.body = ""}, "nothing"},
        {{.body = "<Error><Message>no</Message></Error>"}, "no"},
        {{.body = "<Error/>"}, "Error"},
    };
    for (const auto& c : cases) {
        servers.community.mishap("playerInfo", c.mishap);
        reports = 0;
        ask(RestCalls::USER_DATA, {"1"});
        EXPECT_EQ(outcome, c.outcome) << c.mishap.before << *c.mishap.body << c.mishap.status;
        EXPECT_EQ(reports, c.reports) << *c.mishap.body;
    }
}

TEST_F(CommunityTest, WithoutANetworkNoAddressIsToBlame) {
    const std::string ofTheDirectory = "http://127.0.0.1:7799";
    servers.first.reset();
    servers.second.reset();
    rest().init(ofTheDirectory, "ann");
    ask(RestCalls::USER_DATA, {"1"});
    EXPECT_EQ(outcome, "nothing");
    EXPECT_EQ(rest().serverName(), ofTheDirectory);
}

TEST_F(CommunityTest, TheGameMayEndBeforeTheAnswer) {
    servers.community.mishap("playerInfo", {.isSilent = true});
    ask(RestCalls::USER_DATA, {"1"});
    EXPECT_EQ(outcome, "silence");  // whoever keeps the call now is told by the leak check
}

TEST_F(CommunityTest, NobodysSecretsReachTheAnalytics) {
    servers.community.mishap("users/tl", {.body = "<PlayerInfo><UserID>7</UserID><MembershipID>m</MembershipID>"
                                                  "<Username>old@name</Username><MD5>abc123</MD5></PlayerInfo>"});
    BasicSessionManager::instance().initUser();
    desktop.clock().advance(1);
    // Shows that the answer was read. Otherwise the search below would also pass if the secret had
    // never reached the client.
    EXPECT_EQ(logic().userMD5, "abc123");
    for (const std::string& secret : {device().id(), std::string("abc123"), std::string("on-this-machine")})
        EXPECT_THAT(labels(), Not(HasSubstr(secret)));
}

TEST_F(CommunityTest, PollsUntilTheTriesAreUsedUp) {
    std::string road;
    const double start = time().now();
    const auto note = [&](char what) { road += what + std::to_string(std::lround(time().now() - start)) + " "; };
    PollingProcess process([&] { note('?'); }, [&] { note('!'); });
    // Tries at 0 and 9 s use up the two repeats, and the end is told one interval later, at 18 s.
    process.start({.interval = 9, .repeat = 2});
    process.start({.interval = 1, .repeat = 1});  // it runs already
    desktop.clock().advance(100);
    EXPECT_EQ(road, "?0 ?9 !18 ");
    road.clear();
    // Begins at 100 s. An interval of 0 acts as 30 s, and AfterInterval leaves out the immediate
    // try, so tries fall at 130 and 160 s. After the stop at 161 s, another 1000 s add nothing.
    process.start({.interval = 0, .repeat = -1}, PollingProcess::First::AfterInterval);
    desktop.clock().advance(61);
    process.stop();
    desktop.clock().advance(1000);
    EXPECT_EQ(road, "?130 ?160 ");
}

/// A folder with settings of its own.
struct Settings {
    explicit Settings(const std::string& community) {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/Config.xml")
            << "<data><uddi><allEnvPath>http://127.0.0.1:7701/uddi/UDDI.xml</allEnvPath><env>Test</env></uddi>"
            << "<service><resourcesURL>http://127.0.0.1:7701</resourcesURL></service><community>"
            << "<mandatoryDataProcessInterval>1</mandatoryDataProcessInterval>" << community << "</community></data>";
    }
    ~Settings() { std::filesystem::remove_all(folder); }
    // The process id keeps test processes that run side by side apart. Within one process the path
    // stays the same, so two Settings must not live at once: the first to go would delete the
    // other's folder.
    std::string folder = std::filesystem::temp_directory_path() / ("tilvora-community" + std::to_string(getpid()));
};

// Lets a plain TEST build the fixture itself, once per case. The empty TestBody is needed because
// testing::Test declares it pure virtual.
struct SwitchTest : CommunityTest {
    explicit SwitchTest(const Settings& settings) : CommunityTest({.appDirectory = settings.folder}) {}
    void TestBody() override {}
    void onCritical() { ++criticals; }
    int criticals = 0;
};

TEST(CommunitySwitchTest, GoesToTheOtherAddressOnceAndOnlyWhenThereIsOne) {
    const std::string first = "http://127.0.0.1:7701", second = "http://127.0.0.1:7702",
                      both = "<restURL1>" + first + "</restURL1><restURL2>" + second + "</restURL2>";
    // The last case alone has both a second address and switchToREST at 1, and it alone ends at
    // the second address. Both servers are down, yet a single incident is counted there. With -1
    // there is none.
    const struct {
        std::string settings, label, address;
        int criticals;
    } cases[] = {
        {both + "<switchToREST>-1</switchToREST>", "RESPONSE_original_selfUser", first, 0},
        {both, "RESPONSE_no_switch_selfUser", first, 1},
        {"<switchToREST>1</switchToREST><restURL1>" + first + "</restURL1>", "no_switch_selfUser", first, 1},
        {both + "<switchToREST>1</switchToREST>", "WROKING_selfUser", second, 1},
    };
    for (const auto& c : cases) {
        // Declared before the client, so that the folder outlasts it.
        const Settings settings(c.settings);
        SwitchTest test(settings);
        CommunityManager::instance().init("ann");
        BasicResourceManager::instance().listen(CRITICAL_INCIDENT, &test, &SwitchTest::onCritical);
        models().game.account.userBalance = 5;
        test.servers.first.reset();
        test.servers.second.reset();
        CommunityManager::instance().self.activateSelfUserProcess(true);
        test.desktop.clock().advance(100);
        EXPECT_THAT(test.labels(), HasSubstr(c.label));
        EXPECT_EQ(rest().serverName(), c.address) << c.label;
        EXPECT_EQ(test.criticals, c.criticals) << c.label;
    }
}

TEST(CommunitySwitchTest, TheOperatorCanForbidTheSecondAddress) {
    const std::string first = "http://127.0.0.1:7701", second = "http://127.0.0.1:7702";
    for (const auto& [allowed, address] : {std::pair{"-1", first}, {"0", first}, {"1", second}}) {
        const Settings settings("<restURL1>" + first + "</restURL1><restURL2>" + second + "</restURL2><switchToREST>" +
                                allowed + "</switchToREST>");
        SwitchTest test(settings);
        CommunityManager::instance().init("ann");
        // The second server stays up here, so the setting alone decides: "-1" and "0" keep the
        // first address, "1" leaves it.
        test.servers.first.reset();
        test.desktop.platform.network().breakAll();
        test.desktop.clock().advance(1);
        test.ask(RestCalls::USER_DATA, {"1"});
        EXPECT_EQ(rest().serverName(), address) << allowed;
    }
}

}  // namespace
}  // namespace tilvora
