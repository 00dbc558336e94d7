#pragma once

#include <string>
#include <vector>

#include "device/art/Piece.h"

namespace tilvora {

struct SymbolFile;

/// One picture to be drawn: a document whose units are pixels.
struct Drawing {
    std::string svg;  // all but the first element, which says what part of it is shown
    Rect box;         // in pixels, all that can be painted
    Point origin;     // in pixels: where the part's own lies
};

/// The strokes of a piece, or a whole piece with all in it; `ancestors` from the root down, the matrix from own units
/// to pixels.
Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece::Strokes& strokes,
                  const Affine& toPixels);
Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece& piece,
                  const Affine& toPixels);

/// The attribute that puts a group there, with a blank before it.
std::string matrixText(const Affine& matrix);

}  // namespace tilvora
