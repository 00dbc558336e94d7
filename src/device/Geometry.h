#pragma once

#include <algorithm>

namespace tilvora {

struct Point {
    double x = 0, y = 0;
    bool operator==(const Point&) const = default;
};

struct Size {
    double width = 0, height = 0;
    bool operator==(const Size&) const = default;
};

struct Rect {
    double x = 0, y = 0, width = 0, height = 0;

    double right() const { return x + width; }
    double bottom() const { return y + height; }
    Point centre() const { return {x + width / 2, y + height / 2}; }
    bool isEmpty() const { return !(width > 0 && height > 0); }
    bool contains(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
    /// The part that both cover; empty when they do not meet.
    Rect intersected(const Rect& other) const {
        const double left = std::max(x, other.x), top = std::max(y, other.y);
        const double width = std::min(right(), other.right()) - left, height = std::min(bottom(), other.bottom()) - top;
        return width > 0 && height > 0 ? Rect{left, top, width, height} : Rect{};
    }
    /// The smallest one around both; an empty one adds nothing.
    Rect united(const Rect& other) const {
        if (isEmpty()) return other;
        if (other.isEmpty()) return *this;
        const double left = std::min(x, other.x), top = std::min(y, other.y);
        return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
    }
    bool operator==(const Rect&) const = default;
};

/// x' = a x + c y + tx, y' = b x + d y + ty.
struct Affine {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    /// The box around the rectangle's four corners.
    Rect apply(const Rect& rect) const;
    /// First `inner`, then this one.
    Affine operator*(const Affine& inner) const;
    /// Scaled to a line or a point: nothing of it is seen or touched.
    bool isFlat() const { return a * d - b * c == 0; }
    /// What is flat cannot be undone: then all points come from the origin.
    Affine inverted() const;
    bool operator==(const Affine&) const = default;
};

}  // namespace tilvora
