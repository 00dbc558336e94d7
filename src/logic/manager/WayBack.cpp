#include "logic/manager/WayBack.h"

#include <utility>

#include "base/Loose.h"
#include "base/Time.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

std::optional<WayBack::OpenGame> WayBack::openGameOf(const ServerMessage::Session& session) {
    const auto& tokens = session.openTokens;
    const std::string left = _logic.goodbye.token();
    _logic.goodbye.onLogin(session);
    std::optional<OpenGame> open;
    for (size_t i = 0; i < tokens.size(); ++i) {
        if (!session.hasRoom(tokens[i])) continue;
        if (tokens[i] == _logic.goodbye.token()) {
            _logic.goodbye.repeat();
        } else if (!open && !_ended.contains(tokens[i])) {
            open = {.token = tokens[i], .roomID = session.openRooms[i], .wasLeft = tokens[i] == left};
        }
    }
    return open;
}

void WayBack::askForGame(const OpenGame& open) {
    _asked = open;
    _logic.protocol().getTableView(open.token);
}

bool WayBack::isAnswerAwaited() const {
    return _asked || _logic.leaving.isRoomLeft();
}

void WayBack::onAnswer(const ServerMessage& view) {
    const bool isPlaying = TableSnapshots::isPlayingIn(view);
    if (_logic.leaving.isRoomLeft()) {
        if (_logic.mode != ApplicationMode::INIT) return;  // the server has heard already that the player leaves
        // A game that has begun meanwhile is paid, and goes on.
        if (!isPlaying) return _logic.leaving.tell();
        return goBackTo({.token = game().token, .roomID = game().room.roomID, .wasLeft = true});
    }
    const OpenGame open = *std::exchange(_asked, std::nullopt);
    if (!isPlaying && !view.isRefused) {
        _ended.insert(open.token);
        _logic.goodbye.end(open.token);
        _logic.entry.loginAnew();
    } else if (_logic.probe.isRunning()) {
        _logic.probe.leadBack();
    } else {
        goBackTo(open);  // refused, a game may run all the same: if none does, this way ends at home
    }
}

void WayBack::goBackTo(const OpenGame& open) {
    // Whatever room was wished for: that way ends here.
    game().nextRoom = {.news = open.wasLeft ? "UI_GameRunsOn" : nullptr};
    _logic.leaving.forget();
    _logic.snapshots.expectOpenGame(true);
    _logic.turns.awaitEnd();
    ScreenState::isPWFmode = false;
    ScreenState::markLastInGamePresence();  // a way back that fails gives the game up no more than a lost connection
    game().token = open.token;
    game().room.roomID = open.roomID;
    // Rules that are known are told again: the screens learn which room it is, and whose.
    if (!ScreenState::isBG() && toText(game().tmpUserRoom.id) == open.roomID) {
        CommunityUserRoom rules = game().tmpUserRoom;
        rules.turnTimeOut = game().turnTime;  // the start of that game may have told another one
        game().updateUserRoomSettings(std::move(rules));
        time().cancel(&_logic.entry, &EnteringRoom::getTableView);  // the table is asked for at once
    }
    _logic.entry.resumeGame();
}

}  // namespace tilvora
