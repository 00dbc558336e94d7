/*
 * Writes small SVG drawings into a temporary application folder, has groups draw them and checks
 * the nodes, pixels and complaints that come out. The usual path is to take a symbol, change it,
 * add it to an ArtGroup under a name and call draw(); the answer comes through the loop, and after
 * it make() hands out copies by that name. With a ScriptedDesktop the test advances the clock to
 * get the answer, while the tests that compare stage pixels open a Desktop and let Viewer run the
 * loop. A Shelf is declared before the desktop that reads from it, so its folder is removed last.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Loop.h"
#include "device/ArtGroup.h"
#include "device/Desktop.h"
#include "device/FlatPicture.h"
#include "device/Image.h"
#include "device/art/Rasteriser.h"

namespace tilvora {
namespace {

/// Waits for a group, in a window or with the clock in the test's hand.
struct Viewer : Owner {
    // Tells an answer of failure from no answer at all, since isReady is false in both cases.
    int calls = 0;
    bool isReady = false;
    void onArt(bool itIs) {
        ++calls;
        isReady = itIs;
        loop().quit();
    }
    void onScale() { loop().quit(); }
    bool see(ArtGroup& group) {
        group.draw(this, &Viewer::onArt);
        // Runs until onArt() quits it, whether the art succeeded or not, so a failure returns
        // false instead of hanging.
        loop().run();
        return isReady;
    }
};

/// An application folder with the symbols that a test writes.
struct Shelf {
    // The process number keeps test runs that go on at the same time out of each other's folders.
    const std::string folder =
        (std::filesystem::temp_directory_path() / ("tilvora-art-test" + std::to_string(getpid()))).string();

    Shelf() {
        // Leftovers would include the storage folder, and a cache found there would spoil the
        // tests that expect a first drawing.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder + "/app/art");
    }
    ~Shelf() { std::filesystem::remove_all(folder); }
    void put(const std::string& name, const std::string& svg) const {
        // The temporary stream closes at the end of this statement, so the drawing is on the disk
        // when put() returns.
        std::ofstream(folder + "/app/art/" + name + ".svg") << svg;
    }
    PlatformOptions options() const {
        return {.appDirectory = folder + "/app", .storageDirectory = folder + "/storage"};
    }
};

// The view box starts at y -40, so the whole panel lies above its origin. The ground is 60 by 20,
// reaches 10 to the left of its own origin, and has a red border 4 wide that matches its slice.
// The label is fully transparent and is there for its place and size.
constexpr const char* PANEL = R"svg(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 -40 200 40"><g id="panel">
  <rect y="-40" width="200" height="40" fill="#808080"/>
  <g id="ground" transform="translate(30 -30)" data-slice="4 4 4 4">
    <rect x="-10" width="60" height="20" fill="#FF0000"/><rect x="-6" y="4" width="52" height="12" fill="#0000FF"/></g>
  <rect id="label" x="90" y="-35" width="50" height="10" fill-opacity="0"/>
  <g id="stop_raster_icon"><circle id="inner" cx="150" cy="-20" r="5" fill="#00FF00"/></g>
</g></svg>)svg";

TEST(Art, IsChangedBeforeItIsDrawn) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const ScriptedDesktop desktop({1280, 720}, shelf.options());
    Symbol panel = symbol("panel");
    EXPECT_EQ(panel.box(), (Rect{0, -40, 200, 40}));
    EXPECT_EQ(panel.child("label").place(), (Point{90, -35}));
    // Doubles the width from 60 to 120 about the ground's origin, a sixth from the left: it then
    // starts at 30 - 20 = 10 and, once scaled by two, at 20 with a width of 240.
    panel.child("ground").setWidth(120);
    EXPECT_EQ(panel.box(), (Rect{0, -40, 200, 40})) << "no matter which part was touched";
    panel.child("stop_raster_icon").hide();
    // A part that does not exist can still be asked for and changed; the result merely counts as
    // false.
    EXPECT_FALSE(panel.child("nobody").setWidth(3));
    // From 40 to 80 is a factor of two for all parts, so the label at 90,-35 is listed at 180,-70.
    panel.scaleToHeight(80);

    ArtGroup group;
    group.add(panel, "big");
    // A fresh symbol, untouched by the changes to panel, so it keeps 200 by 40. Under this name it
    // comes out as one node without parts, just as the icon above is listed without its inner
    // circle.
    group.add(symbol("panel"), "stop_raster_flat");
    Viewer viewer;
    group.draw(&viewer, &Viewer::onArt);
    // The answer must not come from within draw(), so a caller can finish its own work first.
    EXPECT_EQ(viewer.calls, 0);
    desktop.clock().advance(0.1);
    ASSERT_TRUE(viewer.isReady);

    const NodePtr big = group.make("big"), flat = group.make("stop_raster_flat");
    desktop.stage->root()->add(big);
    desktop.stage->root()->add(flat);
    EXPECT_EQ(desktop.stage->describe(),
              "root 0,-80 400x80\n"
              "  big 0,-80 400x80\n"
              "    - 0,-80 400x80\n"
              "    ground 20,-60 240x40\n"
              "    label 180,-70 100x20\n"
              "    stop_raster_icon 290,-50 20x20 hidden\n"
              "  stop_raster_flat 0,-40 200x40\n"
              "top 0,0 0x0\n");
    // The point lies within both copies; the flat one was added later and is on top.
    EXPECT_EQ(desktop.stage->hit({150, -20}), flat);
}

struct Complaints : Owner {
    std::vector<std::string> texts;
    // Has to listen before the calls under test, as it gathers only what is reported from then on.
    Complaints() { errors().listen(UNCAUGHT_ERROR, this, &Complaints::onError); }
    void onError(UncaughtError& error) { texts.push_back(error.text); }
};

/// A renamed group in a drawing must not end the game.
TEST(Art, WhatIsMissingIsToldAndAnswersAnEmptyNode) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const ScriptedDesktop desktop({1280, 720}, shelf.options());
    Complaints complaints;
    ArtGroup group("the seat");
    group.add(symbol("panel"), "panel");
    // Nothing is drawn yet, so this answers an empty node that takes the call and reports one
    // complaint.
    group.make("panel")->setAlpha(0);
    Viewer viewer;
    group.draw(&viewer, &Viewer::onArt);
    desktop.clock().advance(0.1);
    group.make("chair")->setAlpha(0);
    // With a list of parts the copy gets just those: two exist and become children, the lamp is
    // reported.
    const NodePtr part = group.make("panel", {"label", "ground", "lamp"});
    part->child("ground")->child("shine")->setVisible(false);
    // findChild() answers null and reports nothing, unlike child(), which is why the icon is not
    // among the complaints below.
    EXPECT_EQ(part->findChild("stop_raster_icon"), nullptr);
    EXPECT_EQ(part->children().size(), 2u);
    // The bounds stay those of the whole panel, although its background was not asked for.
    EXPECT_EQ(part->boundsInParent(), (Rect{0, -40, 200, 40}));
    EXPECT_THAT(complaints.texts, testing::ElementsAre("the seat has not drawn panel", "the seat has no chair",
                                                       "panel has no lamp", "ground has no shine"));
}

TEST(Art, AMissingSymbolIsAFailure) {
    const ScriptedDesktop desktop;
    ArtGroup group;
    // Adding an unknown name does not fail; the failure arrives as the single answer to draw().
    group.add(symbol("nobody"), "a");
    Viewer viewer;
    group.draw(&viewer, &Viewer::onArt);
    desktop.clock().advance(0.1);
    EXPECT_EQ(viewer.calls, 1);
    EXPECT_FALSE(viewer.isReady);
}

TEST(Art, TheGroupsEndTakesItsCopiesAlong) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const ScriptedDesktop desktop({1280, 720}, shelf.options());
    auto group = std::make_unique<ArtGroup>();
    Viewer viewer;
    group->add(symbol("panel"), "panel");
    group->draw(&viewer, &Viewer::onArt);
    desktop.clock().advance(0.1);
    const NodePtr copy = group->make("panel"), moved = copy->child("label");
    // Takes the label out of its copy, so the group has to reach it by some other way than through
    // its parent.
    desktop.stage->root()->add(moved);
    group.reset();
    EXPECT_TRUE(copy->isDestroyed());
    EXPECT_TRUE(moved->isDestroyed()) << "though it stood elsewhere";
}

TEST(Art, ComesFromTheDiskUnlessThatIsDamaged) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const Desktop desktop(shelf.options(), {.width = 640, .height = 360});
    // Makes a new group each time, so nothing is left in memory from the group before. That
    // group's end also destroys its panel, which leaves the stage empty for the next round.
    const auto isCached = [&] {
        ArtGroup group;
        group.add(symbol("panel"), "panel");
        EXPECT_TRUE(Viewer().see(group));
        const NodePtr panel = group.make("panel");
        panel->setPosition({0, 40});
        desktop.stage->root()->add(panel);
        // Pixels keep red in the lowest byte and blue above green, so this value is opaque blue.
        // With the panel moved down by 40, the blue field covers 24 to 76 across and 14 to 26
        // down, and the point lies inside.
        EXPECT_EQ(desktop.stage->picture().at(50, 20), 0xFFFF0000) << "blue";
        return group.isCached();
    };
    EXPECT_FALSE(isCached());
    EXPECT_TRUE(isCached());
    // Cuts 100 bytes off each cached file. The damage has to be noticed and the art drawn and
    // stored again, which is why the last check finds it cached once more.
    for (const auto& file : std::filesystem::directory_iterator(files().cacheDirectory() + "/art"))
        std::filesystem::resize_file(file, std::filesystem::file_size(file) - 100);
    EXPECT_FALSE(isCached());
    EXPECT_TRUE(isCached());
}

TEST(Art, AsAPlainPicture) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    shelf.put("long", R"svg(<svg viewBox="0 0 3000 9"><rect width="3000" height="9" fill="#00FF00"/></svg>)svg");
    const ScriptedDesktop desktop({1280, 720}, shelf.options());
    const std::shared_ptr<Image> ground = imageOf(symbol("panel").child("ground").setWidth(120));
    // Measured from the part's own origin, without its place in the panel: a sixth of 120 lies to
    // the left.
    EXPECT_EQ(ground->boundsInParent(), (Rect{-20, 0, 120, 20}));
    EXPECT_EQ(imageOf(symbol("panel"))->y(), -40);
    // A drawing that is too wide is cut at 2048 and not shrunk, so its height stays 9. An empty
    // symbol gives a red square of 50 by 50.
    const Bitmap cut = bitmapOf(symbol("long")), none = bitmapOf({});
    EXPECT_EQ((Point{double(cut.width), double(cut.height)}), (Point{2048, 9}));
    EXPECT_EQ(cut.at(2047, 8), 0xFF00FF00);
    EXPECT_EQ(none.width, 50);
    EXPECT_EQ(none.at(49, 49), 0xFF0000FF);
}

/// Before it is drawn or afterwards: the border of four pixels stays as wide, only the middle grows, and the origin
/// stays in its place, here a sixth from the left.
TEST(Art, AStretchedPartKeepsItsEdges) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const Desktop desktop(shelf.options(), {.width = 640, .height = 360});
    Symbol early = symbol("panel");
    early.child("ground").setWidth(180);
    early.child("ground").setHeight(60);
    ArtGroup group;
    group.add(early, "early");
    group.add(symbol("panel"), "late");
    ASSERT_TRUE(Viewer().see(group));
    const NodePtr late = group.make("late")->child("ground");
    late->setWidth(180);
    late->setHeight(60);
    for (const NodePtr& ground : {group.make("early")->child("ground"), late}) {
        // A sixth of 180 is 30, so the origin at 40 puts the left edge at 10.
        ground->setPosition({40, 10});
        desktop.stage->root()->clear();
        desktop.stage->root()->add(ground);
        EXPECT_EQ(ground->boundsInParent(), (Rect{10, 10, 180, 60}));
        const Bitmap seen = desktop.stage->picture();
        const auto row = [&](int y) {
            std::string colours;
            // The box covers 10 to 189: 9 and 190 lie outside, 10, 13, 186 and 189 in the border,
            // 14 to 185 in the middle. The rows below probe the same limits, and a blended colour
            // shows as a question mark.
            for (const int x : {9, 10, 13, 14, 100, 185, 186, 189, 190}) {
                const uint32_t pixel = seen.at(x, y);
                colours += pixel == 0xFF0000FF ? 'r' : pixel == 0xFFFF0000 ? 'b' : pixel == 0xFF000000 ? '.' : '?';
            }
            return colours;
        };
        EXPECT_EQ(row(13), ".rrrrrrr.");
        EXPECT_EQ(row(14), ".rrbbbrr.");
        EXPECT_EQ(row(65), ".rrbbbrr.");
        EXPECT_EQ(row(66), ".rrrrrrr.");
        EXPECT_EQ(row(70), ".........");
    }
    const Bitmap before = desktop.stage->picture();
    desktop.stage->rebuildGraphics();
    EXPECT_TRUE(desktop.stage->picture().pixels == before.pixels) << "art comes again after a lost context";
}

TEST(Art, IsDrawnAnewForAWindowThatHasGrown) {
    const Shelf shelf;
    shelf.put("panel", PANEL);
    const Desktop desktop(shelf.options(), {.width = 1600, .height = 900});
    Viewer viewer;
    ArtGroup group;
    group.add(symbol("panel"), "panel");
    ASSERT_TRUE(viewer.see(group));
    const NodePtr panel = group.make("panel");
    panel->setPosition({10, 60});
    desktop.stage->root()->add(panel);

    desktop.stage->setSize({640, 360});  // which the window shows two and a half times as large
    // Counts mixed colours along one row of window pixels. At 2.5 the edges on that row fall at
    // 25, 75, 85, 215 and 225, all whole pixels, so sharp art gives none.
    const auto blurred = [&] {
        const Bitmap picture = desktop.stage->picture();
        int count = 0;
        for (int x = 0; x < 300; ++x) {
            const uint32_t pixel = picture.at(x, 100);  // only the ground and its edges
            count += pixel != 0xFF000000 && pixel != 0xFF808080 && pixel != 0xFF0000FF && pixel != 0xFFFF0000;
        }
        return count;
    };
    EXPECT_GT(blurred(), 0);
    desktop.stage->listen(SCALE_CHANGED, &viewer, &Viewer::onScale);
    // The change of scale is told from the loop and not from within setSize(), so listening after
    // that call is early enough.
    loop().run();
    // Draws the same group again; the panel made before takes on the sharp art and keeps its place
    // and size.
    ASSERT_TRUE(viewer.see(group));
    EXPECT_EQ(blurred(), 0);
    EXPECT_EQ(panel->stageBounds(), (Rect{10, 20, 200, 40}));
}

/// The picture on the stage's black ground, to compare with.
void expectSame(const Bitmap& seen, const Raster& wanted, Point at, int tolerance, const std::string& what) {
    int worst = 0;
    for (int y = 0; y < wanted.bitmap.height; ++y) {
        for (int x = 0; x < wanted.bitmap.width; ++x) {
            const int left = x + wanted.x + static_cast<int>(at.x), top = y + wanted.y + static_cast<int>(at.y);
            // Parts of the drawing that lie beyond the picture cannot be compared.
            if (left < 0 || top < 0 || left >= seen.width || top >= seen.height) continue;
            const uint32_t a = seen.at(left, top), b = wanted.bitmap.at(x, y);
            // Three steps for red, green and blue; alpha is left out.
            for (int shift = 0; shift < 24; shift += 8)
                worst = std::max(worst, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
        }
    }
    EXPECT_LE(worst, tolerance) << what;
}

/// Every symbol of the game, put together from its parts, is the picture that its maker drew.
TEST(Art, PartsFitTogether) {
    const Shelf shelf;
    // No application folder is given, so the art is the game's own and just the storage goes to
    // the shelf.
    const Desktop desktop({.storageDirectory = shelf.folder}, {.width = 800, .height = 500});
    constexpr double SCALE = 0.371;
    std::vector<std::string> names;
    const std::filesystem::path folder = files().appDirectory() + "/art";
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        // The path below the art folder without its extension is the symbol's name, subfolders
        // included.
        if (file.is_regular_file())
            names.push_back(std::filesystem::relative(file, folder).replace_extension().string());
    }
    ArtGroup group;
    for (const std::string& name : names) group.add(symbol(name).scale(SCALE), name);
    Viewer viewer;
    ASSERT_TRUE(viewer.see(group));

    for (const std::string& name : names) {
        const NodePtr node = group.make(name);
        const Rect box = symbol(name).scale(SCALE).box();
        // Moves the box to the top left corner by whole pixels. A fraction would sample the edges
        // elsewhere than in the wanted picture: for a box at -7.4 the node goes to 7.
        node->setPosition({std::round(-box.x), std::round(-box.y)});
        desktop.stage->root()->add(node);
        const std::string file = *files().readApp("art/" + name + ".svg");
        // Keeps what stands between the svg tags and puts the scale around it. The first '>' has
        // to end the opening svg tag, so nothing may precede that tag in the file.
        const size_t first = file.find('>') + 1;
        const std::string svg = "<g transform=\"scale(" + std::to_string(SCALE) + ")\">" +
                                file.substr(first, file.rfind("</svg>") - first) + "</g>";
        expectSame(desktop.stage->picture(), rasterise(svg, box), {node->x(), node->y()}, 3, name);
        // Clears the stage, or this symbol would show under the next one.
        node->destroy();
    }
}

}  // namespace
}  // namespace tilvora
