/*
 * Turns a symbol into pixels at once: its artwork is planned as flat drawings, the first one is
 * rasterised and copied into a bitmap as large as the box that is asked for. Without a given box
 * the symbol's own is taken, seen from its origin. Everything but the bitmap of a given box goes
 * through `drawn`, which tolerates a failure; that one throws to its caller.
 */
#include "device/FlatPicture.h"

#include <algorithm>
#include <cmath>

#include "base/Errors.h"
#include "device/Image.h"
#include "device/art/ArtPlan.h"
#include "device/art/Rasteriser.h"

namespace tilvora {

namespace {

constexpr double LARGEST = 2048, SMALLEST = 2;
constexpr int MARK = 50;

/// Where the symbol's picture lies around its origin.
Rect boxOf(const Symbol& symbol) {
    const Rect box = symbol.box();
    return {box.x - symbol.place().x, box.y - symbol.place().y, std::min(box.width, LARGEST),
            std::min(box.height, LARGEST)};
}

/// Empty when it cannot be drawn.
Bitmap drawn(const Symbol& symbol, const Rect& box) {
    // Made before the attempt, so that there is a bitmap of the right size to return when drawing
    // throws.
    Bitmap bitmap(static_cast<int>(box.width), static_cast<int>(box.height));
    tolerated([&] { bitmap = bitmapOf(symbol, box); });
    return bitmap;
}

}  // namespace

Bitmap bitmapOf(const Symbol& symbol) {
    return drawn(symbol, boxOf(symbol));
}

Bitmap bitmapOf(const Symbol& symbol, const Rect& box) {
    if (box.width <= SMALLEST || box.height <= SMALLEST) {
        Bitmap mark(MARK, MARK);
        std::ranges::fill(mark.pixels, 0xFF0000FF);
        return mark;
    }
    std::vector<Drawing> drawings;
    plan(*symbol._file, *symbol._root, *symbol._piece, Flat::Yes, 1, drawings);
    Bitmap bitmap(static_cast<int>(box.width), static_cast<int>(box.height));
    const Raster raster = rasterise(drawings.at(0).svg, box);
    // The raster has its own corner, here counted from the box's: with box.x = -10.5 and raster.x
    // = -8 it begins at column -8 - (-11) = 3.
    const int left = raster.x - static_cast<int>(std::floor(box.x)),
              top = raster.y - static_cast<int>(std::floor(box.y));
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x) {
            if (x >= left && y >= top && x < left + raster.bitmap.width && y < top + raster.bitmap.height)
                bitmap.at(x, y) = raster.bitmap.at(x - left, y - top);
        }
    }
    return bitmap;
}

std::shared_ptr<Image> imageOf(const Symbol& symbol) {
    return imageOf(symbol, boxOf(symbol));
}

std::shared_ptr<Image> imageOf(const Symbol& symbol, const Rect& box) {
    const auto image = std::make_shared<Image>(Texture::of(drawn(symbol, box)));
    image->setPosition({box.x, box.y});
    return image;
}

}  // namespace tilvora
