#include "device/Image.h"

#include <cmath>

#include "device/Painter.h"

namespace tilvora {

Image::Image(Texture texture, Point origin, std::optional<Size> size)
    : _texture(std::move(texture)),
      _origin(origin),
      _size(size.value_or(Size{double(_texture.width()), double(_texture.height())})) {}

void Image::setTexture(Texture texture) {
    if (texture == _texture) return;
    _texture = std::move(texture);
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

    // The node's own scale stretches the middle only: the edges are drawn as much smaller as it makes them larger.
    const double kx = std::abs(scaleX()) > 0 ? 1 / std::abs(scaleX()) : 1,
                 ky = std::abs(scaleY()) > 0 ? 1 / std::abs(scaleY()) : 1;
    const double px = _texture.width() / _size.width, py = _texture.height() / _size.height;
    const auto [left, top, right, bottom] = _slices;
    const double fitX = std::min(1.0, box.width / ((left + right) * kx)),
                 fitY = std::min(1.0, box.height / ((top + bottom) * ky));
    const double x[] = {box.x, box.x + left * kx * fitX, box.right() - right * kx * fitX, box.right()};
    const double y[] = {box.y, box.y + top * ky * fitY, box.bottom() - bottom * ky * fitY, box.bottom()};
    const double u[] = {0, left * px, _texture.width() - right * px, double(_texture.width())};
    const double v[] = {0, top * py, _texture.height() - bottom * py, double(_texture.height())};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            painter.image(_texture, {x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]},
                          {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]});
        }
    }
}

}  // namespace tilvora
