#pragma once

#include "device/Image.h"

namespace tilvora {

/// One picture of a symbol. Its box is that of its shapes, so that empty boxes for texts have one too.
class ArtPicture final : public Image {
public:
    ArtPicture(const Texture& texture, Point place, const Rect& box) : Image(texture, {-place.x, -place.y}), _box(box) {}

protected:
    Rect contentBox() const override { return _box; }
    Rect paintBox() const override { return texture() ? pictureBox() : Rect{}; }

private:
    Rect _box;
};

/// A whole symbol, as large as its maker meant it. Only its parts are touched.
class ArtFrame final : public Node {
public:
    explicit ArtFrame(const Rect& box) : _box(box) {}
    bool isHit(Point) const override { return false; }

protected:
    Rect contentBox() const override { return _box; }
    Rect paintBox() const override { return {}; }

private:
    Rect _box;
};

}  // namespace tilvora
