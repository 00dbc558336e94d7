/*
 * Feeds small room themes to a scripted stage and compares, as one line of text, the events the
 * theme told and the pictures left behind the interface. The fixture writes a little application
 * folder, starts a desktop on it and collects events in a string; apply() hands over layers, moves
 * the clock and reads the stage. On this stand tests of slots, of repeated themes, of themes
 * fetched by number from a local server and of the background chosen by country. A derived fixture
 * adds a configuration file and promotion films. The tests move the clock by hand, and the time
 * they give decides what is expected to have loaded.
 */
#include "base/Xml.h"
#include "ui/assets/RoomTheme.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "device/Stage.h"
#include "framework/resources/BasicResourceManager.h"
#include "localserver/Accounts.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {
namespace {

struct RoomThemeTest : testing::Test, Owner {
    RoomThemeTest() {
        theme.listen(RoomTheme::TILES_LOADED, this, &RoomThemeTest::onTiles);
        theme.listen(RoomTheme::COMPLETE, this, &RoomThemeTest::onComplete);
        theme.listen(RoomTheme::ROOM_INFO, this, &RoomThemeTest::onRoomInfo);
    }
    // The body of a destructor runs before the members go, so the singletons are taken down while
    // the desktop still exists.
    ~RoomThemeTest() override { Singles::takeDown(); }

    void onTiles() { news += "tiles "; }
    void onComplete() { news += "complete "; }
    void onRoomInfo() { ++roomInfos; }

    // The folder may be there from an earlier test: create_directories accepts that, and the files
    // are written over. The .swf holds plain text, enough for the case of an address that is no
    // picture.
    static std::filesystem::path makeApp() {
        const std::filesystem::path app = testing::TempDir() + "tilvora-theme";
        const std::filesystem::path folder = app / "GeneralResources";
        std::filesystem::create_directories(folder);
        for (const char* name : {"a", "b", "c"}) writePng(Bitmap(4, 4), folder / (std::string(name) + ".png"));
        std::ofstream(folder / "program.swf") << "runs when it is loaded";
        return app;
    }

    /// What the stage shows behind the interface, with each layer's slot, and what was told on the way.
    std::string apply(const std::string& layers, double seconds = 1.2) {
        // Only the events of this call count. The stage isn't cleared, so what an earlier call
        // left there still shows in the result.
        news.clear();
        theme.handleRoomStyleXml(*parseXml("<Layers>" + layers + "</Layers>"), 5);
        desktop.clock().advance(seconds);
        return news + shown();
    }
    // Goes through the slots and then their contents, giving for example "| 1:a ". An empty slot
    // adds nothing, so a bare stage gives an empty string. The node named "room theme" must
    // already be there.
    static std::string shown() {
        std::string line;
        const NodePtr holder = stage().ground()->child("room theme");
        for (const NodePtr& slot : holder->children()) {
            for (const NodePtr& content : slot->children())
                line += "| " + std::to_string(slot->index()) + ":" + content->name() + " ";
        }
        return line;
    }

    // Members are made in the order written. The folder has to exist before the desktop takes its
    // path, and the desktop is there before the theme is asked for.
    const std::filesystem::path app = makeApp();
    ScriptedDesktop desktop{{1280, 720}, {.appDirectory = app}};
    RoomTheme& theme = AssetsManager::instance().theme;
    std::string news;
    int roomInfos = 0;
};

// layer("b", 20) gives a layer named b at level 20 with the picture /b.png. The last argument is
// pasted in as it is, so it must be whole attributes.
std::string layer(const char* name, int level, const char* more = "") {
    return "<Layer name='" + std::string(name) + "' level='" + std::to_string(level) + "' asset_url='/" + name +
           ".png' " + more + "/>";
}

// The expected slots fit a level divided by ten, rounded down and held between 0 and 3: 9 gives 0,
// 15 gives 1, 30 gives 3, 900 also gives 3 and -40 gives 0. When a and b both fall into slot 1,
// only the later one is expected to stay.
TEST_F(RoomThemeTest, LayersStandInTheirSlotsWhateverFails) {
    constexpr const char *MUST = "mandatory='true'", *OUT = "externalUse='true'";
    const struct {
        const char* what;
        std::string layers, expected;
    } cases[] = {
        {"one picture", layer("a", 9, MUST), "tiles complete | 0:a "},
        {"a missing one holds nobody back", layer("none", 10, MUST) + layer("b", 20), "tiles complete | 2:b "},
        {"the one after it is whole again", layer("a", 10, MUST) + layer("b", 15, MUST), "tiles complete | 1:b "},
        {"needed ones come first", layer("a", 30) + layer("b", 0, MUST), "tiles complete | 0:b | 3:a "},
        {"no slot is too high or too low", layer("a", 900, MUST) + layer("b", -40, MUST),
         "tiles complete | 0:b | 3:a "},
        {"some are for others", layer("c", 10, OUT), "tiles complete "},
        {"some have no picture", layer("movingBackground", 0, MUST) + layer("a", 10), "tiles complete | 1:a "},
        {"a program is no picture", "<Layer name='x' asset_url='/program.swf' mandatory='true'/>", "tiles complete "},
        {"none at all", "", ""},
    };
    // The rows share one theme and one stage, so their order matters: the empty theme comes last,
    // after a row that already left the stage bare.
    for (const auto& c : cases) EXPECT_EQ(apply(c.layers), c.expected) << c.what;
}

TEST_F(RoomThemeTest, TheSameThemeIsNotLoadedAgain) {
    const std::string layers = layer("a", 10, "mandatory='true'");
    EXPECT_EQ(apply(layers, 0.1), "tiles complete | 1:a ");  // the first begins at once
    // Unchanged layers still tell of their tiles but not of completion, and the picture stays
    // where it was.
    EXPECT_EQ(apply(layers), "tiles | 1:a ");
    // After 0.3 seconds neither an event nor a picture is expected: a has left the slot and b is
    // not there yet.
    EXPECT_EQ(apply(layer("b", 10), 0.3), "");  // a later one with the next tick
    // After the reset the theme counts as new again and is complete within 0.1 seconds, like the
    // very first one.
    AssetsManager::instance().reset();
    EXPECT_EQ(apply(layers, 0.1), "tiles complete | 1:a ");
}

TEST_F(RoomThemeTest, TheCommunityServiceBringsAThemeByItsNumber) {
    localserver::Accounts accounts;
    localserver::Rooms rooms;
    localserver::CommunityServer server{
        accounts, rooms, {.places = {.gamePort = 7700, .communityPort = 7701}, .console = [](const std::string&) {}}};
    // The port must agree in three places: the server's own settings, this call and the address
    // given to rest().
    const auto port = Network::current().listen(7701, server.server());
    rest().init("http://127.0.0.1:7701", "");
    const auto themeOf = [](const char* name) {
        Xml reply("RoomTheme");
        // The layers travel as the text of one element, not as elements of the reply itself.
        reply.addText("Theme", "<Layers>" + layer(name, 10, "mandatory='true'") + "</Layers>");
        return reply.write();
    };
    server.mishap("roomtheme/19", {.body = themeOf("a")});
    theme.replaceTheme(19);
    desktop.clock().advance(0.5);
    // replaceTheme() doesn't go through apply(), so nothing has cleared the news; it holds
    // everything since the test began.
    EXPECT_EQ(news + shown(), "tiles complete | 1:a ");
    EXPECT_EQ(theme.roomThemeId(), 19);

    // An answer that is an error must leave the former picture standing.
    server.mishap("roomtheme/20", {.body = "<Error><Message>No such theme</Message></Error>"});
    theme.replaceTheme(20);
    desktop.clock().advance(1);
    EXPECT_EQ(shown(), "| 1:a ");

    // Only the answer for 21 is held back by a second, so it arrives after the one for 22. Three
    // seconds leave time for both.
    server.mishap("roomtheme/21", {.body = themeOf("b"), .delay = 1});
    server.mishap("roomtheme/22", {.body = themeOf("c")});
    for (const int chosen : {21, 22}) theme.replaceTheme(chosen);
    desktop.clock().advance(3);
    EXPECT_EQ(shown(), "| 1:c ") << "the last one chosen, though the other came later";
}

// The code GB brings the English picture. With the code xx the provider makes the difference: one
// row keeps the theme's own picture, the other gets the Japanese one.
TEST_F(RoomThemeTest, TheRoomOfAllCountriesShowsThePlayersOwn) {
    const struct {
        const char *code, *provider, *expected;
    } cases[] = {{"GB", "facebook", "England.jpg"}, {"xx", "facebook", "own.jpg"}, {"xx", "Plovix", "Japan.jpg"}};
    for (const auto& c : cases) {
        StartParameters& parameters = BasicResourceManager::instance().flashvarsParams();
        parameters.set("CountryCode", c.code);
        parameters.set("TranslationProvider", c.provider);
        AssetsManager::instance().room.roomCatID = 11;
        // Each row applies the same layers, and an unchanged theme isn't loaded again, so the
        // former row is cleared away first.
        theme.reset();
        apply("<Layer name='background' asset_url='/own.jpg'/>");
        // Only the address is compared, since makeApp() writes no jpg that could be shown.
        EXPECT_TRUE(theme.getAssetByName("background")->url.ends_with(c.expected)) << c.expected;
    }
}

/// Beside the table of some rooms films play now and then, when the configuration says so.
struct HolidayTest : RoomThemeTest {
    HolidayTest() {
        const std::filesystem::path films = app / "GeneralResources/ui_assets/promotions/Darurev";
        std::filesystem::create_directories(films);
        // Each film is a strip of 12 by 4 pixels, and the test below expects it to end on its
        // third frame.
        for (const char* side : {"animationLeft.png", "animationRight.png"}) writePng(Bitmap(12, 4), films / side);
        AssetsManager::instance().promotion.listen(HolidayPromotion::CLIP, this, &HolidayTest::onClip);
    }
    void onClip(HolidayPromotion::Clip& clip) { (clip.isLeft ? left : right) = clip.node; }

    /// One theme in a room of that kind, with this word in the configuration.
    void play(const std::string& word, unsigned room) {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before init() runs.
        std::ofstream(app / "Config.xml")
            << "<data><version><holidayPromotions>" << word << "</holidayPromotions></version></data>";
        BasicResourceManager::instance().init();
        desktop.clock().advance(0.1);
        AssetsManager::instance().room.roomCatID = room;
        theme.reset();
        apply(layer("a", 10), 0.1);
    }
    // Frames count from one, and the first visible one wins; 0 means that none is visible. The
    // film must not be null.
    static int frameOf(const NodePtr& film) {
        for (const NodePtr& frame : film->children()) {
            if (frame->isVisible()) return frame->index() + 1;
        }
        return 0;
    }

    NodePtr left, right;
};

TEST_F(HolidayTest, FilmsPlayBesideTheTableEveryFiveMinutes) {
    // Both the word and the kind of room have to fit. The two refusals come first because left and
    // right keep their nodes from one play() to the next.
    play("false", 7);
    play("true", 1);
    EXPECT_FALSE(left || right);
    play("true", 7);
    ASSERT_TRUE(left && right);
    EXPECT_EQ(frameOf(left), 1);
    desktop.clock().advance(9);
    EXPECT_EQ(frameOf(left), 3);  // played to its end

    models().game.gameStatus = GameStatus::PROGRESS;  // nothing may move beside the game but the right one
    // The two looks come 299 and 301 seconds after the last one, on either side of the five
    // minutes.
    desktop.clock().advance(299);
    EXPECT_EQ(frameOf(right), 1);
    desktop.clock().advance(2);
    EXPECT_EQ(frameOf(right), 3);
}

}  // namespace
}  // namespace tilvora
