/*
 * Draws textured quads with few calls. Quads wait in a list until flush orders them, uploads their
 * corners in parts and draws neighbours of one sheet together. Both aim and cut flush first,
 * because waiting quads belong to the target and box that were set before. In contrast, pass draws
 * at once and flushes nothing, so its caller must flush if waiting quads belong underneath. The
 * constructor binds the buffers and vertex fields once, and all drawing here relies on them
 * staying bound.
 */
#include "device/render/Batch.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace tilvora {

Batch::Batch() : _plain(gl::makeProgram("void main() { o = texture(s, uv) * tint; }")) {
    std::vector<uint16_t> order;
    order.reserve(MOST * 6);
    for (size_t quad = 0; quad < MOST; ++quad) {
        // Corners go top left, top right, bottom left, bottom right; the two triangles share 1 and
        // 2. The last quad ends at 16383 * 4 + 3 = 65535, the largest number that 16 bits hold, so
        // MOST cannot grow with this type.
        for (const int corner : {0, 1, 2, 2, 1, 3})
            order.push_back(static_cast<uint16_t>(quad * 4 + static_cast<size_t>(corner)));
    }
    glGenBuffers(1, &_order);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _order);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(order.size() * sizeof(uint16_t)), order.data(),
                 GL_STATIC_DRAW);

    glGenBuffers(1, &_corners);
    glBindBuffer(GL_ARRAY_BUFFER, _corners);
    const auto field = [](GLuint place, GLint count, GLenum type, GLboolean isShare, size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, isShare, sizeof(Corner), reinterpret_cast<void*>(offset));
    };
    field(0, 2, GL_FLOAT, GL_FALSE, offsetof(Corner, x));
    field(1, 2, GL_FLOAT, GL_FALSE, offsetof(Corner, u));
    // GL_TRUE turns the bytes from 0 to 255 into shares from 0 to 1.
    field(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Corner, colour));
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);  // all colours are multiplied by their alpha
    glDisable(GL_DITHER);
}

Batch::~Batch() {
    glDeleteBuffers(1, &_order);
    glDeleteBuffers(1, &_corners);
    glDeleteProgram(_plain.id);
}

void Batch::aim(const Aim& aim) {
    // Must come before _aim changes, since useSize reads the size and direction from it.
    flush();
    _aim = aim;
    glBindFramebuffer(GL_FRAMEBUFFER, aim.target ? aim.target->frame : 0);
    glViewport(0, 0, aim.width, aim.height);
    if (aim.cut) {
        cut(*aim.cut);
    } else {
        glDisable(GL_SCISSOR_TEST);
    }
}

void Batch::cut(const Rect& box) {
    flush();
    _aim.cut = box;
    glEnable(GL_SCISSOR_TEST);
    // Rounds outwards, so that pixels covered in part are kept: x from 10.4 to 15.6 becomes left
    // 10 and width 6.
    const int left = static_cast<int>(std::floor(box.x)), top = static_cast<int>(std::floor(box.y));
    const int width = static_cast<int>(std::ceil(box.right())) - left,
              height = static_cast<int>(std::ceil(box.bottom())) - top;
    // OpenGL counts rows from the bottom of the window. With a window height of 600, a box at 100
    // that is 50 high starts at 600 - 100 - 50 = 450. Targets have their first row at 0 already.
    glScissor(left, _aim.target ? top : _aim.height - top - height, width, height);
}

void Batch::clear(const Rect* box) {
    // The scissor box limits glClear too. This one stays set for what is drawn next; without a
    // box, an earlier cut still applies.
    if (box) cut(*box);
    glClearColor(0, 0, 0, !_aim.target ? 1 : 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Batch::useSize(const gl::Program& program) const {
    const float up = !_aim.target ? -1.0f : 1.0f;  // targets keep their first row on top, the window does not
    // Takes pixels to the range from -1 to 1: with a width of 800, x = 0 gives -1 and x = 800
    // gives 1. In the window y = 0 gives 1, the top.
    glUniform4f(program.size, 2.0f / static_cast<float>(_aim.width), up * 2.0f / static_cast<float>(_aim.height), -1,
                -up);
}

void Batch::flush() {
    if (_waiting.empty()) return;
    dropHidden(_waiting);
    gatherSheets(_waiting);
    glUseProgram(_plain.id);
    useSize(_plain);
    const std::span<const Quad> all = _waiting;
    for (size_t first = 0; first < all.size(); first += MOST)
        drawPart(all.subspan(first, std::min(MOST, all.size() - first)));
    _waiting.clear();
}

void Batch::drawPart(std::span<const Quad> quads) {
    _uploaded.clear();
    for (const Quad& quad : quads) _uploaded.insert(_uploaded.end(), quad.corners.begin(), quad.corners.end());
    // A new buffer each time, so that this doesn't wait until the last one has been drawn.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_uploaded.size() * sizeof(Corner)), _uploaded.data(),
                 GL_STREAM_DRAW);
    constexpr size_t CORNERS = 6;  // of the two triangles
    // Only neighbours share a call, which keeps the order of the quads: sheets A, A, B, A take
    // three calls.
    for (size_t first = 0, next = 0; first < quads.size(); first = next) {
        while (next < quads.size() && quads[next].sheet == quads[first].sheet) ++next;
        glBindTexture(GL_TEXTURE_2D, quads[first].sheet);
        // The last argument is a place in the index buffer in bytes: quad 2 starts at 2 * 6 * 2 =
        // 24. It counts from the start of this part, whose corners were just uploaded from 0.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((next - first) * CORNERS), GL_UNSIGNED_SHORT,
                       reinterpret_cast<void*>(first * CORNERS * sizeof(uint16_t)));
        ++draws;
    }
}

void Batch::pass(const gl::Program& program, const gl::Sheet& sheet) {
    pass(program, sheet, {0, 0, double(sheet.width), double(sheet.height)},
         {0, 0, double(_aim.width), double(_aim.height)});
}

void Batch::pass(const gl::Program& program, const gl::Sheet& sheet, const Rect& from, const Rect& to) {
    // Uniforms go to the program in use, so the caller must have chosen this one with
    // glUseProgram.
    useSize(program);
    glBindTexture(GL_TEXTURE_2D, sheet.id);
    const auto corner = [&](double x, double y, double u, double v) {
        return Corner{static_cast<float>(x), static_cast<float>(y), static_cast<float>(u / sheet.width),
                      static_cast<float>(v / sheet.height), ~0u};
    };
    const Corner all[] = {corner(to.x, to.y, from.x, from.y), corner(to.right(), to.y, from.right(), from.y),
                          corner(to.x, to.bottom(), from.x, from.bottom()),
                          corner(to.right(), to.bottom(), from.right(), from.bottom())};
    // Replaces the corners of the last part, which is harmless to flush because it uploads its
    // own. The first six indices fit this single quad.
    glBufferData(GL_ARRAY_BUFFER, sizeof all, all, GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_SHORT, nullptr);
    ++draws;
}

}  // namespace tilvora
