#include "logic/manager/AutoPlay.h"

#include <utility>

#include "base/Time.h"
#include "framework/PARAMETERS.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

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
    _logic.protocol().sendStringMessage(_messages.back());
    _messages.pop_back();
    _playedAt = time().now();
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
/// there now. It may be over, too, and the player's next one have begun.
void AutoPlay::onTableView() {
    if (!isFindNextTurnMode() || !_messages.empty()) return;
    const GameModel& game = models().game;
    const double begun = time().now() - (game.turnTime - game.leftTime);
    if (_playedAt > 0 && (!game.isSelfTurn() || begun > _playedAt)) onTurnEnded();
    if (isFindNextTurnMode()) findNextTurn();
}

void AutoPlay::endMode() {
    time().cancel(this, &AutoPlay::onTimeOver);
    _mode = Mode::Off;
    _playedAt = 0;
    models().rack.endAutoMode();
}

void AutoPlay::dropMessages() {
    time().cancel(this, &AutoPlay::sendNext);
    _messages.clear();
}

void AutoPlay::onTurnEnded() {
    dropMessages();
    _playedAt = 0;
    if (_mode == Mode::SingleMove) endMode();
}

void AutoPlay::stopFindNextTurn() {
    dropMessages();
    if (_mode != Mode::Off) endMode();
}

void AutoPlay::takeOver() {
    const bool hasPlayed = _playedAt > 0;
    stopFindNextTurn();
    // Only the table's state tells which of the server's moves can be taken back.
    if (hasPlayed && models().game.isSelfTurn()) _logic.getTableView();
}

}  // namespace tilvora
