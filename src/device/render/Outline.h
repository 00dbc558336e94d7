#pragma once

#include <vector>

#include "device/Geometry.h"
#include "device/render/Batch.h"

namespace tilvora {

/// The area that clips leave visible, in pixels: a rectangle, or what several turned ones have in common.
class Outline {
public:
    /// A rectangle as `matrix` shows it, and of it what lies inside `outer`, if there is one.
    Outline(const Affine& matrix, const Rect& rect, const Outline* outer);

    bool isEmpty() const { return _corners.empty(); }
    bool isUpright() const { return _isUpright; }
    const Rect& box() const { return _box; }
    /// The part of the shape that lies inside; its corners are in order, around the shape.
    std::vector<Batch::Corner> cut(std::vector<Batch::Corner> shape) const;

private:
    std::vector<Batch::Corner> _corners;  // clockwise
    Rect _box;
    bool _isUpright;
};

}  // namespace tilvora
