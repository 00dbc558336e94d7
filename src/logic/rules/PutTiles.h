#pragma once

#include <vector>

#include "logic/rules/Matrix.h"

namespace tilvora {

/// The sets that stand ready on a rack.
struct ReadySets {
    int count = 0, points = 0;
};
ReadySets readySets(const Matrix& rack);

/// Lays at most so many of them on the table, a move for each, as one reads the rack. A set that finds no place stays
/// and does not count.
std::vector<Move> putTiles(const Matrix& rack, Matrix table, int most);

}  // namespace tilvora
