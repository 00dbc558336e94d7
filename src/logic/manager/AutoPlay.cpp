#include "logic/manager/AutoPlay.h"

#include <algorithm>

#include "base/Time.h"
#include "framework/PARAMETERS.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void AutoPlay::activateFindNextTurn(Mode mode) {
    time().cancel(this, &AutoPlay::endMode);
    _mode = mode;
    RackModelEvent::AutoMode notice{.success = true};
    if (mode == Mode::Turns) {
        notice.duration = PARAMETERS::instance().AUTO_MODE_DURATION() * 60;
        time().after(*notice.duration, this, &AutoPlay::endMode);
    }
    if (mode != Mode::Off) models().rack.startAutoMode(notice);
    findNextTurn();
}

void AutoPlay::findNextTurn() {
    dropMessages();
    if (models().game.isSelfTurn()) _logic.protocol().findNextTurn(models().game.token);
}

void AutoPlay::handleFindNextTurn(const ServerMessage& reply) {
    if (reply.ownTurn.empty()) {
        if (_mode == Mode::SingleMove) endMode();
        return;
    }
    if (!isFindNextTurnMode() || !models().game.isSelfTurn()) return;  // stopped meanwhile, or too late for its turn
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
    time().restart(1, this, &AutoPlay::sendNext);
}

void AutoPlay::endMode() {
    time().cancel(this, &AutoPlay::endMode);
    _mode = Mode::Off;
    models().rack.endAutoMode();
}

void AutoPlay::dropMessages() {
    time().cancel(this, &AutoPlay::sendNext);
    _messages.clear();
}

void AutoPlay::onTurnEnded() {
    dropMessages();
    if (_mode == Mode::SingleMove) endMode();
}

void AutoPlay::stopFindNextTurn() {
    dropMessages();
    if (_mode != Mode::Off) endMode();
}

}  // namespace tilvora
