/*
 * Makes copies of textures with a colour matrix applied and keeps them in a list at the texture's
 * region. A request goes through shown, which calls make only if no usable copy is there; make
 * draws into one shared target and has Pages keep the result. Calling endFrame after each frame
 * frees that target once a frame has passed without using it.
 */
#include "device/render/ColourFilters.h"

#include <algorithm>
#include <utility>

#include "device/render/Batch.h"
#include "device/render/Pages.h"

namespace tilvora {

ColourFilters::~ColourFilters() {
    glDeleteProgram(_program.id);
    gl::freeTarget(_drawing);
}

void ColourFilters::endFrame() {
    if (!std::exchange(_isDrawingUsed, false)) gl::freeTarget(_drawing);
}

// A texture without a slot comes back unfiltered. The reference may point into the region's list,
// so don't hold it across another call, which can remove or add copies.
const Texture& ColourFilters::shown(const Texture& texture, const Filter::ColourMatrix& colours) {
    // Copies of one picture: a colour that changes in each frame needs a new one each time.
    constexpr int MOST = 32, MOST_PIXELS = 2'000'000;
    const Slot* slot = _pages->slotOf(texture);
    if (!slot) return texture;
    auto& known = texture._region->filtered;
    const auto found = std::ranges::find(known, colours, &std::pair<Filter::ColourMatrix, Texture>::first);
    if (found != known.end()) {
        const auto& place = found->second._region->slot;
        if (!place || !place->page->isLost) return found->second;
        known.erase(found);  // it went with the graphics context
    }
    // Larger pictures get fewer copies: 500x500 allows 8, 100x100 the full 32, and even huge ones
    // 2. New copies go to the end, so the first is the oldest.
    const int most = std::clamp(MOST_PIXELS / std::max(1, texture.width() * texture.height()), 2, MOST);
    if (known.size() >= static_cast<size_t>(most)) known.erase(known.begin());
    return known.emplace_back(colours, make(*slot, texture.width(), texture.height(), colours)).second;
}

Texture ColourFilters::make(const Slot& from, int width, int height, const Filter::ColourMatrix& colours) {
    if (!_program.id) {  // made late: the first frame needs none
        _program = gl::makeProgram(R"(
uniform mat4 shares;
void main() {  // colours are multiplied by their alpha, the filter speaks of plain ones
    vec4 c = texture(s, uv);
    vec4 k = clamp(shares * vec4(c.rgb / max(c.a, 0.001), c.a) + a, 0.0, 1.0);
    o = c.a == 0.0 ? vec4(0.0) : vec4(k.rgb * k.a, k.a);
})");
        _shares = glGetUniformLocation(_program.id, "shares");
    }
    // Must come before makeTarget, which binds its own framebuffer: waiting quads would otherwise
    // be drawn there.
    _batch->flush();
    const Batch::Aim before = _batch->aimed();
    // Each side only grows: 300x50 followed by 100x200 gives 300x200, so changing sizes soon need
    // no new target.
    if (width > _drawing.sheet.width || height > _drawing.sheet.height) {
        const int most = std::max(width, _drawing.sheet.width), highest = std::max(height, _drawing.sheet.height);
        gl::freeTarget(_drawing);
        _drawing = gl::makeTarget(most, highest);
    }
    _isDrawingUsed = true;
    const Rect whole{0, 0, double(width), double(height)};
    _batch->aim({&_drawing, _drawing.sheet.width, _drawing.sheet.height, {}});
    // Removes what an earlier texture left in this corner, and keeps the drawing inside it.
    _batch->clear(&whole);
    glUseProgram(_program.id);
    const auto& m = colours;
    // The matrix is stored as four rows of five, but OpenGL takes columns. The fifth value of each
    // row is a constant and goes into `a`.
    const float columns[] = {m[0], m[5], m[10], m[15], m[1], m[6], m[11], m[16],
                             m[2], m[7], m[12], m[17], m[3], m[8], m[13], m[18]};
    glUniformMatrix4fv(_shares, 1, GL_FALSE, columns);
    glUniform4f(_program.a, m[4], m[9], m[14], m[19]);
    _batch->pass(_program, from.page->sheet, {double(from.x), double(from.y), whole.width, whole.height}, whole);
    const Texture made = _pages->keep(_drawing, width, height);
    _batch->aim(before);
    // What was opaque still is, unless the filter changes the alpha.
    const bool keepsAlpha = std::equal(colours.begin() + 15, colours.end(), Filter::IDENTITY.begin() + 15);
    if (keepsAlpha && made._region->slot) made._region->slot->solid = from.solid;
    return made;
}

}  // namespace tilvora
