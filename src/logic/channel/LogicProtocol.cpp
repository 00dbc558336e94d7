/*
 * Adds the tile game's requests to the channel; each is passed to ask, which puts the token first
 * and sends it.
 */
#include "logic/channel/LogicProtocol.h"

#include "base/TextTools.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"

namespace tilvora {

using namespace ParamName;

LogicProtocol& LogicProtocol::instance() {
    // Has to run before anything else makes the Single, since the cast below relies on its being a
    // LogicProtocol.
    if (!Single::exists()) make<LogicProtocol>();
    return static_cast<LogicProtocol&>(Single::instance());
}

void LogicProtocol::reShuffle(const std::string& token) {
    ask(MethodName::RESHUFFLE, token);
}

void LogicProtocol::getTileFromPool(const std::string& token, const std::string& rack) {
    ask(MethodName::GET_TILE_FROM_POOL, token, {{CURRENT_PLAYER_RACK, rack}});
}

void LogicProtocol::meld(const std::string& token, const std::string& rack, const std::vector<std::string>& sets) {
    std::string joined;
    for (const std::string& set : sets) joined += set;
    // "a,b_" and ",c_" join to "a,b_,c_", become "a,b_c_" here and "a,b_c" once the last "_" is
    // dropped.
    joined = replaceAll(joined, "_,", "_");
    if (!joined.empty()) joined.pop_back();
    ask(MethodName::MELD, token, {{CURRENT_PLAYER_RACK, rack}, {TABLE_SETS, joined}});
}

void LogicProtocol::tilesMove(const std::string& token, const std::string& moves) {
    ask(MethodName::TILES_MOVE, token, {{TILE_MOVES, moves}});
}

}  // namespace tilvora
