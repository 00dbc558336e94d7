#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "device/Geometry.h"

namespace tilvora {

/// A named part of a symbol: its own drawings and the named parts in it, in the order of painting.
/// It is read once from its file; whoever takes a symbol gets a copy and may change place, size and visibility.
struct Piece {
    /// Drawings without a name that stand side by side.
    struct Strokes {
        std::string svg;
        Rect box;  // in the piece's own units, whether painted or not
    };
    struct Item {
        std::optional<Strokes> strokes;  // or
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

/// A symbol's file: its parts, and the shapes and colours that they share.
struct SymbolFile {
    std::unique_ptr<Piece> root;
    Rect box;                                        // of the symbol, as its maker gave it
    Rect drawn;                                      // of what is in it
    std::map<std::string, std::string> definitions;  // by id

    /// Of a copy of the symbol: as its maker gave it, but for what changed parts reach farther out or less far.
    Rect boxOf(const Piece& copy) const;

    /// None when there is no such file or it cannot be read.
    static std::shared_ptr<const SymbolFile> read(const std::string& name);
};

/// One picture to be drawn: a document whose units are pixels.
struct Drawing {
    std::string svg;  // all but the first element, which says what part of it is shown
    Rect box;         // in pixels, all that can be painted
    Point origin;     // in pixels, where the part has its own
};

/// The strokes of a piece, or a whole piece with all in it; `ancestors` from the root down, the matrix from own units
/// to pixels.
Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece::Strokes& strokes,
                  const Affine& toPixels);
Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece& piece,
                  const Affine& toPixels);

}  // namespace tilvora
