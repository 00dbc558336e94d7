/*
 * Lends targets of exactly the size asked for and keeps those that come back, within a limit of
 * area and number; beyond that number the oldest spare is freed.
 */
#include "device/render/SpareTargets.h"

#include <algorithm>

namespace tilvora {

namespace {
constexpr size_t MOST = 24;       // of eight sizes; 6 MB at most
constexpr int LARGEST = 1 << 16;  // pixels
}  // namespace

SpareTargets::~SpareTargets() {
    for (gl::Target& target : _spare) gl::freeTarget(target);
}

gl::Target SpareTargets::take(int width, int height) {
    const auto found = std::ranges::find_if(
        _spare, [&](const gl::Target& target) { return target.sheet.width == width && target.sheet.height == height; });
    if (found == _spare.end()) return gl::makeTarget(width, height);
    const gl::Target target = *found;
    // Once off the list it can't be lent twice, and the destructor leaves it to whoever holds it.
    _spare.erase(found);
    return target;
}

void SpareTargets::giveBack(gl::Target target) {
    if (target.sheet.width * target.sheet.height > LARGEST) return gl::freeTarget(target);
    _spare.push_back(target);
    if (_spare.size() <= MOST) return;
    gl::freeTarget(_spare.front());
    _spare.erase(_spare.begin());
}

}  // namespace tilvora
