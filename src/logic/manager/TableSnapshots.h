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

    /// `wasPlaceAwaited`: the player had asked for a seat or the next game. The server may have heard that, and its
    /// answer been lost with the last connection.
    void handleGetTableView(const ServerMessage& reply, bool wasPlaceAwaited = false);
    void handleStartGame(const ServerMessage& message);
    /// Whether the player takes part in a game at that table. A refusal tells of none.
    static bool isPlayingIn(const ServerMessage& view);
    /// After a lost connection: the server may not have heard of what the player laid, and the next state lacks it.
    void expectLostMoves() { _areMovesLost = true; }
    /// On the way back to a game that runs: it may be over when the state of its table comes.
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
    /// is long enough for a whole game they are asked before they pay for the next one.
    void onGameMissed();
    /// The player's game ended while the connection was lost. Nobody tells the result any more, only the coins show it.
    /// The player chooses whether to join the next game.
    void onEndMissed();
    void offerOtherRoom();
    void checkFutureSkill();

    LogicManager& _logic;
    bool _areMovesLost = false, _isGameOpen = false;
};

}  // namespace tilvora
