#include "ui/pieces/Darkness.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "device/Image.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"

namespace tilvora {

namespace {

/// The darkness in the corners of what is lit.
Bitmap cornersOf(const Rect& box, double corner, const Colour& colour) {
    Bitmap corners(static_cast<int>(box.width), static_cast<int>(box.height));
    std::ranges::fill(corners.pixels, 0xFFFFFFFF);
    corners = rounded(std::move(corners), corner);
    for (uint32_t& pixel : corners.pixels) {
        const double share = colour.alpha * (255 - (pixel >> 24)) / 255;
        pixel = static_cast<uint32_t>(255 * share) << 24;
        for (const int shift : {0, 8, 16})
            pixel |= static_cast<uint32_t>(share * (colour.rgb >> (16 - shift) & 255)) << shift;
    }
    return corners;
}

}  // namespace

NodePtr darknessAround(const Lit& lit, const Colour& colour) {
    const double left = std::ceil(lit.box.x), top = std::ceil(lit.box.y);  // whole pixels: nothing shines through
    const Rect hole{left, top, std::floor(lit.box.right()) - left, std::floor(lit.box.bottom()) - top};
    const Rect all = stage().box();
    const Rect round[] = {{0, 0, all.width, hole.y},
                          {0, hole.y, hole.x, hole.height},
                          {hole.right(), hole.y, all.width - hole.right(), hole.height},
                          {0, hole.bottom(), all.width, all.height - hole.bottom()}};
    const auto darkness = std::make_shared<Node>();
    for (const Rect& box : round) {
        if (box.isEmpty()) continue;
        const auto part = std::make_shared<ColourBox>(Size{box.width, box.height}, colour);
        part->setPosition({box.x, box.y});
        darkness->add(part);
    }
    if (hole.isEmpty()) return darkness;
    const auto corners = std::make_shared<Image>(Texture::of(cornersOf(hole, lit.corner, colour)));
    corners->setPosition({hole.x, hole.y});
    corners->setTouchable(false);
    darkness->add(corners);
    return darkness;
}

}  // namespace tilvora
