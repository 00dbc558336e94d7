/*
 * Changes a stage in small steps, draws it and compares the pixels with a picture drawn whole or
 * worked out by hand; other tests count frames, draw calls and texture pages. shown() reads the
 * window as the last frame left it, whereas reading the stage's picture() makes the next frame a
 * whole one, so a test of partial drawing has to call shown() first. Shaker supplies the random
 * changes and names them for the failure message. Apart from the Shelves test, each one opens a
 * desktop before it makes textures or reads pixels.
 */
#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include <random>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "device/Image.h"
#include "device/Shapes.h"
#include "device/render/Pages.h"
#include "device/render/Shelves.h"

// Frames draw no more than what has changed, and nobody may see that.

namespace tilvora {
namespace {

/// The window's pixels as they stand there.
Bitmap shown(int width, int height) {
    Bitmap bitmap(width, height);
    // Framebuffer 0 is the window itself; another one may still be bound from drawing.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
    // OpenGL delivers the bottom row first, so the rows are swapped about the middle to match the
    // other bitmaps.
    for (int y = 0; y < height / 2; ++y)
        std::swap_ranges(&bitmap.at(0, y), &bitmap.at(0, y) + width, &bitmap.at(0, height - 1 - y));
    return bitmap;
}

/// Those that differ by more than rounding.
int differentPixels(const Bitmap& a, const Bitmap& b) {
    int count = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i) {
        // One colour channel that is off by more than 3 of 255 is enough; alpha is not compared.
        // Both bitmaps must have the same size, as one index serves for both.
        bool isDifferent = false;
        for (int shift = 0; shift < 24; shift += 8)
            isDifferent |= std::abs(int(a.pixels[i] >> shift & 255) - int(b.pixels[i] >> shift & 255)) > 3;
        count += isDifferent;
    }
    return count;
}

/// A handful of nodes in groups, changed at random.
class Shaker {
public:
    // The same seed gives the same nodes and changes, so the seed in a failure message is enough
    // to repeat it.
    explicit Shaker(const NodePtr& root, unsigned seed) : _random(seed) {
        Bitmap picture(30, 30);
        // The left half of the picture is opaque and the right half see-through, so both ways of
        // drawing occur in one node.
        for (int i = 0; i < 900; ++i) picture.pixels[size_t(i)] = i % 30 < 15 ? 0xFF00FFFF : 0x80408000;
        const Texture texture = Texture::of(picture);
        _groups.push_back(root);
        for (int i = 0; i < 14; ++i) {
            NodePtr node;
            // Four groups come first, then five images, then five boxes, of which the three small
            // ones are see-through and the two large ones solid.
            if (i < 4) {
                _groups.push_back(node = std::make_shared<Node>());
            } else if (i < 9) {
                node = std::make_shared<Image>(texture);
            } else {
                node = std::make_shared<ColourBox>(i % 2 ? Size{40, 25} : Size{90, 70},
                                                   Colour{any(0xFFFFFFu), i % 2 ? 0.7 : 1});
            }
            node->setPosition({double(any(250)), double(any(150))});
            // A new group is already the last entry of _groups, so its choice stops one short of
            // that: for i = 1 there are three entries and any(2) picks the root or the first
            // group. Other nodes may go into any of the five.
            _groups[any(i < 4 ? size_t(i) + 1 : _groups.size())]->add(node);
            _nodes.push_back(node);
        }
    }

    std::string change() {
        const NodePtr& node = _nodes[any(_nodes.size())];
        const Filter filters[] = {{},
                                  Filter().shadow(12, 45, 0xFF0000, 1, 2),
                                  Filter().glow(0x00FF00, 1, 4),
                                  Filter().blur(3),
                                  Filter().tint(0xFF00FF)};
        switch (const int kind = any(10); kind) {
            case 0: return node->setAlpha(any(3) / 2.0), "alpha";
            case 1: return node->setVisible(!node->isVisible()), "visible";
            case 2: return node->setFilter(filters[any(std::size(filters))]), "filter";
            case 3: return node->setClip(any(2) ? std::optional(Rect{5, 5, 60, 30}) : std::nullopt), "clip";
            case 4: return node->setRotation(any(4) * 30), "rotation";
            case 5: return node->setScale(0.5 + any(4) * 0.5), "scale";
            case 6: return node->parent() ? node->parent()->raise(node) : void(), "raise";
            case 7: return node->detach(), "detach";
            case 8: {
                const NodePtr& group = _groups[any(_groups.size())];
                // Climbs from the target group to the top. If the node is that group or one above
                // it, adding would close a ring of parents, so nothing is done.
                for (NodePtr above = group; above; above = above->parent()) {
                    if (above == node) return "nothing";
                }
                return group->add(node), "add";
            }
            default: return node->setPosition({double(any(250)), double(any(150))}), "place";
        }
    }

private:
    template <class Number>
    Number any(Number below) {
        // Gives 0 to below - 1, so below must not be zero.
        return static_cast<Number>(_random() % below);
    }

    std::mt19937 _random;
    std::vector<NodePtr> _nodes, _groups;
};

/// Pictures of one screen go, those of the next one have other heights.
TEST(Shelves, PlacesGivenBackMakeRoomForAnyHeight) {
    Shelves shelves(100, 100);
    const auto first = shelves.take(60, 30), second = shelves.take(60, 20), last = shelves.take(60, 50);
    ASSERT_TRUE(first && second && last);
    // The heights 30, 20 and 50 fill all 100 rows, and beside each picture just 40 columns are
    // free, too few for 60.
    EXPECT_FALSE(shelves.take(60, 50));
    // The two neighbours together free 30 + 20 = 50 rows at the top. They have to merge into one
    // place, or a picture 50 high would fit in neither.
    shelves.giveBack(*second, 60);
    shelves.giveBack(*first, 60);
    const auto high = shelves.take(60, 50);
    ASSERT_TRUE(high);
    EXPECT_EQ(high->y, 0);
}

TEST(Frames, APartlyDrawnFrameShowsTheWholePicture) {
    constexpr int WIDTH = 640, HEIGHT = 360;
    Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-frames"}, {.width = WIDTH, .height = HEIGHT});
    for (unsigned seed = 1; seed <= 12; ++seed) {
        desktop.stage->root()->clear();
        Shaker shaker(desktop.stage->root(), seed);
        for (int step = 0; step < 8; ++step) {
            desktop.stage->drawNow();  // whole, since the picture was read
            std::string changes;
            // Four frames with two changes each build upon one another, so a mistake in one of
            // them stays visible until the check.
            for (int frame = 0; frame < 4; ++frame) {
                changes += shaker.change() + ", " + shaker.change() + "; ";
                desktop.stage->drawNow();
            }
            desktop.stage->drawNow();  // sharp, now that nothing grows
            const Bitmap partly = shown(WIDTH, HEIGHT);
            ASSERT_EQ(differentPixels(partly, desktop.stage->picture()), 0)
                << "seed " << seed << ", step " << step << ": " << changes;
        }
        // Nor is anything old kept aside; edges between two pixels may round either way.
        const Bitmap before = desktop.stage->picture();
        desktop.stage->rebuildGraphics();
        // The limit allows for rounding at edges: 300 of 230,400 pixels.
        EXPECT_LT(differentPixels(before, desktop.stage->picture()), 300) << "seed " << seed;
    }
}

/// What lies under solid nodes is not drawn, in whole or in part: each pixel still has the colour of the topmost one.
TEST(Frames, WhatIsHiddenIsLeftOutExactly) {
    constexpr int WIDTH = 640, HEIGHT = 360;
    Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-frames"}, {.width = WIDTH, .height = HEIGHT});
    const NodePtr& root = desktop.stage->root();
    Bitmap ground(WIDTH, HEIGHT);
    for (int y = 0; y < HEIGHT; ++y) {
        // Neighbouring pixels differ, so ground that is shifted or wrongly left out shows up in
        // the comparison.
        for (int x = 0; x < WIDTH; ++x) ground.at(x, y) = 0xFF000000 | uint32_t(x % 256) << 8 | uint32_t(y % 256);
    }
    std::mt19937 random(5);
    for (int round = 0; round < 5; ++round) {
        root->clear();
        root->add(std::make_shared<Image>(Texture::of(ground)));
        Bitmap wanted = ground;
        for (uint32_t i = 0; i < 40; ++i) {
            const int x = int(random() % WIDTH), y = int(random() % HEIGHT), width = int(random() % 300) + 1,
                      height = int(random() % 150) + 1;
            // The colours of two boxes are at least 6 apart in blue, more than the 3 that
            // differentPixels() lets pass, and the highest, 39 * 6 = 234, still fits in one
            // channel.
            const auto box = std::make_shared<ColourBox>(Size{double(width), double(height)}, Colour{i * 6});
            box->setPosition({double(x), double(y)});
            if (i % 3 == 0) box->setClip(Rect{20, 10, 150, 70});
            root->add(box);
            // Every third box shows only its clip, 150 by 70 from 20,10 within it, hence the
            // limits x + 170 and y + 80. If the box is narrower than 20, right is below left and
            // the loops rightly draw nothing.
            const int left = i % 3 ? x : x + 20, top = i % 3 ? y : y + 10,
                      right = std::min({WIDTH, x + width, i % 3 ? WIDTH : x + 170}),
                      bottom = std::min({HEIGHT, y + height, i % 3 ? HEIGHT : y + 80});
            for (int row = top; row < bottom; ++row) {
                for (int column = left; column < right; ++column) wanted.at(column, row) = 0xFF000000 | i * 6 << 16;
            }
        }
        EXPECT_EQ(differentPixels(desktop.stage->picture(), wanted), 0) << "round " << round;
    }
}

TEST(Frames, WhatGrowsIsSharpWhenItRests) {
    Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-frames"}, {.width = 640, .height = 360});
    const auto pad = std::make_shared<ColourBox>(Size{100, 100});
    pad->setFilter(Filter().shadow());
    desktop.stage->root()->add(pad);
    desktop.stage->drawNow();
    const int before = desktop.stage->framesDrawn();
    pad->setScale(1.2);
    desktop.stage->drawNow();
    // Read at once, since the frames that follow may need a different number of calls.
    const int drawCalls = desktop.stage->drawCalls();
    // Only one of these three draws anything: the growing frame and this sharp one make the two
    // counted below.
    for (int i = 0; i < 3; ++i) desktop.stage->drawNow();
    EXPECT_EQ(drawCalls, 1);  // the old shadow is still good enough
    EXPECT_EQ(desktop.stage->framesDrawn(), before + 2);
}

/// A worker draws for a stage that has its size, and the window waits for the end of it.
TEST(Frames, WhatIsDrawnMeanwhileIsThereWithTheWindow) {
    // Static, so the lambda can fill it without a capture. The constructor below returns after the
    // work is done, so it can be read right away.
    static Bitmap drawn;
    WindowOptions window{.width = 640, .height = 360};
    window.meanwhile = [] { drawn = Bitmap(int(stage().width()), int(stage().height())); };
    const ScriptedDesktop desktop(window);
    EXPECT_EQ(drawn.width, 640);
}

TEST(Frames, WhatWasPressedIsAsSharpAsBefore) {
    const ScriptedDesktop desktop(WindowOptions{.width = 640, .height = 360});
    Bitmap stripes(200, 40);
    // The width is even, so these are upright stripes one pixel wide, which the slightest blur
    // turns grey.
    for (size_t i = 0; i < stripes.pixels.size(); ++i) stripes.pixels[i] = i % 2 ? 0xFFFFFFFF : 0xFF000000;
    const auto button = std::make_shared<Image>(Texture::of(stripes));
    button->setFilter(Filter().shadow());
    desktop.stage->root()->add(button);
    // Draws three frames, enough for a picture that was stretched for the moment to be replaced by
    // a sharp one.
    const auto rest = [&] {
        for (int i = 0; i < 3; ++i) desktop.stage->drawNow();
        return shown(640, 360);
    };
    const Bitmap before = rest();
    // At 0.995 the button is so close to full size that a picture kept from there would nearly
    // pass, yet its stripes would be blurred.
    for (const double scale : {0.95, 0.995, 1.0}) {
        button->setScale(scale);
        rest();
    }
    EXPECT_EQ(differentPixels(rest(), before), 0);
}

TEST(Frames, EmptyPagesWaitForTheNextScreenButNotForLong) {
    const ScriptedDesktop desktop(WindowOptions{.width = 640, .height = 360});
    std::vector<NodePtr> pictures;
    for (int i = 0; i < 2; ++i) {
        // Pictures of this size do not share a page, so two of them need two pages.
        pictures.push_back(std::make_shared<Image>(Texture::of(Bitmap(1500, 1500))));
        desktop.stage->root()->add(pictures.back());
    }
    desktop.stage->drawNow();
    EXPECT_EQ(Pages::current().count(), 2U);
    // The vector is emptied at once and the nodes destroyed, so nothing here holds on to the
    // textures.
    for (const NodePtr& picture : std::exchange(pictures, {})) picture->destroy();
    desktop.clock().advance(1);
    desktop.stage->drawNow();
    EXPECT_EQ(Pages::current().count(), 2U);
    // By now 7 seconds have passed, and the pages go through the clock alone, without another
    // frame.
    desktop.clock().advance(6);
    EXPECT_EQ(Pages::current().count(), 0U);
}

}  // namespace
}  // namespace tilvora
