#pragma once

#include <map>
#include <memory>

#include "game/board/StarTile.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The tiles of the game, one node for each, and copies for seats and windows. All have the look that the player chose.
/// They live on the game screen's layer for them, as long as the player is in a room.
class TileStock : public Owner {
public:
    using TilePtr = std::shared_ptr<StarTile>;

    /// `made` is called whenever the art was drawn and all tiles are there, unseen.
    explicit TileStock(Callback<> made) : _made(std::move(made)) {}

    ArtPiece art{"the tiles", this, &TileStock::drawArt, &TileStock::onArt};
    /// Null before the art is ready.
    TilePtr find(Tile tile) const;
    const std::map<Tile, TilePtr>& all() const { return _tiles; }
    /// Another copy, for a seat or a window; only while the art is ready. A tile without a value is blank.
    TilePtr makeTile(Tile tile);
    /// All tiles end, and their art goes.
    void release();

    /// See StarTile::changeTheme.
    void changeTilesTheme(const std::string& theme);

private:
    void drawArt();
    void onArt(bool isReady);
    void makeAll();

    Callback<> _made;
    std::map<Tile, TilePtr> _tiles;
    std::string _theme;
    size_t _jokers = 0;  // made so far: each has the next colour
};

}  // namespace tilvora
