#pragma once

#include <cstdint>
#include <vector>

#include "device/Geometry.h"
#include "device/render/Gl.h"

namespace tilvora {

/// Collects quads of one sheet and draws them together.
class Batch {
public:
    struct Corner {
        float x, y, u, v;
        uint32_t colour;  // red, green, blue, alpha from the lowest byte, multiplied by alpha
    };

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

    /// Top left, top right, bottom left, bottom right.
    void quad(const gl::Sheet& sheet, const Corner (&corners)[4]);
    void flush();

    /// The whole sheet over the whole target, through a program whose values are set.
    void pass(const gl::Program& program, const gl::Sheet& sheet);

    int draws = 0;

private:
    void useSize(const gl::Program& program) const;

    static constexpr size_t MOST = 16384;  // quads; their corners are counted with 16 bits

    gl::Program _plain;
    GLuint _corners = 0, _order = 0;
    std::vector<Corner> _waiting;
    GLuint _sheet = 0;
    Aim _aim;
};

}  // namespace tilvora
