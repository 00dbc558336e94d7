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
    /// Keeps the corners when the node is stretched: the widths left, top, right and bottom, in own units.
    void setSlices(double left, double top, double right, double bottom);

protected:
    Rect contentBox() const override;
    void paint(Painter& painter) const override;

private:
    Texture _texture;
    Point _origin;
    Size _size;
    std::array<double, 4> _slices{};
};

}  // namespace tilvora
