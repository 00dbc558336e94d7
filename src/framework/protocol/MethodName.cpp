/*
 * Looks a name up, exactly as written, in a fixed list. `getMessage` asks it for the "mid", so a
 * game method left out here would travel with "0".
 */
#include "framework/protocol/MethodName.h"

#include <algorithm>

namespace tilvora {

bool MethodName::isGameMethod(std::string_view name) {
    static constexpr std::string_view GAME_METHODS[] = {
        GET_TABLE_VIEW,   JOIN_GAME,          START_NEW_GAME, LEAVE_GAME,     RESHUFFLE,
        FIND_NEXT_TURN,   START_ROBOT,        TILES_MOVE,     MELD,           GET_TILE_FROM_POOL,
        TIMER_EXPIRATION, START_DOMINO_ROBOT, GET_BONE,       START_NEW_LEVEL};
    return std::ranges::find(GAME_METHODS, name) != std::end(GAME_METHODS);
}

}  // namespace tilvora
