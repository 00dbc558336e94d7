#include "logic/manager/Leaving.h"

#include "base/Time.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr double ANSWER = 4;         // seconds; slow connections need most of them
constexpr double REFUSED_PAUSE = 1;  // second
}  // namespace

void Leaving::ask(Request request) {
    if (isRoomLeft()) return;  // leaving the room ends both seat and game
    const bool isClear = !_logic.seating.mayHaveBegun();
    _wish = request;
    _token = game().token;
    time().restart(ANSWER, this, &Leaving::onNoAnswer);
    if (isClear) return tell();
    if (goOn() || _logic.entry.isFirstViewAwaited()) return;
    _logic.entry.expectFirstTableView();
    _logic.getTableView();
}

void Leaving::onNoAnswer() {
    if (!_wish || _token != game().token) return;
    // In the background a new connection is made only to log out, not for the table.
    if (ScreenState::isBG()) return _logic.home.logoutAndReset();
    if (_logic.protocol().isConnected()) _logic.protocol().initiateReconnect();
}

bool Leaving::goOn() {
    if (!isRoomLeft()) return false;
    if (models().table.isSelfInGame()) {
        tell();
    } else {
        // The next game may have begun there, and has been paid then.
        _logic.mode = ApplicationMode::INIT;
        _logic.protocol().getTableView(_token);
    }
    return true;
}

void Leaving::tell() {
    time().restart(ANSWER, this, &Leaving::onNoAnswer);  // asking for the table's state has taken some
    sayWish();
}

void Leaving::sayWish() {
    if (!_wish || _token != game().token) return;
    if (isRoomLeft()) {
        _logic.mode = ApplicationMode::READY;
        game().gameStatus = GameStatus::SESSION_DETERMINED;
    }
    (_logic.protocol().*_wish)(_token);
}

bool Leaving::isRoomLeft() const {
    return _wish == Request(&LogicProtocol::leaveRoom) && _token == game().token;
}

bool Leaving::isTableLeft() const {
    return _wish == Request(&LogicProtocol::leaveTable) && _token == game().token;
}

void Leaving::leaveGame() {
    game().stillInGame.cancelAsking();
    if (_logic.isBeforeTable()) return;
    _logic.seating.isGameWanted = false;
    ask(&LogicProtocol::leaveGame);
}

void Leaving::leaveTable() {
    game().stillInGame.cancelAsking();
    _logic.seating.isGameWanted = false;
    ask(&LogicProtocol::leaveTable);
}

void Leaving::leaveRoom() {
    game().stillInGame.cancelAsking();
    if (ScreenState::isBG()) return;
    _logic.watch.watchForStuck();
    game().seatWasTakenFlag = false;  // a seat that becomes free here is too late
    if (_logic.isLeaving() || game().token.empty()) {
        // Logged out on this connection, or the server has forgotten the session: the way in begins with a login.
        game().token.clear();
        game().gameStatus.clear();
        _logic.mode = ApplicationMode::INIT;
        _logic.protocol().reconnectFlag = false;
        _logic.entry.expectFirstTableView();
        return _logic.entry.login();
    }
    if (_logic.isBeforeTable()) return;
    // In the old room no game is wanted any more, and no turn waited for.
    _logic.seating.isGameWanted = false;
    _logic.setFeedbackCount(0);
    ask(&LogicProtocol::leaveRoom);
    _logic.entry.expectFirstTableView();
}

void Leaving::handleLeaveGame(const ServerMessage& reply) {
    if (_logic.nonReadyState()) return;
    PlayerModel* player = models().table.getPlayerByID(reply.departure.fromGame);
    if (!player) return;
    const bool isSelf = player->isPlayerSelf(), isWished = _wish || _logic.seating.isPlaceAwaited;
    if (isSelf && !isRoomLeft()) forget();
    const bool isForced = reply.departure.isForced;
    if (isSelf && isForced) _logic.seating.isGameWanted = false;
    const bool wasInGame = player->playerInGame;
    player->playerInGame = false;
    player->updateJoinGame(false);
    game().refresh();
    player->refresh();

    if (reply.isGameOver()) {
        if (!isSelf && wasInGame) game().updateForceLeave();  // why the game is over
        _logic.turns.endWithResult(reply);
    } else if (game().isGameProgressStatus() && wasInGame) {
        if (isSelf && isForced) {
            throwOut();
        } else {
            game().updateForceLeave();
            game().refresh();
        }
    }
    if (!isSelf) return;
    // The game may have begun, and cost coins, before the server heard. Or another device of the player has spent them.
    CommunityManager::instance().checkBalance();
    _logic.turns.askStillInGame();
    if (isWished || wasInGame || !reply.departure.fromTable.empty()) return;
    game().stillInGame.askWhetherToPlay();  // a game begins without them
}

void Leaving::throwOut() {
    if (ScreenState::inGame()) _logic.home.backToLobby("informUserWithReasonMessage2");
}

void Leaving::handleLeaveTable(const ServerMessage& reply) {
    if (_logic.nonReadyState()) return;
    if (!reply.departure.fromGame.empty()) handleLeaveGame(reply);
    PlayerModel* player = models().table.getPlayerByID(reply.departure.fromTable);
    if (player) {
        if (player->isPlayerSelf()) ScreenState::resetLastInGamePresence();
        player->updateEmptySeat();
        models().table.updateJoinOrLeaveTable();
    }
    // The answer names nobody when the player had no seat.
    if (!isRoomLeft() && !models().table.isSelfPlayer()) forget();
    models().refresh();
    _logic.lonely.checkLonelyPlayer();
}

void Leaving::handleLeaveRoom(const ServerMessage& reply) {
    const bool isSelf = game().isPlayerSelf(reply.departure.fromRoom);
    const bool isWished = _wish == Request(&LogicProtocol::leaveRoom);  // also when the token has gone since
    if (!isSelf && !reply.turn.nextPlayerID.empty()) _logic.turns.handlePassTurn(reply);
    if (!reply.departure.fromTable.empty()) handleLeaveTable(reply);
    if (!isSelf) return;
    // Another device of the player has left the room, not this one.
    if (!isWished) return _logic.getTableView();
    forget();
    game().room.roomID.clear();
    // A game may have begun or ended there meanwhile.
    CommunityManager::instance().checkBalance();
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    GeneralModel::instance().countPlayTime(false);
    _logic.home.resetModels();
    time().after(0.1, this, &Leaving::enterNextRoom);
}

void Leaving::handleTableRefused() {
    // Whoever sits there would pay for the next game. A server that goes on refusing counts as one without an answer.
    models().table.isSelfPlayer() ? time().restart(REFUSED_PAUSE, this, &Leaving::sayWish) : forget();
}

void Leaving::handleRoomRefused() {
    time().restart(REFUSED_PAUSE, this, &Leaving::onNoAnswer);
}

void Leaving::enterNextRoom() {
    // Without a token the server has refused a request that crossed with leaving: a new login is under way, and leads
    // into the next room.
    if (!game().token.empty()) _logic.entry.joinRoom();
}

}  // namespace tilvora
