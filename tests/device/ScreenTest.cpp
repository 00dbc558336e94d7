/*
 * Draws small scenes off screen and compares single pixels, to check filters, clips, redrawing,
 * textures and the return after a lost context. A ScreenTest builds its scene first and then asks
 * pixel, which draws once and answers from that picture from then on. Two tests need no scene: one
 * sends a Bitmap through a PNG file and scales it, the other counts the answers that Dialogs
 * passes on.
 */
#include <gtest/gtest.h>

#include <functional>

#include "device/Desktop.h"
#include "device/Dialogs.h"
#include "device/Image.h"
#include "device/Picture.h"
#include "device/Shapes.h"

// What reaches the eye, drawn off screen; only a few pixels are looked at.

namespace tilvora {
namespace {

struct ScreenTest : testing::Test {
    ScreenTest()
        : desktop({.storageDirectory = testing::TempDir() + "tilvora-screen"}, {.width = 640, .height = 360}) {}

    uint32_t pixel(int x, int y) {
        // Taken once and kept: changes after the first call stay unseen until picture is emptied.
        if (picture.isEmpty()) picture = desktop.stage->picture();
        const uint32_t p = picture.at(x, y);
        // Turns the stored order, red in the lowest byte, into that of Colour: 0xFF00FFFF becomes
        // 0xFFFF00.
        return (p & 0xFF) << 16 | (p & 0xFF00) | (p >> 16 & 0xFF);
    }
    NodePtr pad(Rect box, Colour colour) {
        const auto node = std::make_shared<ColourBox>(Size{box.width, box.height}, colour);
        node->setPosition({box.x, box.y});
        return node;
    }

    Desktop desktop;
    const NodePtr& root = desktop.stage->root();
    Bitmap picture;
};

TEST_F(ScreenTest, ColoursClipsFiltersAndAlpha) {
    root->add(pad({0, 0, 640, 360}, {0x000000}));
    const auto group = std::make_shared<Node>();
    group->setAlpha(0.5);
    group->setClip(Rect{0, 0, 50, 50});
    group->add(pad({0, 0, 100, 100}, {0xFFFFFF}));
    root->add(group);
    const NodePtr red = pad({200, 0, 50, 50}, {0x808080});
    // Grey is first raised to white, so the tint comes out as full red and not as a half-dark one.
    red->setFilter(Filter().brightness(1).tint(0xFF0000));
    root->add(red);
    const NodePtr glowing = pad({300, 100, 20, 20}, {0x00FF00});
    glowing->setFilter(Filter().glow(0xFFFFFF, 1, 4));
    root->add(glowing);

    EXPECT_NEAR(pixel(25, 25) & 0xFF, 128, 2);
    EXPECT_EQ(pixel(60, 25), 0u);
    EXPECT_EQ(pixel(225, 25), 0xFF0000u);
    EXPECT_EQ(pixel(310, 110), 0x00FF00u);
    // Column 297 is 3 pixels left of the box and must glow; 330 is 10 beyond its right edge at 320
    // and must not. The mask overlooks up to 15 in each colour.
    EXPECT_GT(pixel(297, 110) & 0xFF, 40u);
    EXPECT_EQ(pixel(330, 110) & 0xF0F0F0, 0u);
}

TEST_F(ScreenTest, OnlyWhatChangedIsDrawnAndNothingWithoutAChange) {
    root->add(pad({0, 0, 640, 360}, {0x0000FF}));
    const NodePtr tile = pad({10, 10, 20, 20}, {0xFFFFFF});
    root->add(tile);
    desktop.stage->drawNow();
    const int frames = desktop.stage->framesDrawn();
    desktop.stage->drawNow();
    EXPECT_EQ(desktop.stage->framesDrawn(), frames);
    tile->setX(100);
    desktop.stage->drawNow();
    tile->destroy();
    desktop.stage->drawNow();
    EXPECT_EQ(desktop.stage->framesDrawn(), frames + 2);
    // Inside the place that the tile had last, so the background must have been drawn again there.
    EXPECT_EQ(pixel(110, 20), 0x0000FFu);
}

TEST_F(ScreenTest, NothingShinesInFromBesideAPicture) {
    Bitmap white(40, 40);
    std::ranges::fill(white.pixels, 0xFFFFFFFF);
    const auto before = std::make_shared<Image>(Texture::of(white));
    root->add(before);
    desktop.stage->drawNow();
    before->destroy();
    // Nothing is on these, whoever stood in their places and stands beside them.
    for (const int size : {32, 38}) {
        const auto clear = std::make_shared<Image>(Texture::of(Bitmap(size, size)), Point{}, Size{150, 150});
        // Half a pixel off and enlarged from 32 or 38 to 150, the edges are smoothed, and white
        // beside the picture would be mixed in.
        clear->setPosition({size * 5 + 0.5, 20.5});
        root->add(clear);
    }
    int lit = 0;
    for (int y = 0; y < 200; ++y) {
        for (int x = 0; x < 400; ++x) lit += pixel(x, y) != 0;
    }
    EXPECT_EQ(lit, 0);
}

TEST_F(ScreenTest, OnePictureInManyColoursAtOnce) {
    Bitmap white(10, 10);
    std::ranges::fill(white.pixels, 0xFFFFFFFF);
    const Texture texture = Texture::of(white);
    constexpr uint32_t COUNT = 50;  // more than are kept
    for (uint32_t i = 0; i < COUNT; ++i) {
        const auto image = std::make_shared<Image>(texture);
        image->setPosition({i * 12.0, 0});
        // Goes up to 49 × 5 = 245, which still fits into the byte of red.
        image->setFilter(Filter().tint(i * 0x050000));
        root->add(image);
    }
    // Without pixels it must draw nothing. It lies over the first image, whose tint is black, so
    // its red would show at (5, 5).
    const auto nothing = std::make_shared<Image>(Texture::of(Bitmap()), Point{}, Size{10, 10});
    nothing->setFilter(Filter().tint(0xFF0000));
    root->add(nothing);
    for (uint32_t i = 0; i < COUNT; ++i) EXPECT_EQ(pixel(int(i) * 12 + 5, 5), i * 0x050000);
}

TEST_F(ScreenTest, PicturesComeBackAfterALostContext) {
    Bitmap yellow(8, 8);
    std::ranges::fill(yellow.pixels, 0xFF00FFFF);
    root->add(std::make_shared<Image>(Texture::of(yellow), Point{}, Size{100, 100}));
    int painted = 0;
    // This texture comes with a function that paints it anew, to be called once after the loss and
    // not before. The one without a function has to come back too.
    const auto again = std::make_shared<Image>(Texture::of(yellow, [&] {
        ++painted;
        return yellow;
    }));
    again->setPosition({200, 0});
    root->add(again);
    EXPECT_EQ(pixel(50, 50), 0xFFFF00u);
    EXPECT_EQ(painted, 0);
    desktop.stage->rebuildGraphics();
    // Otherwise pixel would answer from the picture taken before the loss.
    picture = {};
    EXPECT_EQ(pixel(50, 50), 0xFFFF00u);
    EXPECT_EQ(pixel(204, 4), 0xFFFF00u);
    EXPECT_EQ(painted, 1);
}

TEST_F(ScreenTest, PngAndScaling) {
    Bitmap bitmap(64, 32);
    for (int x = 0; x < 64; ++x) {
        // Colours are stored multiplied by alpha: 0x80000080 is full red at half strength. On
        // white, 0x7F is added to each colour, which gives the 0xFF7F7FFF below.
        for (int y = 0; y < 32; ++y) bitmap.at(x, y) = x < 32 ? 0xFF0000FF : 0x80000080;
    }
    const std::string path = testing::TempDir() + "a.png";
    ASSERT_TRUE(writePng(bitmap, path));
    std::string bytes;
    if (FILE* file = std::fopen(path.c_str(), "rb")) {
        bytes.resize(100'000);
        // Cuts the roomy buffer to what was read. If the file cannot be opened, bytes stays empty
        // and the comparison fails.
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file));
        std::fclose(file);
    }
    EXPECT_EQ(decode(bytes).pixels, bitmap.pixels);
    EXPECT_TRUE(decode(bytes.substr(0, 40)).isEmpty());
    EXPECT_TRUE(decode("rubbish").isEmpty());
    const Bitmap small = fitted(bitmap, 16, 16);
    EXPECT_EQ(small.height, 8);
    EXPECT_EQ(small.at(2, 4), 0xFF0000FFu);
    EXPECT_EQ(onWhite(bitmap).at(40, 5), 0xFF7F7FFFu);
    EXPECT_EQ(cropped(bitmap, {60, -5, 50, 10}).width, 4);
}

TEST(DialogsTest, AnswerOnce) {
    ScriptedDesktop desktop;
    struct Asker : Owner {
        std::string log;
        void onChosen(int option) { log += std::to_string(option); }
    } asker;
    dialogs().showWith([](const Dialogs::Question&) { return std::make_shared<Node>(); });
    dialogs().choose("First?", {"a"}, "Cancel", &asker, &Asker::onChosen);
    dialogs().choose("Which?", {"a", "b", "c"}, "Cancel", &asker, &Asker::onChosen);
    dialogs().onChosen(1);
    // The question is already answered, so this tells nobody, and neither does CANCEL below: three
    // questions leave a single 1 in the log.
    dialogs().onChosen(2);
    EXPECT_FALSE(dialogs().isOpen());
    dialogs().choose("Which?", {"a"}, "Cancel", &asker, &Asker::onChosen);
    dialogs().onChosen(Dialogs::CANCEL);
    EXPECT_EQ(asker.log, "1");
    outside().open("file:///etc/passwd");
    outside().open("https://tilvora.example/privacy");
}

}  // namespace
}  // namespace tilvora
