#include "benchmarks/Figure.h"
#include "localserver/robots/Robot.h"
#include "logic/rules/Dealer.h"

using namespace tilvora;
using namespace tilvora::localserver;

namespace {

constexpr int JOKERS_OF_A_RUSH = 4;  // the rooms with the most, and the hardest to think in

struct Position {
    Matrix table = Matrix::table(), rack = Matrix::rack();
};

/// A table from a robot's game, and other tiles in the rack, dealt anew each turn so that there is always much to find.
Position positionOf(size_t tableTiles, Random& random) {
    Position now;
    while (true) {
        std::vector<Tile> others = withoutTable(allTiles(JOKERS_OF_A_RUSH), now.table);
        random.shuffle(others);
        others.resize(static_cast<size_t>(random.whole(5, 20)));
        now.rack = Matrix::rack();
        for (const Tile& tile : others) now.rack.insertAt(tile, *now.rack.freeCell());
        if (now.table.tiles().size() >= tableTiles) break;
        now.table =
            playTurn({.table = now.table, .rack = now.rack, .hasMelded = true}, levelFor(HIGHEST_STRENGTH), random)
                .table;
    }
    std::vector<Sequence> sets;
    scan(now.table, sets);
    for (const Sequence& set : sets) {
        if (now.table.tiles().size() <= tableTiles) break;
        const int end = set.first.column + static_cast<int>(set.tiles.size());
        for (Cell cell = set.first; cell.column < end; ++cell.column) now.table.removeFrom(cell);
    }
    return now;
}

}  // namespace

/// The slowest of 100 turns of the strongest robot, with 60 tiles on the table and four jokers in the game.
FIGURE(robot_turn_ms, "ms") {
    constexpr size_t TABLE_TILES = 60;
    Random random(1);
    double slowest = 0;
    for (int i = 0; i < 100; ++i) {
        const Position now = positionOf(TABLE_TILES, random);
        const double seconds = medianSeconds(
            3, [] {},
            [&] {
                playTurn({.table = now.table, .rack = now.rack, .hasMelded = true}, levelFor(HIGHEST_STRENGTH), random);
            });
        slowest = std::max(slowest, seconds);
    }
    return slowest * 1000;
}
