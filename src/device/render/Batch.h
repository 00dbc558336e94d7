#pragma once

#include <optional>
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

    struct Aim {
        const gl::Target* target = nullptr;
        int width = 0, height = 0;
        std::optional<Rect> cut;  // only inside this box, in pixels from the top left
    };
    /// Everything from now on goes there; without a target into the window.
    void aim(const Aim& aim);
    const Aim& aimed() const { return _aim; }
    void cut(const Rect& box);
    void clear(const Rect* box = nullptr);

    void quad(const Quad& quad) { _waiting.push_back(quad); }
    void flush();

    /// Draws the whole sheet over the whole target, or one part over another. The program's values are set before.
    void pass(const gl::Program& program, const gl::Sheet& sheet);
    void pass(const gl::Program& program, const gl::Sheet& sheet, const Rect& from, const Rect& to);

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
