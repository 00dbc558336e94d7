#pragma once

#include <optional>
#include <span>
#include <vector>

#include "localserver/robots/Plan.h"
#include "logic/rules/Sets.h"

namespace tilvora::localserver {

/// From left to right. Only the values count, since both copies of a tile are worth the same.
using TileSet = std::vector<Tile>;

/// All sets of the table after a turn: its tiles, and as many as possible of the rack. None when a joker of the table
/// finds no place any more, or when the tiles are none of one game.
std::optional<std::vector<TileSet>> arrange(std::span<const TileSet> table, const Counts& rack, const Aims& aims = {});

/// Adds a tile at an end of a set; false when it fits nowhere.
bool addTile(std::span<TileSet> sets, Tile tile);

Counts countsOf(std::span<const TileSet> sets);

}  // namespace tilvora::localserver
