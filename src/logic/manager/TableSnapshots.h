#pragma once

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// The two messages that set a table from scratch: its whole state, with the moves of the running turn played again on
/// top of it, and the start of a game.
class TableSnapshots : public Owner {
public:
    explicit TableSnapshots(LogicManager& logic) : _logic(logic) {}

    /// A wish for a place in the next game may have been heard, and its answer lost with the last connection.
    void handleGetTableView(const ServerMessage& reply, bool wasPlaceAwaited = false);
    void handleStartGame(const ServerMessage& message);
    /// After a lost connection: the server may not have heard of what the player laid, and the next view lacks it.
    void expectLostMoves() { _areMovesLost = true; }
    /// On the way back to a game that runs: it may be over by the next view of its table.
    void expectOpenGame(bool isOpen) { _isGameOpen = isOpen; }

private:
    /// In the background: the player is called back to the game that they have joined.
    void handleUnseenStart(const ServerMessage& message);
    void startPlayers(const ServerMessage::Players& told);
    void updateSeats(const ServerMessage& reply);
    void replayMoves(const std::string& moves);
    void findPlace(const ServerMessage& reply);
    /// The game began while the connection was lost: asks what it cost and what it may bring.
    void onStartMissed();
    /// A game has begun without the player, or a whole one has passed unseen, and cost its price. After a silence that
    /// is long enough for that they are asked before they pay for the next one.
    void onGameMissed();
    /// It ended then: nobody tells the result any more, but the coins do. The next game is the player's choice.
    void onEndMissed();
    void offerOtherRoom();
    void checkFutureSkill();

    LogicManager& _logic;
    bool _areMovesLost = false, _isGameOpen = false;
};

}  // namespace tilvora
