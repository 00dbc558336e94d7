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
    if (_messages.empty()) {
        if (_mode == Mode::SingleMove) endMode();
        return;
    }
    _logic.protocol().sendStringMessage(_messages.back());
    _messages.pop_back();
    _hasPlayed = true;
    _logic.actions.noteActivity();
    time().restart(1, this, &AutoPlay::sendNext);
}

/// A turn that has begun is played to its end.
void AutoPlay::onTimeOver() {
    if (!models().game.isSelfTurn()) return endMode();
    _mode = Mode::SingleMove;
}

/// The player was away, or the server has refused a move: the turn goes on from what lies there now.
void AutoPlay::onTableView() {
    if (isFindNextTurnMode() && _messages.empty()) findNextTurn();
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
