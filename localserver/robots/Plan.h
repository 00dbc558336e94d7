#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "localserver/robots/OpenRuns.h"
#include "logic/rules/Tile.h"

// Which tiles go to runs and which to groups, so that all of the table and the best of the rack make sets.
namespace tilvora::localserver {

constexpr int COLOURS = 4, NUMBERS = 13, LARGEST_GROUP = 4;

/// For each tile value; 0 is the joker.
template <class T>
using ByValue = std::array<T, Tile::LARGEST + 1>;
/// How many tiles of each value there are.
using Counts = ByValue<int8_t>;

/// What a layout is worth: for each tile that leaves the rack, for each of its points, and for each pair of neighbours
/// on the table that stays one. Each counts before the next one.
struct Aims {
    int tile = 1 << 20, point = 1 << 10, neighbour = 1;
    /// What a tile is worth that leaves the rack.
    int worthOf(int number) const { return tile + number * point; }
};

struct Task {
    Counts table{}, rack{};
    ByValue<int8_t> linked{};   // tiles that continue a run of the table
    ByValue<int8_t> grouped{};  // tiles in its groups
    Aims aims;
};

struct Plan {
    struct Use {
        int inRuns = 0;  // with jokers
        int jokers = 0;  // of them, in place of this tile
        int inGroups = 0;
    };
    ByValue<Use> uses{};
    int spareJokers = 0;
};

/// None when the table's tiles make no valid sets, or when some tile is there more than twice.
std::optional<Plan> planFor(const Task& task);

/// Groups that so many tiles of one number make, and the jokers that they need. `isTwice`: some colour is there twice.
constexpr int groupsOf(int tiles, bool isTwice) {
    return tiles == 0 ? 0 : std::max(isTwice ? 2 : 1, (tiles + LARGEST_GROUP - 1) / LARGEST_GROUP);
}
constexpr int groupJokers(int tiles, bool isTwice) {
    return std::max(0, groupsOf(tiles, isTwice) * SMALLEST_SET - tiles);
}

}  // namespace tilvora::localserver
