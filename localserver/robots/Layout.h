#pragma once

#include <optional>
#include <span>
#include <vector>

#include "localserver/robots/Arrangement.h"
#include "logic/rules/Matrix.h"

namespace tilvora::localserver {

/// The moves that turn the table into these sets, in an order in which each cell is free when its tile comes. Sets stay
/// and grow where they lie as far as possible. Neighbours that go the same way move together. None when the table has
/// no room for the sets.
std::optional<std::vector<Move>> movesFor(const Matrix& table, const Matrix& rack, std::span<const TileSet> sets);

}  // namespace tilvora::localserver
