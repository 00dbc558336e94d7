#pragma once

#include "device/Image.h"
#include "device/art/DrawnArt.h"

namespace tilvora {

/// One picture of a symbol. Its box is that of its shapes, painted or not: an empty one marks the place of a text.
class ArtPicture final : public Image {
public:
    explicit ArtPicture(const Rect& box) : _box(box) {}

    /// Shows the picture, unless the owner has set another one since the last time.
    void show(const DrawnArt::Picture& picture) {
        if (texture() == _shown) setTexture(_shown = picture.texture, picture.box);
    }

protected:
    Rect contentBox() const override { return _box; }
    Rect paintBox() const override { return texture() ? pictureBox() : Rect{}; }

private:
    void onDestroyed() override {
        _shown = {};
        Image::onDestroyed();
    }

    Rect _box;
    Texture _shown;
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
