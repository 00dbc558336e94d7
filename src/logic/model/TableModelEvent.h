#pragma once

#include "base/Events.h"
#include "logic/rules/Move.h"

/// What the table tells its view. The tiles stand in the model.
namespace tilvora::TableModelEvent {

inline constexpr EventType<> JOIN_PLAYER{"tableJoinPlayer"};  // or left
inline constexpr EventType<> GAME_END{"tableGameEnd"};
inline constexpr EventType<> GAME_START{"tableGameStart"};
inline constexpr EventType<Move> TILES_MOVE{"tableTilesMove"};

// These redraw the grid at once.
inline constexpr EventType<> UPDATE_ALL{"tableUpdateAll"};
struct TurnPassed {
    bool dontDrawTile = false;  // the game has ended, and the table stays as it is
};
inline constexpr EventType<TurnPassed> UPDATE_PASS_TURN{"tableUpdatePassTurn"};
inline constexpr EventType<> SET_TILES{"tableSetTiles"};

}  // namespace tilvora::TableModelEvent
