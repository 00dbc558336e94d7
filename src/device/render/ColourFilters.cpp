#include "device/render/ColourFilters.h"

#include <algorithm>

#include "device/render/Batch.h"
#include "device/render/Pages.h"

namespace tilvora {

ColourFilters::~ColourFilters() {
    glDeleteProgram(_program.id);
}

const Texture& ColourFilters::shown(const Texture& texture, const Filter::ColourMatrix& colours) {
    constexpr int MOST = 32,
                  MOST_PIXELS = 2'000'000;  // of one picture; a colour that moves makes new ones all the time
    auto& known = texture._region->filtered;
    std::erase_if(known, [](const auto& each) {
        const auto& slot = each.second._region->slot;
        return slot && slot->page->isLost;
    });
    const auto found = std::ranges::find(known, colours, &std::pair<Filter::ColourMatrix, Texture>::first);
    if (found != known.end()) return found->second;
    const int most = std::clamp(MOST_PIXELS / std::max(1, texture.width() * texture.height()), 2, MOST);
    if (known.size() >= static_cast<size_t>(most)) known.erase(known.begin());
    return known.emplace_back(colours, make(texture, colours)).second;
}

Texture ColourFilters::make(const Texture& texture, const Filter::ColourMatrix& colours) {
    const Slot* slot = _pages->slotOf(texture);
    if (!slot) return {};
    if (!_program.id) {  // the first picture needs none
        _program = gl::makeProgram(R"(
uniform mat4 shares;
void main() {  // colours are multiplied by their alpha, the filter speaks of plain ones
    vec4 c = texture(s, uv);
    vec4 k = clamp(shares * vec4(c.rgb / max(c.a, 0.001), c.a) + a, 0.0, 1.0);
    o = c.a == 0.0 ? vec4(0.0) : vec4(k.rgb * k.a, k.a);
})");
        _shares = glGetUniformLocation(_program.id, "shares");
    }
    const auto placeOf = [&](const Slot& on) {
        return Rect{double(on.x), double(on.y), double(texture.width()), double(texture.height())};
    };
    Texture made = _pages->reserve(texture.width(), texture.height(), slot->page.get());
    Slot* const place = made._region->slot.get();
    if (!place) return {};
    // What lets nothing shine through still does so, unless the filter changes the alpha.
    if (std::equal(colours.begin() + 15, colours.end(), Filter::IDENTITY.begin() + 15)) place->solid = slot->solid;

    _batch->flush();
    const Batch::Aim before = _batch->aimed();
    const gl::Target target = gl::targetFor(place->page->sheet);
    const Rect to = placeOf(*place);
    _batch->aim({&target, target.sheet.width, target.sheet.height, {}});
    _batch->clear(&to);
    glUseProgram(_program.id);
    const auto& m = colours;
    const float columns[] = {m[0], m[5], m[10], m[15], m[1], m[6], m[11], m[16],
                             m[2], m[7], m[12], m[17], m[3], m[8], m[13], m[18]};
    glUniformMatrix4fv(_shares, 1, GL_FALSE, columns);
    glUniform4f(_program.a, m[4], m[9], m[14], m[19]);
    _batch->pass(_program, slot->page->sheet, placeOf(*slot), to);
    _batch->aim(before);
    glDeleteFramebuffers(1, &target.frame);
    return made;
}

}  // namespace tilvora
