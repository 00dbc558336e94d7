/*
 * Applies the server's answers about a running turn to the table and the rack: moved tiles, a
 * skipped turn, a drawn tile, a meld or its refusal, a new rack. An answer that finishes the turn
 * changes the models first and then goes to turns.endTurn(). Where screen and server disagree, the
 * whole table state is asked for again. expectAnswer() starts a timer that ends in the same
 * request unless onAnswer() cancels it.
 */
#include "logic/manager/TurnReplies.h"

#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/protocol/Refusal.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

namespace {

constexpr double ANSWER = 7;  // seconds; the player can do nothing meanwhile

/// Whether the table already shows what the move does.
bool isDone(const Move& move) {
    // Needs at least one entry, which the caller has checked. The first one stands for the whole
    // move.
    const Move::Entry& first = move.entries.front();
    const bool isLifted = first.moveType == TABLE_TO_RACK || first.moveType == REMOVE_FROM_TABLE;
    const Cell cell = isLifted ? first.source : first.destination;
    const Tile there = models().table.matrix().getFrom(cell);
    // A laid tile has to be at its destination, a lifted one gone from its source. A lifted tile
    // that is still there gives true != true, so the move is not done.
    return (there.value == first.value && there.deck == first.deck) != isLifted;
}

}  // namespace

void TurnReplies::handleTilesMove(const ServerMessage& message) {
    if (_logic.nonGameState()) return;
    Move move = Move::parseTileMove(message.table.moves);
    if (move.entries.empty()) return;
    const std::string& mover = message.playerID;
    // Without a player of our own at the table, every move counts as somebody else's.
    const bool isOthers = !models().table.isSelfPlayer() || (!game().isSelfTurn() && !game().isPlayerSelf(mover));
    if (isOthers) {
        PlayerModel* player = models().table.getPlayerByID(mover);
        // Positive for tiles laid, negative for tiles taken back: from 10 tiles, laying 3 leaves 7
        // and taking back 2 makes 12. Other kinds of move give 0 and leave the count alone.
        const int laid = move.kind() == RACK_TO_TABLE   ? move.numOfMoves()
                         : move.kind() == TABLE_TO_RACK ? -move.numOfMoves()
                                                        : 0;
        // Laying more than the known count would make it negative, so the count then stays as it
        // is.
        if (player && laid != 0 && player->numberOfItems_temp >= laid)
            player->updateNumberOfItems(player->numberOfItems_temp - laid);
        move.setReverseMove();
        _logic.actions.moveTilesSwitch(move);
    } else if (_logic.autoPlay.isFindNextTurnMode() && game().isSelfTurn() && !isDone(move)) {
        // The server plays for us: its moves may come as others would see them. The player's own are shown already.
        for (Move::Entry& entry : move.entries) {
            if (entry.moveType == INSERT_TO_TABLE) entry.moveType = RACK_TO_TABLE;
            if (entry.moveType == REMOVE_FROM_TABLE) entry.moveType = TABLE_TO_RACK;
        }
        _logic.actions.moveTilesSwitch(move);
    }
}

void TurnReplies::handlePlayerSkipTurn(const ServerMessage& message) {
    if (_logic.nonGameState()) return;
    const std::string skippedID = message.penalty.skippedPlayerID;
    if (PlayerModel* player = models().table.getPlayerByID(skippedID)) {
        const bool isSelf = player->isPlayerSelf();
        if (player->isRobot()) {
            track("ErrorRobot_" + std::to_string(game().room.catID) + "_Timeout_" + player->displayName());
        }
        // A forced departure takes the place of the penalty. If the game is over, neither applies
        // and only endTurn() below is left to do.
        if (message.departure.isForced) {
            _logic.leaving.handleLeaveTable(message);
            if (isSelf) models().rack.updateGameEnd();
            models().refresh();
        } else if (!message.isGameOver()) {
            player->updateSkipTurn(skippedID);
            handlePenaltyTiles(message);
        }
    }
    _logic.turns.endTurn(message);
}

void TurnReplies::handlePenaltyTiles(const ServerMessage& message) {
    if (_logic.nonGameState()) return;
    const std::string& tiles = message.penalty.tiles;
    if (!tiles.empty()) {
        // The player's unfinished tiles go back to the rack before the penalty is added. If some
        // are still missing after that, nothing is added: the table's state, asked for 2 s later,
        // brings the whole rack. The callers end the turn without waiting for it.
        _logic.actions.takeLaidBack();
        if (!models().rack.matrix().noTileRemoved()) {
            time().after(2, this, &TurnReplies::askForView);
            return;
        }
    }
    models().rack.addTiles(tiles, message.penalty.count);
    game().refresh();
}

void TurnReplies::askForView() {
    _logic.getTableView();
}

void TurnReplies::handleGetTileFromPool(const ServerMessage& message) {
    if (_logic.nonGameState()) return;
    if (!message.isGameOver()) models().rack.addTiles(message.rack.drawn, 1);
    _logic.turns.endTurn(message);
}

void TurnReplies::handleMeld(const ServerMessage& message) {
    if (!_logic.nonGameState()) _logic.turns.endTurn(message);
}

void TurnReplies::handleMeldError(const ServerMessage& message) {
    // Only the end of the game counts here; handleRefusal() would not ask for the table in the
    // background either.
    if (ScreenState::isBackground) {
        if (message.isGameOver()) _logic.turns.endWithResult(message);
        return;
    }
    const int code = message.refusal.code;
    const bool isOutOfStep = code >= Refusal::OutOfStep && code <= Refusal::LastOutOfStep;
    // A refusal that names no next player leaves the turn where it is.
    const bool isTurnOver = message.isGameOver() || !message.turn.nextPlayerID.empty();
    if (isOutOfStep || !isTurnOver) {
        // The screen shows what the server does not have. The table's state puts that right, and the turn goes on.
        BasicResourceManager::instance().noteIncident("MeldError");
        return handleRefusal();
    }
    const std::string& requestor = message.penalty.refusedPlayerID;
    if (PlayerModel* player = models().table.getPlayerByID(requestor)) player->updateMeldError(code, requestor);
    if (!message.isGameOver()) handlePenaltyTiles(message);
    _logic.turns.endTurn(message);
}

void TurnReplies::handleMoveRefused() {
    // Set before the request, because TableSnapshots::findPlace() reads and clears it when the
    // state arrives.
    _logic.recovery.isViewAfterMoveError = true;
    handleRefusal();
}

void TurnReplies::handleRefusal() {
    // A refusal can come before the time is up; the timer would then ask for the table a second
    // time.
    onAnswer();
    if (!ScreenState::isBackground) _logic.getTableView();
}

void TurnReplies::expectAnswer() {
    // The wish is lost: the player can repeat it when the table has come.
    if (!_logic.protocol().canSend()) GeneralModel::instance().showWindow("tooltip", "UI_Reloaded");
    // Starts even if nothing could be sent, so the table is asked for either way. A new wish gets
    // the full time: after wishes at 0 s and 5 s it runs out at 12 s.
    time().restart(ANSWER, this, &TurnReplies::handleRefusal);
}

void TurnReplies::onAnswer() {
    // Names the callback, so a pending askForView() is kept.
    time().cancel(this, &TurnReplies::handleRefusal);
}

void TurnReplies::handleReShuffle(const ServerMessage& message) {
    const std::string& tiles = message.rack.places;
    if (!tiles.empty()) {
        onAnswer();
        // Has to be read before the new rack replaces the old one and the gaps are gone.
        const bool hasLaid = !models().rack.matrix().noTileRemoved();
        models().rack.updateAllProperties(tiles, {.isAfterReshuffle = true});
        models().rack.refresh();
        if (hasLaid) _logic.getTableView();  // while the new rack was on its way
    } else if (PlayerModel* player = models().table.getPlayerByID(message.playerID)) {
        player->onReshuffle();
    }
}

}  // namespace tilvora
