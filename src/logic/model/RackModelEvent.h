#pragma once

#include <optional>
#include <vector>

#include "base/Events.h"
#include "logic/rules/Matrix.h"

/// What the player's own rack tells its view. The tiles stand in the model.
namespace tilvora::RackModelEvent {

inline constexpr EventType<> GAME_START{"rackGameStart"};
inline constexpr EventType<> GAME_END{"rackGameEnd"};

struct Updated {
    bool isAfterReshuffle = false;
};
inline constexpr EventType<Updated> UPDATE_ALL{"rackUpdateAll"};

struct TurnPassed {
    bool currentSelfTurn = false;
    bool isAutoMode = false;
    bool isGameOver = false;  // no turn follows
    bool isWon = false;       // with the sets of this turn
};
inline constexpr EventType<TurnPassed> PASS_TURN{"rackPassTurn"};

struct TilesSet {
    bool afterSort = false;
};
inline constexpr EventType<TilesSet> SET_TILES{"rackSetTiles"};

/// Somebody drew tiles or got them as a penalty; only our own can be seen.
struct TilesAdded {
    std::vector<Matrix::Added> tilesList;
};
inline constexpr EventType<TilesAdded> TILES_ADDED{"rackTilesAdded"};
inline constexpr EventType<Move> TILES_MOVE{"rackTilesMove"};

struct Buttons {
    bool hasHistory = false;            // there is something to undo
    bool undoIsSetTableToRack = false;  // the last undo brought a whole set back
};
inline constexpr EventType<Buttons> GAME_BUTTONS_CHANGED{"rackGameButtons"};

struct AutoMode {
    bool success = false;
    std::optional<int> duration;  // seconds; none: a single move
};
inline constexpr EventType<AutoMode> START_AUTO_MODE{"rackStartAutoMode"};
inline constexpr EventType<> END_AUTO_MODE{"rackEndtAutoMode"};

struct Bought {
    bool success = false;
};
inline constexpr EventType<Bought> RESHUFFLE_BUYING_RESULT{"rackReshuffleBuying"};

}  // namespace tilvora::RackModelEvent
