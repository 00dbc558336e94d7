#pragma once

#include "logic/channel/BasicLogicProtocol.h"

namespace tilvora {

/// The game channel with the requests of the tile game.
class LogicProtocol : public BasicLogicProtocol {
public:
    /// The one protocol of the run, made at the first use.
    static LogicProtocol& instance();

    void reShuffle(const std::string& token);
    void getTileFromPool(const std::string& token, const std::string& rack);
    /// Each set's text ends in "_".
    void meld(const std::string& token, const std::string& rack, const std::vector<std::string>& sets);
    void tilesMove(const std::string& token, const std::string& moves);
};

}  // namespace tilvora
