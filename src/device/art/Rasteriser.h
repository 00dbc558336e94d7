#pragma once

#include <string>
#include <vector>

#include "device/Bitmap.h"
#include "device/Geometry.h"

namespace tilvora {

/// A picture without its empty border, and where its first pixel stands.
struct Raster {
    Bitmap bitmap;
    int x = 0, y = 0;
};

/// Draws an SVG document, given without its first element, one unit a pixel. `box` is all that may be painted.
/// Files and addresses that it names are not read. Throws std::runtime_error when it is broken. Any thread may call it.
Raster rasterise(const std::string& svg, const Rect& box);

/// The boxes of the elements with these ids, each by itself, strokes included, painted or not.
std::vector<Rect> measure(const std::string& svg, const std::vector<std::string>& ids);

}  // namespace tilvora
