#pragma once

#include <array>
#include <cstdint>

#include "device/Geometry.h"
#include "device/Texture.h"

namespace tilvora {

/// 0xRRGGBB and how much of it covers what lies below.
struct Colour {
    uint32_t rgb = 0xFFFFFF;
    double alpha = 1;
    bool operator==(const Colour&) const = default;
};

/// What a node draws itself with, in its own coordinates. The renderer has set place, alpha, clip and filter.
/// All pieces of a frame go out together when they come from the same page, so mixing them costs nothing.
class Painter {
public:
    /// Top left, top right, bottom left, bottom right.
    using Corners = std::array<Colour, 4>;

    virtual ~Painter() = default;

    /// The part of the texture (in its pixels) stretched over the box, in its own colours times `tint`.
    virtual void image(const Texture& texture, const Rect& box, const Rect& part, const Colour& tint = {}) = 0;
    void image(const Texture& texture, const Rect& box, const Colour& tint = {}) {
        image(texture, box, {0, 0, double(texture.width()), double(texture.height())}, tint);
    }
    virtual void box(const Rect& box, const Corners& corners) = 0;
    void box(const Rect& box, const Colour& colour) { this->box(box, Corners{colour, colour, colour, colour}); }
    /// A picture of its own place and turn that adds its light to what is below; for particles.
    virtual void spark(const Texture& texture, const Affine& place, const Rect& box, const Colour& tint,
                       bool isAdding) = 0;

    /// Pixels of the target for one own unit.
    virtual double density() const = 0;
};

}  // namespace tilvora
