#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/Single.h"
#include "game/board/BigTable.h"
#include "game/board/Drag.h"
#include "game/board/Finale.h"
#include "game/board/SetFrames.h"
#include "game/board/TileStock.h"
#include "game/board/TileWays.h"
#include "logic/rules/LaidSets.h"
#include "ui/layout/CellGrids.h"
#include "ui/views/RackView.h"

namespace tilvora {

/// The board: all tiles on rack and table. It shows what the models say, and tells the controllers what a finger does.
class TilesContainer : public Owner, public EventSource, public Single<TilesContainer> {
public:
    using TilePtr = TileStock::TilePtr;

    TilesContainer();
    static TilesContainer& i() { return instance(); }

    /// The finger has let go. The move was played; an empty one means that the tiles went back.
    struct Released {
        Move move;
    };
    static constexpr EventType<Released> RELEASED{"tileContainerReleased"};
    /// A side was drawn anew or changed by a move.
    struct Drawn {
        Side side = Side::Rack;
    };
    static constexpr EventType<Drawn> DRAWN{"tileContainerDrawn"};
    /// The player has tried to lay a tile while somebody else is on turn, or the server plays for them.
    struct Refused {
        Side from = Side::Rack;
    };
    static constexpr EventType<Refused> REFUSED{"tileContainerRefused"};

    TileStock stock{{this, &TilesContainer::drawAll}};
    /// All tiles end, and with them a drag.
    void release();

    // What the models tell.
    void drawTiles(Side side, const Matrix& tiles, Entrance entrance = Entrance::Slide);
    void drawTilesMove(const Move& move);
    void addTiles(const std::vector<Matrix::Added>& tiles);
    /// The rack flies into the pool, and another one comes out of it.
    void disposeRackTiles();
    void drawTilesAfterReshuffle(const Matrix& rack);
    void resetTilesList(Side side);
    /// The game is over: what lies there stays until the result covers it.
    void clearSoon();

    /// A finger has lifted some.
    bool isHolding() const { return _drag != nullptr; }
    bool isHoldingOverTable() const { return _drag && _drag->isOverTable(); }
    /// Held tiles go back to where they belong; the rest of that touch is ignored.
    void dropAllTiles();
    /// Tiles can be lifted, or are only looked at.
    void enableTiles(bool isEnabled);
    void follow(const RackView& rack) { _rack = &rack; }
    /// The server plays for the player: their tiles can only be moved on the rack.
    bool isAutoPlay() const { return _rack && _rack->isAutoMode(); }

    // Where things are.
    /// Writes where the player on turn sits: tiles that they lay come from there. The seats set it.
    Callback<Rect> seatOnTurn;
    /// A rack with more tiles than there is room for has narrower ones.
    static CellGrid grid(Side side);
    /// The box round `count` neighbours in a row.
    Rect boxOf(Side side, Cell first, int count = 1) const;
    /// All tiles of the set, from left to right, when it can be lifted by this one; only the tile when not.
    std::vector<TilePtr> setEndingWith(const StarTile& tile) const;
    /// All tiles of those sets, in their order.
    std::vector<TilePtr> tilesOf(const std::vector<LaidSet>& sets) const;

    SetFrames frames;
    Finale finale;
    BigTable bigTable;

private:
    void drawAll();

    void onTile(const Touch& touch);
    void drop();
    void refuse(const Drop& drop, Side from);
    void play(const Move& move);
    /// Sends the tile to where the models have it now.
    void settle(StarTile& tile, Entrance entrance = Entrance::Slide);

    /// False when the finger holds it there already.
    bool put(StarTile& tile, Side side, Cell cell);
    void place(StarTile& tile, Side side, Cell cell, Entrance entrance, int number = 0);
    void onLanded(StarTile* tile, Entrance entrance);
    void hide(StarTile& tile);
    /// Removes the frames on the table that mark the tile with its neighbours.
    void leaveSet(const StarTile& tile);
    /// Takes away the frames, and the tiles that the models no longer have.
    void clear();
    void onInPool(StarTile* tile);
    Point placeOf(const StarTile& tile) const;
    /// Tiles that came or went may have changed the room for the others.
    void refitRack();
    void onTableSize();

    const RackView* _rack = nullptr;
    std::unique_ptr<Drag> _drag;
    bool _areEnabled = true;
    int _rackColumns = 0;  // as the tiles lie now
};

}  // namespace tilvora
