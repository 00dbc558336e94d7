/*
 * Follows the table and the rack through changes of size by reading their bounds on the stage
 * before and after the clock moves. SizeManager is told of the new size first, then draw() starts
 * the movement towards it.
 */
#include "ui/layout/TableAreas.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "framework/SizeManager.h"

namespace tilvora {
namespace {

std::string boxOf(const NodePtr& area) {
    // Whole pixels hide the small remainders of scaling; the form is "x,y widthxheight".
    const Rect box = area->stageBounds();
    return std::to_string(std::lround(box.x)) + "," + std::to_string(std::lround(box.y)) + " " +
           std::to_string(std::lround(box.width)) + "x" + std::to_string(std::lround(box.height));
}

struct TableAreasTest : testing::Test {
    ~TableAreasTest() override { Singles::takeDown(); }
    ScriptedDesktop desktop{{960, 540}};
};

TEST_F(TableAreasTest, GrowOutOfNothingAndFromOneSizeToTheOther) {
    SizeManager& sizes = SizeManager::i();
    sizes.onResize_NEW();
    const auto areas = std::make_shared<TableAreas>();
    desktop.stage->root()->add(areas);
    // No time has passed, so the table has no width yet. The rack already spans the stage and ends
    // at its foot, 397 + 143 = 540.
    EXPECT_EQ(areas->table()->stageBounds().width, 0);
    EXPECT_EQ(boxOf(areas->rack()), "0,397 960x143");
    desktop.clock().advance(0.4);
    const std::string normal = boxOf(areas->table());
    const Rect before = areas->table()->stageBounds();
    EXPECT_EQ(normal, "12,86 726x300");

    sizes.onResize_NEW(true);
    areas->draw();
    // Right after draw() the table must still have its former width; a jump here would mean that
    // it didn't grow from there.
    EXPECT_NEAR(areas->table()->stageBounds().width, before.width, 0.1);
    desktop.clock().advance(0.6);
    EXPECT_GT(areas->table()->stageBounds().height, before.height);

    sizes.onResize_NEW();
    areas->draw();
    desktop.clock().advance(0.4);
    EXPECT_EQ(boxOf(areas->table()), normal);
}

}  // namespace
}  // namespace tilvora
