#pragma once

#include "device/Node.h"
#include "device/Texture.h"

namespace tilvora {

/// Shows a texture. The origin lies `origin` inside the picture; the size is the texture's unless it is given.
class Image : public Node {
public:
    explicit Image(Texture texture = {}, Point origin = {}, std::optional<Size> size = {});

    const Texture& texture() const { return _texture; }
    /// Another picture in the same box.
    void setTexture(Texture texture);
    /// Another picture and another box, in own units.
    void setTexture(Texture texture, const Rect& box);
    /// Keeps the corners when the node is stretched: the widths left, top, right and bottom, in own units.
    void setSlices(double left, double top, double right, double bottom);

protected:
    /// Where the picture is drawn; also the node's box unless a subclass says otherwise.
    Rect pictureBox() const;
    Rect contentBox() const override { return pictureBox(); }
    void paint(Painter& painter) const override;
    void onDestroyed() override;

private:
    Texture _texture;
    Point _origin;
    Size _size;
    std::array<double, 4> _slices{};
};

}  // namespace tilvora
