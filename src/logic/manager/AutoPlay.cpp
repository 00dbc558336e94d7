#include "logic/manager/AutoPlay.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"
#include "framework/PARAMETERS.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

namespace {

/// What the player had as this turn began. Each turn changes it, as long as there are tiles in the pool.
std::vector<Tile> startingTiles() {
    std::vector<Tile> tiles = models().rack.matrix().tiles();
    for (const auto& [tile, cell] : HistoryManager::instance().laidTiles()) tiles.push_back(tile);
    std::ranges::sort(tiles);
    return tiles;
}

}  // namespace

void AutoPlay::activateFindNextTurn(Mode mode) {
    time().cancel(this, &AutoPlay::onTimeOver);
    models().game.listen(GameModelEvent::UPDATE_ALL, this, &AutoPlay::onTableView);
    _mode = mode;
    RackModelEvent::AutoMode notice{.success = true};
    if (mode == Mode::Turns) {
        notice.duration = PARAMETERS::instance().AUTO_MODE_DURATION() * 60;
        time().after(*notice.duration, this, &AutoPlay::onTimeOver);
    }
    if (mode != Mode::Off) models().rack.startAutoMode(notice);
    findNextTurn();
}

void AutoPlay::findNextTurn() {
    dropMessages();
    if (models().game.isSelfTurn()) _logic.protocol().findNextTurn(models().game.token);
}

void AutoPlay::handleFindNextTurn(const ServerMessage& reply) {
    if (!isFindNextTurnMode() || !models().game.isSelfTurn()) return;  // stopped meanwhile, or too late for its turn
    if (reply.ownTurn.empty()) return stopFindNextTurn();  // the player has the turn back while there is time
    _messages.assign(reply.ownTurn.rbegin(), reply.ownTurn.rend());
    time().restart(1, this, &AutoPlay::sendNext);
}

void AutoPlay::sendNext() {
    // What went out last may be lost, too. The next connection brings the table's state, from which the turn goes on.
    if (!_logic.protocol().canSend()) return _messages.clear();
    if (!std::exchange(_hasPlayed, true)) _startingTiles = startingTiles();
    _logic.protocol().sendStringMessage(_messages.back());
    _messages.pop_back();
    _logic.actions.noteActivity();
    if (_messages.empty()) return _logic.replies.expectAnswer();  // it ends the turn
    time().restart(1, this, &AutoPlay::sendNext);
}

/// A turn that has begun is played to its end.
void AutoPlay::onTimeOver() {
    if (!models().game.isSelfTurn()) return endMode();
    _mode = Mode::SingleMove;
}

/// The player was away, the connection was lost, or the server has refused a move: the turn goes on from what lies
/// there now.
void AutoPlay::onTableView() {
    if (!isFindNextTurnMode() || !_messages.empty()) return;
    // When only the answer to its last message was lost, that turn is over, and this may be the player's next one.
    // When all were lost, it has yet to be played.
    const bool isUntouched = models().table.poolCount() > 0 && startingTiles() == _startingTiles;
    const bool isOver = !models().game.isSelfTurn() || (HistoryManager::instance().isEmpty() && !isUntouched);
    if (_hasPlayed && isOver) onTurnEnded();
    if (isFindNextTurnMode()) findNextTurn();
}

void AutoPlay::endMode() {
    time().cancel(this, &AutoPlay::onTimeOver);
    _mode = Mode::Off;
    models().rack.endAutoMode();
}

void AutoPlay::dropMessages() {
    time().cancel(this, &AutoPlay::sendNext);
    _messages.clear();
}

void AutoPlay::onTurnEnded() {
    dropMessages();
    _hasPlayed = false;
    if (_mode == Mode::SingleMove) endMode();
}

void AutoPlay::stopFindNextTurn() {
    dropMessages();
    if (_mode != Mode::Off) endMode();
}

void AutoPlay::takeOver() {
    stopFindNextTurn();
    // Only the table's state tells which of the server's moves can be taken back.
    if (std::exchange(_hasPlayed, false) && models().game.isSelfTurn()) _logic.getTableView();
}

}  // namespace tilvora
