#pragma once

#include "device/Geometry.h"
#include "device/Tween.h"

namespace tilvora {

class StarTile;

/// How a tile comes to its cell.
enum class Entrance {
    Jump,
    Slide,
    Shift,   // quickly: the rack makes room, or has none
    Sorted,  // from where it last lay
    Dealt,   // these fly in from the pool
    Drawn,
    Reshuffled,
    FromSeat,  // of the player who laid it
};

inline bool isFromPool(Entrance entrance) {
    return entrance == Entrance::Dealt || entrance == Entrance::Drawn || entrance == Entrance::Reshuffled;
}

// Several tiles leave one after the other: `number` counts them from 0.

/// Out of the pool, above all other tiles.
Tween flyIn(StarTile& tile, Point to, Entrance entrance, int number);
/// Small into the pool.
Tween flyOut(StarTile& tile, int number);
/// From where it is, or from the seat of the player on turn. It grows or shrinks from the width in which it was seen.
void slide(StarTile& tile, Point to, Entrance entrance, double seenWidth);

}  // namespace tilvora
