#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "device/Geometry.h"
#include "device/art/Drawing.h"

namespace tilvora {

/// A named part of a symbol as it will stand in the tree, in stage units.
struct ArtPart {
    std::string name;  // none for the drawings between the named parts
    Point place;
    double alpha = 1;
    bool isVisible = true;
    std::vector<ArtPart> children;

    int picture = -1;                             // its number among the drawings; -1 for a container
    Rect box;                                     // of the picture's shapes, painted or not, or of the whole symbol
    std::optional<std::array<double, 4>> slices;  // of the picture
};

enum class Flat { No, Yes };

/// Takes a piece of the file apart and adds what has to be drawn to `drawings`, with so many pixels for a unit.
/// `Flat::Yes` makes it one picture.
ArtPart plan(const SymbolFile& file, const Piece& root, const Piece& piece, Flat flat, double density,
             std::vector<Drawing>& drawings);

}  // namespace tilvora
