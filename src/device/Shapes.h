#pragma once

#include <optional>
#include <vector>

#include "device/Node.h"
#include "device/Painter.h"

namespace tilvora {

/// A rectangle from its origin, with a colour for each corner.
class ColourBox : public Node {
public:
    explicit ColourBox(Size size, Colour colour = {}) : ColourBox(size, {colour, colour, colour, colour}) {}
    ColourBox(Size size, const Painter::Corners& corners) : _size(size), _corners(corners) {}

    void setSize(Size size);
    void setColour(Colour colour) { setCorners({colour, colour, colour, colour}); }
    void setCorners(const Painter::Corners& corners);

protected:
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }
    void paint(Painter& painter) const override { painter.box(contentBox(), _corners); }

private:
    Size _size;
    Painter::Corners _corners;
};

/// A rectangle with a fill, a border inside it, or both.
class BorderBox : public Node {
public:
    struct Border {
        double width = 1;
        Colour colour;
    };
    BorderBox(Size size, std::optional<Colour> fill, std::optional<Border> border)
        : _size(size), _fill(fill), _border(border) {}

protected:
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }
    void paint(Painter& painter) const override;

private:
    Size _size;
    std::optional<Colour> _fill;
    std::optional<Border> _border;
};

/// Any number of rectangles as one node. Those one unit wide or high are lines: equally thick at any size, and
/// never lost.
class Boxes : public Node {
public:
    struct Box {
        Rect place;
        Colour colour;
    };
    explicit Boxes(std::vector<Box> boxes = {}) : _boxes(std::move(boxes)) {}

protected:
    Rect contentBox() const override;
    void paint(Painter& painter) const override;

private:
    std::vector<Box> _boxes;
};

}  // namespace tilvora
