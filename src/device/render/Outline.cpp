/*
 * Turns a rectangle under a matrix into an outline with straight edges, and cuts shapes down to
 * it. An outline made inside another is cut by it at once, so the innermost one stands for them
 * all. Corners carry their place on the sheet and their colour through the cutting, mixed anew
 * wherever an edge is crossed.
 */
#include "device/render/Outline.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

namespace {

Batch::Corner between(const Batch::Corner& a, const Batch::Corner& b, float part) {
    const auto mixed = [part](float from, float to) { return from + (to - from) * part; };
    Batch::Corner result{mixed(a.x, b.x), mixed(a.y, b.y), mixed(a.u, b.u), mixed(a.v, b.v), 0};
    // Each byte is mixed alone, so none spills into the next: 0 and 255 at 0.25 give 64.
    for (int shift = 0; shift < 32; shift += 8) {
        const auto from = static_cast<float>(a.colour >> shift & 255), to = static_cast<float>(b.colour >> shift & 255);
        result.colour |= static_cast<uint32_t>(std::lround(mixed(from, to))) << shift;
    }
    return result;
}

}  // namespace

Outline::Outline(const Affine& matrix, const Rect& rect, const Outline* outer)
    : _box(matrix.apply(rect)), _isUpright(matrix.b == 0 && matrix.c == 0) {
    for (const Point corner : {Point{rect.x, rect.y}, Point{rect.right(), rect.y}, Point{rect.right(), rect.bottom()},
                               Point{rect.x, rect.bottom()}}) {
        const Point place = matrix.apply(corner);
        _corners.push_back({static_cast<float>(place.x), static_cast<float>(place.y), 0, 0, 0});
    }
    // Mirroring turns the corners' direction round, and `cut` would then take the inside for the
    // outside.
    if (matrix.a * matrix.d < matrix.b * matrix.c) std::ranges::reverse(_corners);  // mirrored
    if (_box.isEmpty()) _corners.clear();
    if (!outer) return;
    _corners = outer->cut(std::move(_corners));
    // Only a bound: with turned outlines it can be larger than the shape that is left.
    _box = _box.intersected(outer->_box);
    _isUpright = _isUpright && outer->_isUpright;
}

// Cuts by one edge after another; each edge gets what the last one left.
std::vector<Batch::Corner> Outline::cut(std::vector<Batch::Corner> shape) const {
    std::vector<Batch::Corner> left;
    if (isEmpty()) return left;
    for (size_t i = 0; i < _corners.size() && !shape.empty(); ++i) {
        const Batch::Corner &from = _corners[i], &to = _corners[(i + 1) % _corners.size()];
        const auto inside = [&](const Batch::Corner& corner) {  // how far, times the edge's length
            return (to.x - from.x) * (corner.y - from.y) - (to.y - from.y) * (corner.x - from.x);
        };
        left.clear();
        // Starting from the last corner includes the edge that closes the shape.
        const Batch::Corner* last = &shape.back();
        float lastInside = inside(*last);
        for (const Batch::Corner& corner : shape) {
            const float now = inside(corner);
            // The signs differ here, so the divisor is never 0. From 3 inside to 1 outside, the
            // crossing lies at 3 / (3 + 1) = 0.75 of the way.
            if ((now >= 0) != (lastInside >= 0))
                left.push_back(between(*last, corner, lastInside / (lastInside - now)));
            if (now >= 0) left.push_back(corner);
            last = &corner;
            lastInside = now;
        }
        shape.swap(left);
    }
    return shape;
}

}  // namespace tilvora
