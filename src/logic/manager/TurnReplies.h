#pragma once

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// What the server tells of a turn: moves of the others, its end, tiles drawn and penalties.
class TurnReplies : public Owner {
public:
    explicit TurnReplies(LogicManager& logic) : _logic(logic) {}

    void handleTilesMove(const ServerMessage& message);
    /// The time of a turn ran out.
    void handlePlayerSkipTurn(const ServerMessage& message);
    void handleGetTileFromPool(const ServerMessage& message);
    void handleMeld(const ServerMessage& message);
    void handleMeldError(const ServerMessage& message);
    /// The player has asked for the end of the turn or for other tiles, and the old rack is hidden: without an answer
    /// the table's state is asked for.
    void expectAnswer();
    void onAnswer();
    void handleReShuffle(const ServerMessage& message);
    void handleMoveRefused();
    /// The server does not do what was asked for: asks for the table's state.
    void handleRefusal();

private:
    void handlePenaltyTiles(const ServerMessage& message);
    void askForView();

    LogicManager& _logic;
};

}  // namespace tilvora
