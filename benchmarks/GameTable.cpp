/*
 * Builds the game screen for benchmarks, filled with a fixed set of tiles. The constructor sets up
 * the screen and ties the buttons and the rack manager to a rack view, waits until four pieces of
 * art are ready, and only then lays the tiles and draws a first frame. Measurements that follow
 * thus start with this art loaded. The destructor takes down the view and then the singles.
 */
#include "benchmarks/GameTable.h"

#include <cstdlib>
#include <stdexcept>

#include "base/Time.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/screens/ScreenManager.h"
#include "game/seats/Seats.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"

namespace tilvora {

WindowOptions hiddenWindow() {
    // The last 0 keeps a driver that is already set in the environment.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    return {.width = 1280, .height = 720};
}

GameTable::GameTable(int onTable) {
    constexpr double LONGEST = 30;  // seconds
    SizeManager::i().onResize_NEW();
    ScreenManager::i().build();
    ScreenManager::i().updateScreen(ScreenState::SCREEN_GAME);
    TilesContainer& board = TilesContainer::i();
    _view = std::make_shared<Rack>();
    GameButtonsPanelStar::i().follow(*_view);
    RackManager::i().follow(*_view);
    for (ArtPiece* art : {&GameButtonsPanelStar::i().art, &board.stock.art, &RackManager::i().art, &Seats::i().art}) {
        art->prepare();
        // Each piece of art has its own 30 seconds, and the loop must turn for it to get ready.
        for (const double start = time().now(); !art->isReady(); loop().turn()) {
            if (time().now() - start > LONGEST) throw std::runtime_error("The game screen's art does not come");
        }
    }
    constexpr int RUN = 4, RUNS = 3, ROW = 16;  // tiles of a run, runs of a colour, tiles in a row
    for (int i = 0; i < onTable; ++i) {
        const int run = i / RUN, colours = run / RUNS, inRow = i % ROW;
        // Runs take the numbers 1 to 12, with an empty cell after each four tiles. For i = 50, run
        // is 12 and colours is 4: colour 0, number 3, deck 2, at column 2 of row 3.
        table.insertAt(tileOf(colours % 4, 1 + run % RUNS * RUN + i % RUN, 1 + colours / 4),
                       {inRow + inRow / RUN, i / ROW});
    }
    for (int i = 0; i < 8; ++i) rack.insertAt(tileOf(i % 4, 13, 1 + i / 4), {i, 0});
    // This is run 23 of the pattern above, the first that 92 tiles leave out; with more on the
    // table, tiles would be there twice.
    for (int i = 0; i < RUN; ++i) rack.insertAt(tileOf(3, 9 + i, 2), {i, 1});
    for (int16_t deck : {1, 2}) rack.insertAt({0, deck}, {5 + deck, 1});
    board.drawTiles(Side::Rack, rack);
    board.drawTiles(Side::Table, table);
    stage().drawNow();
}

GameTable::~GameTable() {
    _view->destroy();
    Singles::takeDown();
}

}  // namespace tilvora
