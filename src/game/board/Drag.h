#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "device/Touch.h"
#include "game/board/StarTile.h"
#include "logic/rules/Drop.h"

namespace tilvora {

class TilesContainer;

/// What a finger has lifted: a tile or, after a long press on the last one of a set, the whole set. The board ends it
/// by a drop, or because the tiles belong elsewhere by now; then it settles all of them.
class Drag : public Owner {
public:
    using TilePtr = std::shared_ptr<StarTile>;

    Drag(TilesContainer& board, const TilePtr& tile, const Touch& touch);
    ~Drag();

    void follow(const Touch& touch);
    /// What comes of it when the finger lets go here.
    Drop drop() const;
    /// The table has got another size.
    void refit();

    /// From left to right. The finger holds the last one.
    const std::vector<TilePtr>& tiles() const { return _tiles; }
    bool holds(const StarTile& tile) const;
    bool isOverTable() const { return _isOverTable; }

private:
    HeldTiles held() const;
    /// The side on which most of the held tile lies, or the table when it would still land in its outermost cells.
    std::optional<Side> side() const;
    /// Of the leftmost tile, if they landed on that side; it may lie outside the grid.
    Cell firstCell(Side side) const;
    bool fitsTable() const;
    StarTile& last() const { return *_tiles.back(); }
    int count() const { return static_cast<int>(_tiles.size()); }
    /// Whoever taps may move a little, which moves no tile.
    bool isTap() const;
    void detectLongPress();
    void lift(const std::vector<TilePtr>& set);
    void lineUp();
    void overTable(bool isOver);
    void showTarget();

    TilesContainer& _board;
    std::vector<TilePtr> _tiles;
    Point _pressed, _finger;  // where the finger came down, and where it is
    double _since;            // seconds on the clock
    bool _isOverTable = false, _isAboveFinger = false, _hasMoved = false, _isFar = false;
};

}  // namespace tilvora
