#pragma once

#include "base/Owner.h"
#include "framework/protocol/MethodObject.h"

namespace tilvora {

class LogicManager;

/// What the server tells of a turn: moves of the others, its end, tiles drawn and penalties.
class TurnReplies : public Owner {
public:
    explicit TurnReplies(LogicManager& logic) : _logic(logic) {}

    void handleTilesMove(const MethodObject& message);
    /// The time of a turn ran out.
    void handlePlayerSkipTurn(const MethodObject& message);
    void handleGetTileFromPool(const MethodObject& message);
    void handleMeld(const MethodObject& message);
    void handleMeldError(const MethodObject& message);
    void handleReShuffle(const MethodObject& message);
    /// The server did not take our move or our wish for a tile.
    void handleRefusal();

private:
    void endTurn(const MethodObject& message);
    void handlePenaltyTiles(const MethodObject& message);
    void askForView();

    LogicManager& _logic;
};

}  // namespace tilvora
