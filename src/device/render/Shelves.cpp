#include "device/render/Shelves.h"

#include <algorithm>

namespace tilvora {

std::optional<Shelves::Place> Shelves::take(int width, int height) {
    // The lowest shelf that is high enough and not wasteful.
    Shelf* best = nullptr;
    for (Shelf& shelf : _shelves) {
        const bool fits = shelf.height >= height && shelf.height <= height + height / 4 + 8 &&
                          std::ranges::any_of(shelf.gaps, [=](const Gap& gap) { return gap.width >= width; });
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    if (!best) {
        const int top = _shelves.empty() ? 0 : _shelves.back().y + _shelves.back().height;
        if (width > _width || top + height > _height) return std::nullopt;
        best = &_shelves.emplace_back(Shelf{top, height, {{0, _width}}});
    }
    const auto gap = std::ranges::find_if(best->gaps, [=](const Gap& each) { return each.width >= width; });
    const Place place{gap->x, best->y};
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0) best->gaps.erase(gap);
    ++_taken;
    return place;
}

void Shelves::giveBack(Place place, int width) {
    --_taken;
    const auto shelf = std::ranges::find(_shelves, place.y, &Shelf::y);
    auto next = std::ranges::find_if(shelf->gaps, [=](const Gap& gap) { return gap.x > place.x; });
    next = shelf->gaps.insert(next, {place.x, width});
    const auto join = [&](auto left, auto right) {
        if (left->x + left->width != right->x) return right;
        left->width += right->width;
        return shelf->gaps.erase(right) - 1;
    };
    if (next != shelf->gaps.begin()) next = join(next - 1, next);
    if (next + 1 != shelf->gaps.end()) join(next, next + 1);
    // Empty shelves at the bottom can become shelves of another height.
    while (!_shelves.empty() && _shelves.back().gaps.size() == 1 && _shelves.back().gaps[0].width == _width)
        _shelves.pop_back();
}

}  // namespace tilvora
