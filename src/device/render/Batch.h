#pragma once

#include <span>
#include <vector>

#include "device/Geometry.h"
#include "device/render/Gl.h"
#include "device/render/Quad.h"

namespace tilvora {

/// Collects quads and draws those of one sheet together.
class Batch {
public:
    using Corner = Quad::Corner;

    Batch();
    ~Batch();

    /// Everything from now on goes there; null is the window. Sizes in pixels.
    void aim(const gl::Target* target, int width, int height);
    struct Aim {
        const gl::Target* target = nullptr;
        int width = 0, height = 0;
    };
    const Aim& aimed() const { return _aim; }
    /// Only inside this box, in pixels from the top left; null is everywhere.
    void cut(const Rect* box);
    void clear(const Rect* box = nullptr);

    void quad(const Quad& quad) { _waiting.push_back(quad); }
    void flush();

    /// The whole sheet over the whole target, through a program whose values are set.
    void pass(const gl::Program& program, const gl::Sheet& sheet);

    int draws = 0;

private:
    void drawPart(std::span<const Quad> quads);
    void useSize(const gl::Program& program) const;

    static constexpr size_t MOST = 16384;  // quads; their corners are counted with 16 bits

    gl::Program _plain;
    GLuint _corners = 0, _order = 0;
    std::vector<Quad> _waiting;
    std::vector<Corner> _uploaded;
    Aim _aim;
};

}  // namespace tilvora
