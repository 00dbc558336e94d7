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

    /// Adds the symbol, stretched for the screen. A tile stands in a place `width` wide, and `seen` of that is its
    /// frame; both in units of the design.
    static void drawArt(ArtPiece& art, double scale, double width, double seen);
    RoomTile(ArtPiece& art, const RoomType& room, int skill, Callback<> press);

    const RoomType room;
    bool isLocked() const { return _isLocked; }
    /// Time in this room counts for gifts. A locked tile does not say so.
    void showGifts(bool hasGifts);
    /// Adds something that moves to the room's picture, inside the frame and below the lock. The place is in units of
    /// the design.
    void addToPicture(const NodePtr& node, Point place);
    /// Grows from nothing to its size.
    void growIn(double delay);

private:
    /// The room's own, or that of the ordinary rooms until it is drawn. The others go.
    NodePtr keepPicture();
    void writeName(const Node& picture);
    void writePrices();
    void writeLock();

    NodePtr _art, _scene = std::make_shared<Node>();
    bool _isLocked;
};

}  // namespace tilvora
