#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "device/Geometry.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

/// The way from a tile of home into a room: what the general controller is asked for.
struct RoomWay {
    std::string_view name;  // of the room's kind
    int category;
    std::string_view action;
};
/// None for a kind that this program does not know.
const RoomWay* wayInto(std::string_view name);
RoomWay wayInto(int category);

/// What home offers: the catalogue's known rooms in their order, six at most. A practice room in front of them is for
/// beginners, who always find one there, and for players who would find nothing else.
std::vector<RoomType> roomsOfHome(const RoomTypesManager::Rooms& catalogue, int skill);

/// The widest tile with which a row has room inside a length. `ratio` is the screen's width to its height.
double widthOfTile(double row, double ratio);
/// Where the tiles stand: rows of three in the middle of the band.
std::vector<Rect> placesOfTiles(size_t count, Size tile, const Rect& band, double ratio);

}  // namespace tilvora
