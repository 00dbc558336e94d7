#pragma once

#include "device/Button.h"
#include "framework/RoomTypesManager.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// One room on home: its picture and name, what a game costs and brings, and a lock for players who are not so far yet.
class RoomTile : public Button {
public:
    static constexpr const char* SYMBOL = "obj_menu_Item";
    static constexpr double WIDTH = 660, HEIGHT = 480;  // in the design

    /// Adds the symbol. `width` is that of its place and `seen` that of the tile on it, in units of the design; what
    /// they differ from that one's is landscape.
    static void drawArt(ArtPiece& art, double scale, double width, double seen);
    RoomTile(ArtPiece& art, const RoomType& room, int skill, Callback<> press);

    const RoomType room;
    bool isLocked() const { return _isLocked; }
    /// Time in this room counts for gifts. A locked tile does not say so.
    void showGifts(bool hasGifts);
    /// What moves there, inside the frame and below the lock. The place is the design's.
    void addToPicture(const NodePtr& node, Point place);
    /// From nothing to its size.
    void growIn(double delay);

private:
    void writeName();
    void writePrices();
    void writeLock();

    NodePtr _art, _scene = std::make_shared<Node>();
    bool _isLocked;
};

}  // namespace tilvora
