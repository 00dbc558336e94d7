#include <stdexcept>

#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "device/Touches.h"
#include "game/board/TilesContainer.h"
#include "logic/rules/Sets.h"

using namespace tilvora;

namespace {

/// In a window that nobody sees, with 60 tiles on the table.
struct Board {
    Desktop desktop{{}, hiddenWindow()};
    GameTable game{60};
};

/// A tile is held over the table, and the finger goes on.
struct HeldTile {
    explicit HeldTile(Board& board) {
        place = TilesContainer::i().boxOf(Side::Rack, {3, 1}).centre();
        touch().down(place);
        place = TilesContainer::i().boxOf(Side::Table, {15, 3}).centre();
        const auto tile = TilesContainer::i().stock.find(board.game.rack.getFrom({3, 1}));
        const double before = tile->x();
        move();
        if (tile->x() == before) throw std::runtime_error("The tile is not held");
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
               board.desktop.stage->drawNow();
           }) /
           1e6;
}

/// Which sets lie on the table, as it is asked after each drop.
FIGURE(drop_ms, "ms") {
    Board board;
    std::vector<Sequence> sequences;
    return nanosecondsFor([&] { scan(board.game.table, sequences); }) / 1e6;
}
