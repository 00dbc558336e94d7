/*
 * Paints plain rectangles, and reports a change of content only when a setter brings a new value.
 */
#include "device/Shapes.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

void ColourBox::setSize(Size size) {
    if (size == _size) return;
    _size = size;
    contentChanged();
}

void ColourBox::setCorners(const Painter::Corners& corners) {
    if (corners == _corners) return;
    _corners = corners;
    contentChanged();
}

void BorderBox::paint(Painter& painter) const {
    const Rect box = contentBox();
    if (_fill) painter.box(box, *_fill);
    if (!_border) return;
    // The border takes at most half of the shorter side: 3 wide in a box of 10 by 4 becomes 2, and
    // `between` 0. The side bars leave out the corners, so a translucent colour is not laid twice
    // there.
    const double width = std::min({_border->width, box.width / 2, box.height / 2});
    const double between = box.height - 2 * width;
    painter.box({0, 0, box.width, width}, _border->colour);
    painter.box({0, box.height - width, box.width, width}, _border->colour);
    painter.box({0, width, width, between}, _border->colour);
    painter.box({box.width - width, width, width, between}, _border->colour);
}

Rect Boxes::contentBox() const {
    Rect all;
    for (const Box& box : _boxes) all = all.united(box.place);
    return all;
}

void Boxes::paint(Painter& painter) const {
    const double density = painter.density();
    // A whole number of pixels, at least one, in units: density 1.5 gives 2 / 1.5 = 1.33 units,
    // density 0.4 gives 1 / 0.4 = 2.5.
    const double line = std::max(1.0, std::round(density)) / density;
    for (const auto& [place, colour] : _boxes) {
        const double width = place.width == 1 ? line : place.width, height = place.height == 1 ? line : place.height;
        painter.box({place.x, place.y, width, height}, colour);
    }
}

}  // namespace tilvora
