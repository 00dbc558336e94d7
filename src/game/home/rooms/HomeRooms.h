#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "device/Geometry.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

/// The way from home into a room: what the general controller is asked for.
struct RoomWay {
    std::string_view action;
    int category;
};
RoomWay wayInto(int category);

/// What home offers: the catalogue's rooms in their order, six at most. A practice room in front of them is for
/// beginners, who always find one there, and for players who would find nothing else.
std::vector<RoomType> roomsOfHome(const RoomTypesManager::Rooms& catalogue, int skill);
/// Names of the rooms that come so late in the catalogue that nobody finds them at home.
std::vector<std::string> roomsWithoutPlace(const RoomTypesManager::Rooms& catalogue);

/// The widest tile with which a row has room inside a length. `ratio` is the screen's width to its height.
double widthOfTile(double row, double ratio);
/// Where the tiles stand: rows of three in the middle of the band.
std::vector<Rect> placesOfTiles(size_t count, Size tile, const Rect& band, double ratio);

}  // namespace tilvora
