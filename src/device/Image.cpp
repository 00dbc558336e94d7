#include "device/Image.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "device/Painter.h"

namespace tilvora {

namespace {

/// A part of the box in one direction, and what it shows of the texture.
struct Span {
    double start, length, texel, texels;
};

/// The node's own scale stretches the middle only: the edges are drawn as much smaller as it makes them larger.
std::array<Span, 3> cut(double start, double length, double first, double last, double scale, int texels) {
    const double shrunk = scale != 0 ? 1 / std::abs(scale) : 1, dense = texels / length;
    const double fit = std::min(1.0, length / ((first + last) * shrunk)) * shrunk;
    const double from = first * fit, to = length - last * fit;
    const double fromTexel = first * dense, toTexel = texels - last * dense;
    // Half a texel inside, so that the edges do not shine into what is stretched.
    const double inset = std::clamp((toTexel - fromTexel) / 2, 0.0, 0.5);
    return {{{start, from, 0, fromTexel},
             {start + from, to - from, fromTexel + inset, toTexel - fromTexel - 2 * inset},
             {start + to, length - to, toTexel, texels - toTexel}}};
}

}  // namespace

Image::Image(Texture texture, Point origin, std::optional<Size> size)
    : _texture(std::move(texture)),
      _origin(origin),
      _size(size.value_or(Size{double(_texture.width()), double(_texture.height())})) {}

void Image::setTexture(Texture texture) {
    if (texture == _texture) return;
    _texture = std::move(texture);
    contentChanged();
}

void Image::setTexture(Texture texture, const Rect& box) {
    _texture = std::move(texture);
    _origin = {-box.x, -box.y};
    _size = {box.width, box.height};
    contentChanged();
}

void Image::setSlices(double left, double top, double right, double bottom) {
    _slices = {left, top, right, bottom};
    contentChanged();
}

Rect Image::pictureBox() const {
    return {-_origin.x, -_origin.y, _size.width, _size.height};
}

void Image::onDestroyed() {
    _texture = {};
}

void Image::paint(Painter& painter) const {
    if (!_texture) return;
    const Rect box = pictureBox();
    const bool isStretched = std::abs(scaleX()) != 1 || std::abs(scaleY()) != 1;
    if (!isStretched || _slices == std::array<double, 4>{}) return painter.image(_texture, box);

    const auto [left, top, right, bottom] = _slices;
    const auto columns = cut(box.x, box.width, left, right, scaleX(), _texture.width());
    const auto rows = cut(box.y, box.height, top, bottom, scaleY(), _texture.height());
    for (const Span& row : rows) {
        for (const Span& column : columns) {
            painter.image(_texture, {column.start, row.start, column.length, row.length},
                          {column.texel, row.texel, column.texels, row.texels});
        }
    }
}

}  // namespace tilvora
