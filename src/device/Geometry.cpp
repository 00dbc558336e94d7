/*
 * Does the arithmetic of affine maps: boxes through a map, two maps in one, and the way back.
 */
#include "device/Geometry.h"

namespace tilvora {

Rect Affine::apply(const Rect& rect) const {
    if (b == 0 && c == 0) {  // the usual case: nothing is turned
        const double x = a * rect.x + tx, y = d * rect.y + ty, width = a * rect.width, height = d * rect.height;
        // A mirroring scale gives a negative size, so the corner moves: x = 1 and width 3 under a
        // = -2 become -2 and -6, then -8 and 6.
        return {width < 0 ? x + width : x, height < 0 ? y + height : y, width < 0 ? -width : width,
                height < 0 ? -height : height};
    }
    const Point corners[] = {apply(Point{rect.x, rect.y}), apply(Point{rect.right(), rect.y}),
                             apply(Point{rect.x, rect.bottom()}), apply(Point{rect.right(), rect.bottom()})};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [top, bottom] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, top, right - left, bottom - top};
}

Affine Affine::operator*(const Affine& inner) const {
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
}

Affine Affine::inverted() const {
    // Must come before the division, as the determinant is 0 here.
    if (isFlat()) return {0, 0, 0, 0, 0, 0};
    const double area = a * d - b * c;
    return {d / area, -b / area, -c / area, a / area, (c * ty - d * tx) / area, (b * tx - a * ty) / area};
}

}  // namespace tilvora
