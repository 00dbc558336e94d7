#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "device/Bitmap.h"
#include "device/Geometry.h"
#include "device/Painter.h"

namespace tilvora {

/// PNG, JPEG or the first frame of a GIF. Empty when the bytes are damaged, something else, or more than 8192 pixels
/// wide or high.
Bitmap decode(std::string_view bytes);
/// In plain colours, not multiplied by their alpha, as files and window systems want them.
Bitmap plain(Bitmap bitmap);
/// False when the file cannot be written.
bool writePng(const Bitmap& bitmap, const std::string& path);

/// Smoothly, to exactly that size.
Bitmap scaled(const Bitmap& bitmap, int width, int height);
/// Inside that size, with its own proportions.
Bitmap fitted(const Bitmap& bitmap, int width, int height);
/// Exactly that size, with its own proportions: what is too long is cut at both ends.
Bitmap filling(const Bitmap& bitmap, int width, int height);
/// With round corners of that radius.
Bitmap rounded(Bitmap bitmap, double radius);
/// The part of it that lies inside.
Bitmap cropped(const Bitmap& bitmap, const Rect& part);
Bitmap onWhite(Bitmap bitmap);
/// Its own colour, whatever its alpha; clear outside the picture.
Colour pixel(const Bitmap& bitmap, int x, int y);

/// From the centre outwards; the last colour goes on outside the radius.
struct RadialGradient {
    struct Stop {
        double at;  // 0 at the centre, 1 at the radius
        Colour colour;
    };
    Point centre;
    double radius = 1;
    std::vector<Stop> stops;
};
Bitmap draw(const RadialGradient& gradient, int width, int height);

}  // namespace tilvora
