/*
 * Runs the client's loading chain against a community server within the same process:
 * configuration, room types, server directory, then ready or failed. Listeners append a word for
 * each event to one string, so a test can compare the whole course of a load at once. Nothing
 * waits in real time; the desktop's scripted clock is moved forward, and answers and timeouts come
 * with it. Mishaps set on the server spoil single documents, and the later tests follow the labels
 * that failures send to the analytics.
 */
#include <gmock/gmock.h>

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Services.h"
#include "base/Xml.h"
#include "device/Desktop.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "localserver/Accounts.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"

namespace tilvora {
namespace {

using localserver::Mishap;

/// A client at its start, and the server that it asks.
struct ResourcesTest : testing::Test, Owner {
    // The listeners are in place before init() is called, because CONFIG_LOADED is already sent
    // from within that call.
    ResourcesTest() {
        BasicResourceManager& resources = BasicResourceManager::instance();
        resources.listen(ResourceEvent::CONFIG_LOADED, this, &ResourcesTest::onConfig);
        resources.listen(ResourceEvent::ROOM_TPYE_LOADED, this, &ResourcesTest::onRooms);
        resources.listen(ResourceEvent::UDDI_LOADED, this, &ResourcesTest::onDirectory);
        resources.listen(ResourceEvent::REQUIRED_LOADED, this, &ResourcesTest::onReady);
        resources.listen(ResourceEvent::LOADING_FAILED, this, &ResourcesTest::onFailed);
    }
    ~ResourcesTest() override { Singles::takeDown(); }

    void onConfig() { road += "config "; }
    void onRooms() { road += "rooms "; }
    void onDirectory() { road += "servers "; }
    void onReady() { road += "ready"; }
    void onFailed() { road += "failed"; }

    // Starts the chain anew and returns the events of this try. The seconds must cover the slowest
    // answer or timeout that the test is about; events that are due later are missing from the
    // result.
    std::string load(double seconds = 1) {
        road.clear();
        BasicResourceManager::instance().init();
        desktop.clock().advance(seconds);
        return road;
    }

    // The order of these members matters: the server is built from accounts and rooms, and port
    // listens on behalf of the server. Members are destroyed in reverse, so port is released
    // before the server that it serves.
    ScriptedDesktop desktop;
    localserver::Accounts accounts;
    localserver::Rooms rooms;
    localserver::CommunityServer server{
        accounts, rooms, {.places = {.gamePort = 7700, .communityPort = 7701}, .console = [](const std::string&) {}}};
    std::unique_ptr<Network::Listening> port = Network::current().listen(7701, server.server());
    std::string road;
};

TEST_F(ResourcesTest, NoFrameComesBeforeTheFirstRequest) {
    BasicResourceManager::instance().init();
    EXPECT_EQ(road, "config ");
}

// The two ports given to the server come back by different ways: 7700 as the port of the game's
// router, 7701 in the REST address. The directory is the last document of the chain, hence the
// last request that the server heard.
TEST_F(ResourcesTest, TheChainKnowsRouterCommunityAndPrices) {
    EXPECT_EQ(load(), "config rooms servers ready");
    const BasicResourceManager& resources = BasicResourceManager::instance();
    EXPECT_EQ(resources.logicURL() + ":" + std::to_string(resources.logicPort()), "127.0.0.1:7700");
    EXPECT_EQ(resources.restURL(), "http://127.0.0.1:7701");
    EXPECT_EQ(RoomTypesManager::instance().getRoomGamePrice(7), 100);
    EXPECT_TRUE(RoomTypesManager::instance()._isEmojiActive);
    EXPECT_TRUE(resources.configuration().encryptMode);
    EXPECT_THAT(server.heard().back().address, testing::MatchesRegex("/uddi/UDDI.xml\\?version=0\\.[0-9]{7}"));
}

TEST_F(ResourcesTest, EachWayToFailEndsInOneEvent) {
    const struct {
        const char* document;
        Mishap mishap;
        const char* road;
    } cases[] = {
        {"roomTypes", {.body = "<no end"}, "config failed"},
        {"roomTypes", {.status = 404}, "config failed"},
        {"roomTypes", {.cutAt = 40}, "config failed"},
        {"roomTypes", {.isSilent = true}, "config failed"},
        {"UDDI", {.body = "Sorry, we are closed."}, "config rooms failed"},
        // A page that somebody put in its place.
        {"roomTypes", {.body = "<html><body>Log in</body></html>"}, "config failed"},
        {"UDDI", {.body = "<html><body>Log in</body></html>"}, "config rooms failed"},
    };
    // Each road ends with a single "failed" and has no word after it. The HTML pages are
    // well-formed XML, so parsing alone does not turn them down; their content has to be checked
    // as well.
    for (const auto& c : cases) {
        // A mishap spoils one request only: after four spoiled loads of the room types, the next
        // case gets past them and fails at the directory.
        server.mishap(c.document, c.mishap);
        // 120 seconds leave time for the silent server, where no answer comes and only a timeout
        // can end the try.
        EXPECT_EQ(load(120), c.road) << c.document;
    }
    // With nobody listening the failure comes at once, so the usual single second is enough.
    port.reset();
    EXPECT_EQ(load(), "config failed");
}

TEST_F(ResourcesTest, AnAnswerToAnEarlierTryCountsForNothing) {
    server.mishap("roomTypes", {.delay = 10});
    EXPECT_EQ(load(), "config ");
    // The first try's room types are still under way, due 9 seconds into the second try. The
    // directory is held back for 20 seconds so that the late answer arrives while the second try
    // is still waiting. If it counted, "rooms" would appear twice.
    server.mishap("UDDI", {.delay = 20});
    EXPECT_EQ(load(30), "config rooms servers ready");
}

TEST_F(ResourcesTest, OneOutageHasOneLabel) {
    services().analytics = std::make_unique<RecordedAnalytics>();
    // The cast holds because the line above has just stored a RecordedAnalytics. The reference
    // sees later hits too, as long as that object is not replaced.
    const auto& hits = static_cast<RecordedAnalytics&>(*services().analytics).hits;
    Xml catalogue("content");
    catalogue.add("mobile").addText("analtyics_extra_words", "log_reload");
    RoomTypesManager::instance().setRoomTypesXML(catalogue);
    port.reset();
    // Five failures of the same kind in a row leave one hit between them. A failure at another
    // step, after the server is back, has a label of its own and is sent.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(load(), "config failed");
    EXPECT_EQ(hits.size(), 1U);
    port = Network::current().listen(7701, server.server());
    server.mishap("UDDI", {.cutAt = 40});
    EXPECT_EQ(load(), "config rooms failed");
    EXPECT_THAT(hits, testing::Contains(testing::Field(&Analytics::Hit::screen, "/_Logic_UDDI_err1")));  // another one
}

// An incident is either sent or written to the log, not both. The extra words are split at commas
// and taken as they stand: " ,log_sw," lets SWITCH through, while in "shop, log_sw" the blank
// belongs to the word and nothing matches.
TEST_F(ResourcesTest, LabelsPassTheFilterOnly) {
    services().analytics = std::make_unique<RecordedAnalytics>();
    const auto& hits = static_cast<RecordedAnalytics&>(*services().analytics).hits;
    const struct {
        const char *extraWords, *incident;
        bool isSent;
    } cases[] = {
        {"", "SWITCH", false},
        {"", "coffee_ERR1", true},
        {" ,log_sw,", "SWITCH", true},
        {" ,log_sw,", "OTHER", false},        // an empty word lets nothing through
        {"shop, log_sw", "SWITCHED", false},  // a blank counts
    };
    for (const auto& c : cases) {
        Xml catalogue("content");
        catalogue.add("mobile").addText("analtyics_extra_words", c.extraWords);
        RoomTypesManager::instance().setRoomTypesXML(catalogue);
        // Hits pile up over the cases, so each case compares with the count before it.
        const size_t before = hits.size();
        // Google Test allows one capture of stderr at a time, so each one must be ended by
        // GetCapturedStderr() before the next case begins.
        testing::internal::CaptureStderr();
        BasicResourceManager::instance().noteIncident(c.incident);
        EXPECT_EQ(hits.size() > before, c.isSent) << c.incident << " with " << c.extraWords;
        EXPECT_EQ(testing::internal::GetCapturedStderr().empty(), c.isSent);  // what stays here is in the log
    }
}

// Uses the real Analytics in place of the recording one and points it at the test's own server, so
// that a label shows up there as an ordinary request.
TEST_F(ResourcesTest, LabelsGoWhereTheConfigurationSays) {
    services().analytics = std::make_unique<Analytics>();
    files().store("app/Config.xml",
                  "<data><service><analyticsURL>http://127.0.0.1:7701/hit</analyticsURL>"
                  "<analyticsId>P-1</analyticsId></service></data>");
    const Files packaged(files().storageDirectory() + "/app", files().storageDirectory());
    // The address and id of the analytics are taken from the stored file during this load, so the
    // label must come after it.
    load();
    trackAlways("uncaughtError");
    desktop.clock().advance(1);
    ASSERT_FALSE(server.heard().empty());
    EXPECT_THAT(server.heard().back().address, testing::MatchesRegex("/hit\\?.*tid=P-1.*_uncaughtError"));
}

// A missing value and an unreadable one can differ. The interval is 9 when missing but 0 for "x";
// encryptMode stays on when missing, blank or misspelt, and "false" turns it off.
TEST(ConfigurationTest, SaysWhatHoldsWhereTheFileIsSilent) {
    const auto read = [](const std::string& text) { return readConfiguration(*parseXml("<data>" + text + "</data>")); };
    EXPECT_TRUE(read("").encryptMode);
    EXPECT_TRUE(read("<debug><encryptMode> </encryptMode></debug>").encryptMode);
    EXPECT_FALSE(read("<debug><encryptMode>false</encryptMode></debug>").encryptMode);
    EXPECT_TRUE(read("<debug><encryptMode>flase</encryptMode></debug>").encryptMode);
    EXPECT_FALSE(read("").routerKeys);
    // A blank element gives an empty list, which is not the same as no list at all in the line
    // above.
    EXPECT_TRUE(read("<service><routerKeys> </routerKeys></service>").routerKeys->empty());
    EXPECT_EQ(read("").userRoomProcessInterval, 9);
    EXPECT_EQ(
        read("<community><userRoomProcessInterval>x</userRoomProcessInterval></community>").userRoomProcessInterval, 0);
    // A negative delay is not taken over; the result is 30.
    EXPECT_EQ(read("<ui><showLonelyPopupAfter>-5</showLonelyPopupAfter></ui>").showLonelyPopupAfter, 30);
    EXPECT_EQ(read("<game><robotsGUIList> a , b,</robotsGUIList></game>").robotsGUIList,
              (std::vector<std::string>{"a", "b"}));
}

}  // namespace
}  // namespace tilvora
