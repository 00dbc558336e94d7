#pragma once

#include "device/Node.h"
#include "device/Painter.h"

namespace tilvora {

/// What stays bright, on the stage: a box with round corners, or nothing.
struct Lit {
    Rect box;
    double corner = 0;
};

/// All the rest of the stage in that colour.
NodePtr darknessAround(const Lit& lit, const Colour& colour);

}  // namespace tilvora
