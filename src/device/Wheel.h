#pragma once

namespace tilvora {

/// A node that the mouse wheel scrolls while the mouse is over it or over something in it.
class WheelTarget {
public:
    virtual ~WheelTarget() = default;
    /// False passes it on to what stands behind: there is nothing to scroll.
    virtual bool onWheel(double notches) = 0;
};

}  // namespace tilvora
