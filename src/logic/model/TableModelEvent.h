#pragma once

#include "base/Events.h"
#include "logic/rules/Move.h"

namespace tilvora {

/// What the table tells its view. The tiles stand in the model.
struct TableModelEvent {
    static constexpr EventType<> JOIN_PLAYER{"tableJoinPlayer"};  // or left
    static constexpr EventType<> GAME_END{"tableGameEnd"};
    static constexpr EventType<> GAME_START{"tableGameStart"};
    static constexpr EventType<Move> TILES_MOVE{"tableTilesMove"};

    // These redraw the grid at once.
    static constexpr EventType<> UPDATE_ALL{"tableUpdateAll"};
    struct TurnPassed {
        bool dontDrawTile = false;  // the game has ended, and the table stays as it is
    };
    static constexpr EventType<TurnPassed> UPDATE_PASS_TURN{"tableUpdatePassTurn"};
    static constexpr EventType<> SET_TILES{"tableSetTiles"};
};

}  // namespace tilvora
