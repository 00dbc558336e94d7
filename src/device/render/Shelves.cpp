/*
 * Cuts a page into shelves as places are taken, and joins them again as places come back. A free
 * shelf is cut to the height asked for, and the rest stays free below it. A place must come back
 * with the width it was taken with; its y alone finds the shelf.
 */
#include "device/render/Shelves.h"

#include <algorithm>
#include <utility>

namespace tilvora {

std::optional<Shelves::Place> Shelves::take(int width, int height) {
    // The lowest shelf that is high enough and not wasteful; else a part of the lowest free one.
    auto best = _shelves.end();
    for (auto shelf = _shelves.begin(); shelf != _shelves.end(); ++shelf) {
        // A free shelf may be higher, as it is cut below. For a height of 20, one in use may have
        // up to 20 + 5 + 8 = 33.
        const bool fits = shelf->height >= height && (isFree(*shelf) || shelf->height <= height + height / 4 + 8) &&
                          std::ranges::any_of(shelf->gaps, [=](const Gap& gap) { return gap.width >= width; });
        // False comes before true: shelves in use go first, whatever their height.
        const auto order = [this](const Shelf& each) { return std::pair(isFree(each), each.height); };
        if (fits && (best == _shelves.end() || order(*shelf) < order(*best))) best = shelf;
    }
    if (best == _shelves.end()) return std::nullopt;
    if (isFree(*best) && best->height > height) {
        const Shelf rest{best->y + height, best->height - height, best->gaps};
        best->height = height;
        // Inserting may move the shelves in memory, so best comes from its result.
        best = _shelves.insert(best + 1, rest) - 1;
    }
    const auto gap = std::ranges::find_if(best->gaps, [=](const Gap& each) { return each.width >= width; });
    const Place place{gap->x, best->y};
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0) best->gaps.erase(gap);
    return place;
}

void Shelves::giveBack(Place place, int width) {
    auto shelf = std::ranges::find(_shelves, place.y, &Shelf::y);
    auto next = std::ranges::find_if(shelf->gaps, [=](const Gap& gap) { return gap.x > place.x; });
    next = shelf->gaps.insert(next, {place.x, width});
    const auto join = [&](auto left, auto right) {
        if (left->x + left->width != right->x) return right;
        left->width += right->width;
        return shelf->gaps.erase(right) - 1;
    };
    if (next != shelf->gaps.begin()) next = join(next - 1, next);
    if (next + 1 != shelf->gaps.end()) join(next, next + 1);

    // Free neighbours become one, so that pictures of any height find room again.
    if (!isFree(*shelf)) return;
    if (shelf != _shelves.begin() && isFree(*(shelf - 1))) --shelf;
    // Free heights of 10, 20 and 30 in a row become one of 60.
    while (shelf + 1 != _shelves.end() && isFree(*(shelf + 1))) {
        shelf->height += (shelf + 1)->height;
        _shelves.erase(shelf + 1);
    }
}

}  // namespace tilvora
