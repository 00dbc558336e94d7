#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "device/Geometry.h"

namespace tilvora {

/// A named part of a symbol: its own drawings and the named parts in it, in the order of painting.
/// It is read once from its file; whoever takes a symbol gets a copy and may change place, size and visibility.
struct Piece {
    /// Drawings without a name, painted one after the other.
    struct Strokes {
        std::string svg;
        Rect box;  // in the piece's own units, whether painted or not
    };
    struct Item {  // one of these
        std::optional<Strokes> strokes;
        std::unique_ptr<Piece> piece;
    };

    std::string name;
    Affine matrix;           // own units to the parent's
    std::string attributes;  // colours and lines that hold for all in it
    std::string clip;        // around all in it
    Rect clipBox;            // empty without a clip
    double alpha = 1;
    bool isVisible = true;
    std::vector<Item> items;

    std::optional<std::array<double, 4>> slices;  // left, top, right, bottom: what a stretch leaves alone
    Size stretched;                               // the size that a sliced piece is stretched to; 0 leaves it

    std::unique_ptr<Piece> copy() const;
    /// The named parts directly in it.
    Piece* child(std::string_view name);
    /// Everything in it in its own units, before a stretch.
    Rect naturalBox() const;
    Rect box() const;
    /// Drawn as one picture, whatever it holds.
    bool isFlat() const;
};

}  // namespace tilvora
