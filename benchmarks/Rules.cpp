#include "benchmarks/Figure.h"
#include "logic/rules/Dealer.h"
#include "logic/rules/RackSort.h"
#include "logic/rules/Sets.h"

using namespace tilvora;

namespace {

/// Every cell taken: 4 runs of 5 and an odd tile in each row.
Matrix fullTable() {
    Matrix table = Matrix::table();
    for (int row = 0; row < table.height(); ++row) {
        for (int column = 0; column < table.width(); ++column)
            table.insertAt(column % 6 == 5 ? Tile{} : tileOf(row % 4, column % 6 + 3, row / 4 + 1), {column, row});
    }
    return table;
}

}  // namespace

/// A full table cut into sets with their points.
FIGURE(scan_us, "us") {
    const Matrix table = fullTable();
    std::vector<Sequence> sequences;
    return nanosecondsFor([&] { scan(table, sequences); }) / 1000;
}

/// A rack of 30 tiles with jokers, sorted by colour.
FIGURE(sort_us, "us") {
    Random random(5);
    std::vector<Tile> tiles = allTiles();
    random.shuffle(tiles);
    Matrix rack = Matrix::rack();
    rack.insertAt(jokerOf(1), {0, 0});
    rack.insertAt(jokerOf(2), {0, 1});
    for (size_t i = 0; i < 28; ++i) {
        if (!tiles[i].isJoker()) rack.insertAt(tiles[i], *rack.freeCell());
    }
    return nanosecondsFor([&] { sortByColor(rack); }) / 1000;
}
