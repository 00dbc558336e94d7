/*
 * Tests small pieces of the interface: art that is built later, chains of it, labels, pictures
 * from the network, rounded shapes, a countdown and placing by boxes. Time passes only when a test
 * advances the scripted clock, so each delay and limit is exact. For art and pictures, callbacks
 * write to a log that the helpers clear before the clock moves; what they return is what that step
 * brought.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/Http.h"
#include "device/Desktop.h"
#include "device/Fonts.h"
#include "device/Markup.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/text/Layout.h"
#include "framework/Lang.h"
#include "ui/pieces/ArtChain.h"
#include "ui/pieces/Countdown.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/RemotePicture.h"

namespace tilvora {
namespace {

/// A seat that notes when it builds itself.
struct Seat : Owner {
    Seat(std::string itsName, const char* itsSymbol, std::string* itsLog)
        : name(std::move(itsName)), symbol(itsSymbol), log(itsLog) {}
    void drawArt() { art.add({{symbol, "coin"}}, 0.5); }
    // Also makes the part, so a plain name in the log means both that the art was called ready and
    // that it can be used.
    void onArt(bool isReady) { *log += name + (isReady && art.make("coin") ? " " : ":failed "); }
    void onUnseen() { *log += name + ":unseen "; }

    std::string name;
    const char* symbol;
    std::string* log;
    // Declared last and so destroyed first, while the name and the log its callbacks use still
    // exist.
    ArtPiece art{"a test's seat", this, &Seat::drawArt, &Seat::onArt};
};

struct ArtPieceTest : testing::Test, Owner {
    void onChain(bool isReady) { log += isReady ? "ready" : "given up"; }
    std::string wait(double seconds) {
        // Cleared before the clock moves, so anything noted earlier is dropped and the result
        // stays readable in the log afterwards.
        log.clear();
        desktop.clock().advance(seconds);
        return log;
    }

    ScriptedDesktop desktop;
    std::string log;
    // All three write to the same log, which thereby shows their order.
    Seat one{"one", "obj_Credit", &log}, two{"two", "obj_Credit", &log}, broken{"broken", "no_such_symbol", &log};
};

TEST_F(ArtPieceTest, TellsOnceAndOnlyWhoLooks) {
    one.art.whenUnseen({&one, &Seat::onUnseen});
    one.art.prepare();
    // Asking twice before the art is ready must still bring one notice, and none before the clock
    // moves.
    one.art.prepare();
    EXPECT_EQ(log, "");
    EXPECT_EQ(wait(1), "one ");
    // The art is ready by now, so only the callback given here is told and the seat hears nothing
    // again.
    one.art.prepare({this, &ArtPieceTest::onChain});
    EXPECT_EQ(wait(1), "ready");

    one.art.release();
    EXPECT_FALSE(one.art.make("coin"));
    one.art.prepare();
    // Releasing right after asking takes the request back, so the seat is never told.
    one.art.release();
    EXPECT_EQ(wait(1), "");

    one.art.prepare();
    desktop.stage->stop();
    // While the stage is stopped the seat hears that its art is unseen. Once it runs again the
    // notice of readiness follows without a new prepare().
    EXPECT_EQ(wait(5), "one:unseen ");
    desktop.stage->start();
    EXPECT_EQ(wait(1), "one ");
}

TEST_F(ArtPieceTest, AChainBuildsOneAfterTheOtherAndAlwaysEnds) {
    ArtChain chain;
    chain.start({&one.art, &two.art}, 20, {this, &ArtPieceTest::onChain});
    EXPECT_EQ(wait(1), "one two ready");
    chain.start({&one.art, &broken.art, &two.art}, 20, {this, &ArtPieceTest::onChain});
    // The first art is still ready from the chain before, so its seat stays silent; the broken one
    // then ends the chain with false.
    EXPECT_EQ(wait(1), "broken:failed given up");
    // Released so that it has to be built again; art that is ready would leave the chain nothing
    // to wait for.
    one.art.release();
    chain.start({&one.art, &two.art}, 0, {this, &ArtPieceTest::onChain});
    chain.start({&one.art, &two.art}, 0, {this, &ArtPieceTest::onChain});
    // The second start replaces the first, so the chain reports once. It gives up at its limit of
    // 0, but the build it began goes on and tells its own seat.
    EXPECT_EQ(wait(1), "given upone ");
    EXPECT_FALSE(chain.isRunning());
}

TEST(LabelTest, FollowsTheLanguageAndShowsValuesAsTheyAreWritten) {
    const ScriptedDesktop desktop;
    const auto speak = [&](const char* language) {
        Lang::instance().setParams("myresources", "", language, "1");
        Lang::instance().loadDictionary();
        desktop.clock().advance(1);
    };
    speak("en");
    const auto label = Label::make({.readsMarkup = true}, {"UI_LeaveRoom"});
    const std::string english = label->text();
    speak("de");
    // The label was not touched since it was made in English, so it has followed the change of
    // language by itself.
    EXPECT_NE(label->text(), english);
    EXPECT_EQ(label->text(), text("UI_LeaveRoom"));
    label->setWords({"Hello [name], [name]!", {{"[name]", "<b>Ann</b>", "COLOR='#FF0000'"}}});
    // Markup inside a value is escaped and shown as written; only the attributes given beside the
    // value become a tag. Both places of the name are filled.
    const std::string name = "<FONT COLOR='#FF0000'>&lt;b&gt;Ann&lt;/b&gt;</FONT>";
    EXPECT_EQ(label->text(), "Hello " + name + ", " + name + "!");
    label->setWords({"[name] has [number] {tile|tiles}", {{"[name]", "{a|b}"}, {"[number]", "2"}}});
    // The choice between forms is made for the template only: 2 picks "tiles", while the braces
    // that came with the name stay as they are.
    EXPECT_EQ(label->text(), "{a|b} has 2 tiles");
    label->setWords({"[number] {tile|tiles}", {{"[number]", "+1"}}});
    EXPECT_EQ(label->text(), "+1 tile");
}

TEST(LabelTest, ANameThatIsWrittenFromRightToLeftTurnsOnlyItself) {
    const ScriptedDesktop desktop;
    useOwnFonts();
    // The last two names begin with a control character that sets the direction and is not closed,
    // so it could turn the words that follow as well.
    for (const char* name : {"משה", "محمد", "ﷲ", "\u202EAnn", "\u2067משה"}) {
        const auto label = Label::make({.readsMarkup = true}, {"[name] 5!", {{"[name]", name, "COLOR='#FF0000'"}}});
        const Bitmap picture = draw({.runs = parseMarkup(label->text(), {.size = 40, .colour = 0x0000FF})}, 1).bitmap;
        // Shifts into a bitmap pixel, which has red in its lowest byte and blue in the third.
        constexpr int RED = 0, BLUE = 16;
        const auto amount = [&](int from, int to, int shift) {
            long sum = 0;
            for (int y = 0; y < picture.height; ++y) {
                for (int x = from; x < to; ++x) sum += picture.at(x, y) >> shift & 255;
            }
            return sum;
        };
        const int half = picture.width / 2;
        // The name is red and the rest blue. Red must prevail on the left and some blue stand on
        // the right, so " 5!" still follows the name.
        EXPECT_GT(amount(0, half, RED), amount(0, half, BLUE)) << name;
        EXPECT_GT(amount(half, picture.width, BLUE), 0) << name;
    }
}

/// 40 wide, 20 high, its middle red.
Bitmap makePhoto() {
    Bitmap photo(40, 20);
    for (int y = 0; y < 20; ++y) {
        // Red covers columns 10 to 29, a square of 20 by 20, with green on both sides. A cut to a
        // square around the middle therefore shows red only.
        for (int x = 0; x < 40; ++x) photo.at(x, y) = x >= 10 && x < 30 ? 0xFF0000FF : 0xFF00FF00;
    }
    return photo;
}

/// The network has nothing but that photo.
struct Photographer : Http {
    Photographer() {
        const std::string path = testing::TempDir() + "tilvora-photo.png";
        writePng(makePhoto(), path);
        std::ifstream file(path, std::ios::binary);
        png.assign(std::istreambuf_iterator<char>(file), {});
    }
    void start(HttpRequest request, Callback<HttpReply> done) override {
        // A request not marked as foreign gets a longer note, so the comparison of the addresses
        // checks the mark too.
        asked += request.address + (request.isForeign ? " " : ", whatever it leads to ");
        if (isSilent) {
            // Keeps the callback, so that a test can answer later, even after the limit.
            late = done;
        } else {
            done({.status = 200, .body = png});
        }
    }
    std::string png, asked;
    Callback<HttpReply> late;
    bool isSilent = false;
};

struct RemotePictureTest : testing::Test, Owner {
    void onPhoto(bool hasCome) { log += hasCome ? "photo " : "none "; }
    std::string load(const std::string& address, double seconds = 1) {
        log.clear();
        picture->load(address);
        // Loading brings the guest back at once, even when an older picture stood there; the clock
        // must move before a picture replaces it.
        EXPECT_TRUE(guest->isVisible());
        desktop.clock().advance(seconds);
        // Guest and picture take turns: one is seen exactly when the other is not.
        EXPECT_NE(guest->isVisible(), picture->hasCome());
        return log;
    }

    const ScriptedDesktop desktop;
    Photographer network;
    const NodePtr guest = std::make_shared<ColourBox>(Size{30, 30});
    const std::shared_ptr<RemotePicture> picture =
        std::make_shared<RemotePicture>(RemotePicture::Look{.size = {30, 30}, .corner = 8, .secondsLimit = 5}, guest);
    std::string log;
};

TEST_F(RemotePictureTest, FillsItsBoxOrLeavesWhatStandsThere) {
    picture->whenSettled({this, &RemotePictureTest::onPhoto});
    EXPECT_EQ(load("https://host/ann.png"), "photo ");
    // No address is no failure: the guest stays and nobody is told.
    EXPECT_EQ(load(""), "");
    for (const char* address : {"file:///etc/passwd", "myresources/logo.png", "ftp://host/ann.png"})
        EXPECT_EQ(load(address), "none ") << address;
    // The three addresses above were refused without a request, as only the first one reached the
    // network.
    EXPECT_EQ(network.asked, "https://host/ann.png ");
    network.isSilent = true;
    EXPECT_EQ(load("https://host/late.png", 4), "");
    desktop.clock().advance(2);
    // Four and two seconds make six, past the limit of five, so this answer is neither shown nor
    // reported.
    network.late({.status = 200, .body = network.png});
    desktop.clock().advance(1);
    EXPECT_EQ(log, "");  // a slow network is no missing picture
    EXPECT_FALSE(picture->hasCome());
}

TEST_F(RemotePictureTest, YesterdaysStandsThereUntilTodaysHasCome) {
    picture->whenSettled({this, &RemotePictureTest::onPhoto});
    EXPECT_EQ(load("https://host/ann.png"), "photo ");
    // Moves the wall clock 25 hours on, so the stored picture is more than a day old and is asked
    // for again.
    desktop.clock().setWall(wallClock() + 25 * 60 * 60 * 1000);
    network.isSilent = true;
    EXPECT_EQ(load("https://host/ann.png"), "");
    EXPECT_TRUE(picture->hasCome());
    // Far beyond the limit of five seconds. Where an older picture stands, the limit does not end
    // the request, and the late answer is still taken.
    desktop.clock().advance(20);
    EXPECT_TRUE(picture->hasCome());
    network.late({.status = 200, .body = network.png});
    desktop.clock().advance(1);
    EXPECT_EQ(log, "photo ") << "however late";
}

TEST(PictureShapes, FillABoxAndHaveRoundCorners) {
    // To fill 60 by 60 the photo grows three times to 120 by 60, and the middle 60 columns remain,
    // which are the red ones.
    const Bitmap cut = rounded(filling(makePhoto(), 60, 60), 16);
    const struct {
        int x, y;
        Colour colour;
    } cases[] = {{30, 30, {0xFF0000, 1}}, {0, 30, {0xFF0000, 1}}, {0, 0, {0, 0}},
                 {59, 0, {0, 0}},         {0, 59, {0, 0}},        {59, 59, {0, 0}}};
    for (const auto& c : cases) EXPECT_EQ(pixel(cut, c.x, c.y), c.colour) << c.x << "," << c.y;
    // With a radius of 16 the middle of this pixel is about 15.6 from the centre of the corner, so
    // the edge runs through it.
    const double edge = pixel(cut, 4, 5).alpha;
    EXPECT_TRUE(edge > 0.1 && edge < 1) << edge << ": the round edge is soft";
    EXPECT_EQ(pixel(rounded(Bitmap(1, 1), 9), 0, 0).alpha, 0);
}

struct CountdownTest : testing::Test, Owner {
    void onOver() { ++overs; }
    ScriptedDesktop desktop;
    int overs = 0;
};

TEST_F(CountdownTest, IsRightAfterAnAbsenceAndEndsOnce) {
    const auto left =
        std::make_shared<Countdown>(TextStyle{}, 3723.5, Countdown::Hours, Callback<>(this, &CountdownTest::onOver));
    // 3723.5 seconds are 1 hour, 2 minutes and 3.5 seconds, and fractions are cut off. After 0.6
    // more, 3722.9 are left, which shows as 02.
    EXPECT_EQ(left->text(), "1:02:03");
    desktop.clock().advance(0.6);
    EXPECT_EQ(left->text(), "1:02:02");
    // One jump of an hour is taken off in full, leaving 122.9 seconds, so the time is not counted
    // by ticks.
    desktop.clock().advance(3600);
    EXPECT_EQ(left->text(), "0:02:02");
    desktop.clock().advance(122);
    EXPECT_EQ(left->text(), "0:00:00");
    // 0.9 seconds are left: the text already reads zero, but the end has not come.
    EXPECT_EQ(overs, 0);
    desktop.clock().advance(5);
    EXPECT_EQ(overs, 1);
    // Without hours the minutes run past 59: 3723 is 62 times 60 and 3.
    EXPECT_EQ(Countdown::written(3723, Countdown::Minutes), "62:03");
    // The text stops at one second below 8760 hours, which are 365 days.
    EXPECT_EQ(Countdown(TextStyle{}, 1e10, Countdown::Hours).text(), "8759:59:59");  // an offer until 2340
}

TEST(Placing, ByTheBoxWhereverTheOriginLies) {
    const ScriptedDesktop desktop;
    const auto parent = std::make_shared<Node>();
    const auto box = [&](double x, double y, double width, double height) {
        const auto node = std::make_shared<Node>();
        node->add(std::make_shared<ColourBox>(Size{width, height}));
        node->children()[0]->setPosition({x, y});
        parent->add(node);
        return node;
    };
    // The box of the star begins at -5, -10 from its own origin, so placing by position instead of
    // by box would give other numbers.
    const NodePtr star = box(-5, -10, 10, 20), anchor = box(100, 100, 40, 40), coin = box(0, 0, 7, 8);
    place(star, {.right = 200, .middle = 50});
    // The right edge at 200 less a width of 10 gives 190, the middle at 50 less half of 20 gives
    // 40.
    EXPECT_EQ(star->boundsInParent(), (Rect{190, 40, 10, 20}));
    lineUp({star, coin}, 3);
    // The coin starts 3 after the star's right edge, at 203, and shares its middle: 50 less half
    // of 8 is 46.
    EXPECT_EQ(coin->boundsInParent(), (Rect{203, 46, 7, 8}));
    standOver(star, anchor);
    // The middle of the anchor is at 120, 120, and half the star's size less is 115, 110.
    EXPECT_EQ(star->boundsInParent(), (Rect{115, 110, 10, 20}));
    // The star was the first child and now comes directly after the anchor, which is hidden but
    // keeps its place in the tree.
    EXPECT_EQ(star->index(), 1);
    EXPECT_FALSE(anchor->isVisible());
}

}  // namespace
}  // namespace tilvora
