#pragma once

#include <GLES3/gl3.h>

#include <array>
#include <cstdint>
#include <vector>

#include "device/Geometry.h"

namespace tilvora {

/// A part of a sheet, and where it is drawn. Its corners: top left, top right, bottom left, bottom right.
struct Quad {
    struct Corner {
        float x, y, u, v;
        uint32_t colour;  // red, green, blue, alpha from the lowest byte, multiplied by alpha
    };

    GLuint sheet = 0;
    std::array<Corner, 4> corners;
    Rect solid;  // in pixels: where it hides all that lies below

    /// Upright and in one colour.
    bool canBeCut() const;
    Quad part(const Rect& box) const;
};

/// Takes out what others hide: it would cost as much as what is seen.
void dropHidden(std::vector<Quad>& quads);

/// Brings those of one sheet together, so that a few calls draw them all. What lies over something else stays over it.
void gatherSheets(std::vector<Quad>& quads);

}  // namespace tilvora
