#pragma once

#include <cstdint>
#include <vector>

namespace tilvora {

/// Pixels row by row from the top; in memory each is red, green, blue, alpha, multiplied by its alpha.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;

    Bitmap() = default;
    Bitmap(int itsWidth, int itsHeight)
        : width(itsWidth), height(itsHeight), pixels(static_cast<size_t>(itsWidth) * itsHeight) {}
    bool isEmpty() const { return pixels.empty(); }
    uint32_t& at(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
    uint32_t at(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
};

}  // namespace tilvora
