#pragma once

#include "logic/rules/Tile.h"

namespace tilvora {

/// Where the shown cells of a grid lie on the screen. A tile's place is its top left corner.
struct CellGrid {
    double x = 0, y = 0;  // of a tile in the first cell
    double columnStep = 1, rowStep = 1;
    double tileWidth = 1, tileHeight = 1;
    int columns = 0, rows = 0;

    double left(int column) const { return x + column * columnStep; }
    double top(int row) const { return y + row * rowStep; }
    /// The grid itself when it has that many columns, else one as wide with more and narrower ones.
    CellGrid withRoomFor(int count) const {
        if (count <= columns) return *this;
        CellGrid narrow = *this;
        narrow.columns = count;
        narrow.columnStep *= static_cast<double>(columns) / count;
        narrow.tileWidth *= static_cast<double>(columns) / count;
        return narrow;
    }
    /// The cell that a tile covers most; up to one step before the first cell still counts as the first. It may lie
    /// outside the grid.
    Cell at(double tileX, double tileY) const {
        return {static_cast<int>((tileX - x + tileWidth / 2) / columnStep),
                static_cast<int>((tileY - y + tileHeight / 2) / rowStep)};
    }
};

}  // namespace tilvora
