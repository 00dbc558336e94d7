/*
 * Checks that images sharing one texture can be destroyed separately, and that a text field put
 * over a placeholder takes its name, place and scale. Both tests build a small tree of nodes; the
 * first judges by pixels drawn from the stage, the second by the properties of the field.
 */
#include <gtest/gtest.h>

#include "device/Desktop.h"
#include "device/Image.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/TextField.h"

namespace tilvora {
namespace {

TEST(ArtHelpersTest, ReleasingOnePictureLeavesTheOthersOfItsTexture) {
    const Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-shared"}, {.width = 640, .height = 360});
    Bitmap red(16, 16);
    // Bitmaps hold red in the lowest byte, so this is opaque red, while pixel() reports it as
    // 0xFF0000.
    std::ranges::fill(red.pixels, 0xFF0000FF);
    const Texture texture = Texture::of(red);
    const auto first = std::make_shared<Image>(texture), second = std::make_shared<Image>(texture);
    second->setX(32);
    for (const auto& image : {first, second}) desktop.stage->root()->add(image);
    EXPECT_EQ(pixel(desktop.stage->picture(), 5, 5).rgb, 0xFF0000u);
    first->destroy();
    const Bitmap after = desktop.stage->picture();
    EXPECT_NE(pixel(after, 5, 5).rgb, 0xFF0000u);
    EXPECT_EQ(pixel(after, 37, 5).rgb, 0xFF0000u);
}

TEST(ArtHelpersTest, ATextTakesThePlaceOfItsPlaceholder) {
    const ScriptedDesktop desktop;
    const NodePtr art = std::make_shared<Node>();
    // The second box makes the art 103.5 high against the 207 it was designed for, so size 24
    // becomes 12.
    const auto place = std::make_shared<ColourBox>(Size{100, 20}), rest = std::make_shared<ColourBox>(Size{10, 103.5});
    place->setName("priceLabelHolder");
    place->setPosition({10.5, 20.4});
    art->add(place);
    art->add(rest);
    const auto field = TextField::over(place, "1,500", {.size = 24}, *art, 207);
    EXPECT_EQ(art->children().back(), field);
    EXPECT_EQ(field->name(), "priceLabelHolder");
    // The place is rounded to whole units: 10.5 gives 11 and 20.4 gives 20.
    EXPECT_EQ((Point{field->x(), field->y()}), (Point{11, 20}));
    EXPECT_EQ(field->style().size, 12);  // the art is half as high as it was designed
    EXPECT_FALSE(place->isVisible());
}

}  // namespace
}  // namespace tilvora
