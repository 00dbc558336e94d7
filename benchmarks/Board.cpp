#include <cstdlib>
#include <stdexcept>

#include "base/Single.h"
#include "base/Time.h"
#include "benchmarks/Figure.h"
#include "device/Desktop.h"
#include "device/Touches.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/screens/ScreenManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/Dealer.h"
#include "logic/rules/Sets.h"

using namespace tilvora;

namespace {

/// The board in a window that nobody sees, with a full rack and 60 tiles on the table.
class Board {
public:
    Board() {
        constexpr double LONGEST = 30;  // seconds
        SizeManager::i().onResize_NEW();
        ScreenManager::i().build();
        ScreenManager::i().updateScreen(ScreenState::SCREEN_GAME);
        TilesContainer& board = TilesContainer::i();
        board.art.prepare();
        for (const double start = time().now(); !board.art.isReady();) {
            loop().turn();
            if (time().now() - start > LONGEST) throw std::runtime_error("The tiles' art does not come");
        }
        for (int row = 0; row < 5; ++row) {
            for (int number = 1; number <= 12; ++number) {
                const int column = number - 1 + (number - 1) / 4;
                table.insertAt(tileOf(row % 4, number, 1 + row / 4), {column, row + 1});
            }
        }
        for (int i = 0; i < 14; ++i) rack.insertAt(tileOf(i % 4, 1 + i % 13, 2), {i, i % 2});
        board.drawTiles(Side::Rack, rack);
        board.drawTiles(Side::Table, table);
        _desktop.stage->drawNow();
    }
    ~Board() { Singles::takeDown(); }

    WindowStage& stage() { return *_desktop.stage; }
    Matrix rack = Matrix::rack(), table = Matrix::table();

private:
    static WindowOptions hidden() {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        return {.width = 1280, .height = 720};
    }
    Desktop _desktop{{}, hidden()};
};

/// A tile is held over the table, and the finger goes on.
struct HeldTile {
    explicit HeldTile(Board&) {
        place = TilesContainer::i().boxOf(Side::Rack, {3, 1}).centre();
        touch().down(place);
        place = TilesContainer::i().boxOf(Side::Table, {15, 3}).centre();
    }
    void move() {
        place.x += place.x < 900 ? 3 : -300;
        touch().move(place);
    }
    Point place;
};

}  // namespace

/// What a finger's move costs while a tile is held over the table, without the frame.
FIGURE(drag_ms, "ms") {
    Board board;
    HeldTile held(board);
    return nanosecondsFor([&] { held.move(); }) / 1e6;
}

/// And with the frame that shows it.
FIGURE(drag_frame_ms, "ms") {
    Board board;
    HeldTile held(board);
    return nanosecondsFor([&] {
               held.move();
               board.stage().drawNow();
           }) /
           1e6;
}

/// Which sets lie on the table, as it is asked after each drop.
FIGURE(drop_ms, "ms") {
    Board board;
    std::vector<Sequence> sequences;
    return nanosecondsFor([&] { scan(board.table, sequences); }) / 1e6;
}
