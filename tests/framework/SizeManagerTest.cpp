/*
 * Lays out the game table for several screens and compares the resulting boxes and sizes with
 * fixed figures. For each screen a desktop is made, the density is set, SizeManager computes the
 * layout, and its results are gathered under names such as "table.x" and looked up. The manager is
 * a single and keeps its layout, so the singles are taken down before the next screen.
 */
#include "framework/SizeManager.h"

#include <gtest/gtest.h>

#include <map>

#include "base/Device.h"
#include "device/Desktop.h"

namespace tilvora {
namespace {

TEST(SizeManagerTest, EverythingHasItsPlaceOnAnyScreen) {
    using Expected = std::map<std::string, double>;
    // A case lists only the places that it wants checked. The figures hang together: in each case
    // the table is 22 times as wide as a tile plus 2, so a tile of 31 gives 22 * 33 = 726. The
    // buttons begin 12 to the right of the table, here at 12 + 726 + 12 = 750. The screen of 780
    // by 360 keeps 41 free at both sides, which leaves 780 - 82 = 698 for the band.
    const struct {
        Size screen;
        double dpi;
        bool isBig;
        const char* group;
        Expected places;
    } cases[] = {
        {{960, 540},
         240,
         false,
         "SMALL",
         {{"top.width", 948},
          {"top.height", 65.9988},
          {"table.x", 12},
          {"table.y", 85.9788},
          {"table.width", 726},
          {"table.height", 300},
          {"tile.width", 31},
          {"tile.height", 35},
          {"band.y", 396.9},
          {"band.height", 143.1},
          {"rack.x", 12.8},
          {"rack.y", 416.6444},
          {"rack.width", 817.056},
          {"rack.height", 114.6356},
          {"rackTile.width", 42.3239},
          {"rackTile.height", 55.3978},
          {"rackDrag.width", 46.5563},
          {"firstRow", 1},
          {"timer.y", 400.4444},
          {"timer.height", 16.2},
          {"buttons.x", 750},
          {"buttons.width", 222},
          {"buttons.height", 306},
          {"scale", 0.375},
          {"inches", 4.59},
          {"isSmall", 1}}},
        {{960, 540},
         240,
         true,
         "SMALL",
         {{"top.height", 0},
          {"tile.width", 38},
          {"tile.height", 43},
          {"table.width", 880},
          {"table.y", 20.1},
          {"buttons.x", 904},
          {"buttons.width", 68},
          {"buttons.height", 372},
          {"rackDrag.width", 38},
          {"rackTile.width", 42.3239}}},
        {{780, 360},
         160,
         false,
         "SMALL",
         {{"top.x", 41},
          {"top.width", 686},
          {"tile.width", 21},
          {"tile.height", 23},
          {"table.x", 53},
          {"table.width", 506},
          {"band.x", 41},
          {"band.width", 698},
          {"rack.x", 49.8},
          {"rack.width", 599.726},
          {"buttons.x", 571},
          {"buttons.width", 180},
          {"inches", 5.37}}},
        {{1280, 800},
         132,
         false,
         "LARGE",
         {{"stage.width", 1024},
          {"top.height", 81.9456},
          {"table.height", 386},
          {"tile.width", 37},
          {"tile.height", 46},
          {"table.width", 858},
          {"table.y", 120.3456},
          {"band.y", 576},
          {"band.height", 192},
          {"rack.width", 902.2326},
          {"rackTile.width", 58.7258},
          {"rackTile.height", 75.001},
          {"firstRow", 2},
          {"buttons.x", 882},
          {"buttons.width", 154},
          {"buttons.height", 392},
          {"makesRoom", 1},
          {"isSmall", 0}}},
        {{800, 800},
         160,
         false,
         "LARGE",
         {{"scale", 0.4444},
          {"top.height", 85.36},
          {"timer.height", 24},
          {"table.y", 117.36},
          {"table.height", 322},
          {"tile.width", 28},
          {"tile.height", 38},
          {"table.width", 660},
          {"band.y", 480},
          {"band.height", 160},
          {"rack.width", 698.0552},
          {"rackTile.width", 45.537},
          {"rackTile.height", 61.1235},
          {"firstRow", 2},
          {"buttons.x", 684},
          {"buttons.width", 128},
          {"buttons.height", 328}}},
    };
    for (const auto& c : cases) {
        ScriptedDesktop desktop(c.screen);
        // The density must be known before the layout is computed. The inches are the diagonal in
        // dots divided by it, rounded to two decimals: for 960 by 540 at 240 that is 1101.45 /
        // 240, or 4.59.
        device().dotsPerInch = c.dpi;
        SizeManager& size = SizeManager::i();
        size._buttons_width_forBig = 60;
        size.onResize_NEW();
        // The big table is a second layout on top of the ordinary one, as when a player switches
        // to it. On the same screen the top bar shrinks to height 0 and the tiles grow from 31 to
        // 38, while the tiles on the rack keep their width of 42.3239.
        if (c.isBig) size.onResize_NEW(true);
        // The group does not follow from the width in pixels: the screen 800 wide is LARGE, the
        // one 960 wide is SMALL.
        EXPECT_EQ(size.getDeviceSizeGroup(), c.group);

        // Flags and whole numbers are stored as doubles too, so that one comparison serves for
        // all; true is 1 and false is 0.
        std::map<std::string, double> found = {{"stage.width", stage().width()},
                                               {"tile.width", size.tile.TABLE_WIDTH},
                                               {"tile.height", size.tile.TABLE_HEIGHT},
                                               {"rackTile.width", size.tile.RACK_WIDTH},
                                               {"rackTile.height", size.tile.RACK_HEIGHT},
                                               {"rackDrag.width", size.tile.RACK_DRAG_WIDTH},
                                               {"firstRow", size.rack.firstRowRefY},
                                               {"scale", size.design_appScale()},
                                               {"inches", size.screenInches()},
                                               {"isSmall", size._isSmallDevice},
                                               {"makesRoom", size.isRackMakeRoom}};
        const std::map<std::string, Rect> boxes = {{"top", size.top},         {"table", size.table},
                                                   {"rack", size.rack},       {"band", size.rack.area},
                                                   {"timer", size.turnTimer}, {"buttons", size.gameButtonsArea}};
        for (const auto& [name, box] : boxes) {
            found[name + ".x"] = box.x;
            found[name + ".y"] = box.y;
            found[name + ".width"] = box.width;
            found[name + ".height"] = box.height;
        }
        for (const auto& [name, value] : c.places) {
            // at() throws for a name that was not gathered, so a misspelt place cannot pass as 0.
            // The tolerance fits figures written with four decimals.
            EXPECT_NEAR(found.at(name), value, 0.0001)
                << name << " at " << c.screen.width << " by " << c.screen.height << (c.isBig ? ", big table" : "");
        }
        // Must come before the end of the pass, while desktop still exists; the next pass then
        // gets a new SizeManager with nothing left over from this screen.
        Singles::takeDown();
    }
}

// The first layout fixes the stage at 1280. When the window then grows to 1920, the width stays as
// it was, but the wish for the big table given with the same call is still taken up.
TEST(SizeManagerTest, AWindowThatGrowsKeepsTheStage) {
    ScriptedDesktop desktop({1280, 720});
    SizeManager& size = SizeManager::i();
    size.onResize_NEW();
    // Changed only after the first onResize_NEW(), since otherwise there would be no earlier stage
    // to keep.
    stage().setSize({1920, 1080});
    size.onResize_NEW(true);
    EXPECT_EQ(size.stageWidth, 1280);
    EXPECT_TRUE(size.enalbeBigTable);
    Singles::takeDown();
}

}  // namespace
}  // namespace tilvora
