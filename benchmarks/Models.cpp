/*
 * Measures what the logic's models cost when the table changes, through a single tile's move or
 * through the texts of a whole table and rack. Updates go into the models first, and a refresh
 * after them belongs to the timed work. Views that only count stand in for the game's own in the
 * first figure.
 */
#include "base/Platform.h"
#include "benchmarks/Figure.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "logic/model/TableModelEvent.h"
#include "logic/rules/Dealer.h"

using namespace tilvora;

namespace {

struct Models {
    // This body runs before the members are destroyed, so the singles come down while the platform
    // is still there.
    ~Models() { Singles::takeDown(); }
    ScriptedPlatform platform;
};

struct Views : Owner {
    Views() {
        models().table.listen(TableModelEvent::TILES_MOVE, this, &Views::onMove);
        models().game.listen(GameModelEvent::PASS_TURN, this, &Views::onTurn);
    }
    void onMove(Move& move) { seen += move.numOfMoves(); }
    void onTurn() { ++seen; }
    int seen = 0;
};

}  // namespace

/// A tile moves on the table, and the views hear of it and of a turn that waited.
FIGURE(move_us, "us") {
    Models state;
    // Declared after the state, the views are destroyed before the models they listen to.
    Views views;
    models().table.updateAllProperties(50, "7,1,3/3;");
    // The second move undoes the first, so every round starts with the tile at 3/3, as the text
    // above places it.
    Move there{{{7, 1, TABLE_TO_TABLE, {3, 3}, {9, 5}}}, {}}, back{{{7, 1, TABLE_TO_TABLE, {9, 5}, {3, 3}}}, {}};
    return nanosecondsFor([&] {
               models().table.updateTileMove(there);
               models().game.updatePassTurn("1");
               models().refresh();
               models().table.updateTileMove(back);
               models().game.updatePassTurn("2");
               models().refresh();
           }) /
           2000;
}

/// Table and rack from the texts of a full table.
FIGURE(table_view_us, "us") {
    Models state;
    Matrix table = Matrix::table(), rack = Matrix::rack();
    const std::vector<Tile> tiles = allTiles();
    for (size_t i = 0; i < tiles.size(); ++i) {
        // The first 80 tiles go to the table and the rest to the rack, each into a free cell,
        // which must exist since the result is used unchecked.
        Matrix& grid = i < 80 ? table : rack;
        grid.insertAt(tiles[i], *grid.freeCell());
    }
    // The matrices write the texts themselves, before the timing, so only the reading is measured.
    const std::string tableText = table.getMatrixAsString(), rackText = rack.getMatrixAsString();
    return nanosecondsFor([&] {
               models().table.updateAllProperties(0, tableText);
               models().rack.updateAllProperties(rackText, {});
               models().refresh();
           }) /
           1000;
}
