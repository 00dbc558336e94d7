/*
 * Gives a tile its starting look and tweens it to its goal, for flights from and to the pool and
 * for slides on the board. The flights stop older tweens of the tile themselves and return their
 * own, so that the caller can add a step for the landing. A slide returns nothing and leaves it to
 * its caller to stop older tweens and to make the tile opaque.
 */
#include "game/board/TileWays.h"

#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"

namespace tilvora {

namespace {

/// Beside the action panel's counter.
Point poolPoint() {
    return {0.92 * SizeManager::i().stageWidth, 0.295 * SizeManager::i().stageHeight};
}

}  // namespace

Tween flyIn(StarTile& tile, Point to, Entrance entrance, int number) {
    // Tile number 13 of a deal starts after 0.2 + 13 * 0.03 = 0.59 seconds and flies for 0.7
    // seconds.
    const double pause = entrance == Entrance::Dealt ? 0.03 : entrance == Entrance::Reshuffled ? 0.06 : 0.05;
    const double start = entrance == Entrance::Dealt ? 0.2 : 0;
    stopTweens(&tile);
    GameManager::i().verifyTilesHolderOnTop();
    tile.parent()->raise(tile.shared_from_this());
    tile.setPosition(poolPoint());
    tile.setScale(0.3);
    tile.setAlpha(0);
    return tween(&tile, 0.7)
        .delay(start + number * pause)
        .to({.x = to.x, .y = to.y, .scale = 1, .alpha = 1})
        .ease(Ease::Linear);
}

Tween flyOut(StarTile& tile, int number) {
    stopTweens(&tile);
    tile.isFlyingIn = false;
    const Point pool = poolPoint();
    return tween(&tile, 0.5)
        .delay(0.03 * number)
        .to({.x = pool.x, .y = pool.y, .scale = 0.2, .alpha = 0})
        .ease(Ease::SineIn);
}

void slide(StarTile& tile, Point to, Entrance entrance, double seenWidth) {
    double delay = 0;
    if (entrance == Entrance::FromSeat) {
        const bool isBig = SizeManager::i().isBigTableMode();
        Rect seat;
        TilesContainer::i().seatOnTurn(seat);
        tile.setPosition({seat.x + 0.4 * seat.width, seat.y + (isBig ? 0 : 0.8 * seat.height)});
        tile.parent()->raise(tile.shared_from_this());
        delay = isBig ? 0.1 : 0.15;
    } else {
        // The tile has its new size already: seen 60 wide and now 40, it starts at scale 1.5 and
        // shrinks to 1.
        tile.setScale(seenWidth / tile.tileSize().width);
    }
    const double seconds = entrance == Entrance::Shift ? 0.2 : entrance == Entrance::Sorted ? 0.3 : 0.35;
    tween(&tile, seconds).delay(delay).to({.x = to.x, .y = to.y, .scale = 1}).ease(Ease::Linear);
}

}  // namespace tilvora
