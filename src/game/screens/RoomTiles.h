#pragma once

#include "device/Node.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The six tiles of home, each the way into one kind of room.
class RoomTiles : public Node {
public:
    /// Adds the tile's symbol to the art of home.
    static void drawArt(ArtPiece& art);

    /// `band` lies between the bars; the tiles stand in its middle. They are not seen before they grow in.
    /// `onLeave` closes home: the player is on the way into a room.
    RoomTiles(ArtPiece& art, const Rect& band, Callback<> onLeave);

    void growIn();
};

}  // namespace tilvora
