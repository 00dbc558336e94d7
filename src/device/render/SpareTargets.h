#pragma once

#include <vector>

#include "device/render/Gl.h"

namespace tilvora {

/// Sheets to draw on for a moment. Small ones stay for the next shadow, glow or blur, which mostly has the same size:
/// new ones take time, and a driver that draws in main memory leaves holes there.
class SpareTargets {
public:
    SpareTargets() = default;
    ~SpareTargets();
    SpareTargets(const SpareTargets&) = delete;
    SpareTargets& operator=(const SpareTargets&) = delete;

    /// Not cleared: it may show what was drawn there before.
    gl::Target take(int width, int height);
    void giveBack(gl::Target target);

private:
    std::vector<gl::Target> _spare;  // the newest last
};

}  // namespace tilvora
