#include "logic/manager/Recovery.h"

#include "base/Time.h"
#include "device/Touches.h"
#include "framework/Labels.h"
#include "framework/protocol/Refusal.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double NOTICE = 6;          // seconds; its words go after 5
constexpr double NEWS = 15;           // seconds between tests of the connection; a turn has 20 and more
constexpr double SESSION_LEFT = 120;  // seconds, when the player is asked whether they are still there

void report(const std::string& incident) {
    BasicResourceManager::instance().noteIncident(incident);
}

std::string likedTurnTimes() {
    const auto& user = game().account.selfUser;
    return user ? std::to_string(user->playNowMinPref) + "--" + std::to_string(user->playNowMaxPref) : "";
}

}  // namespace

bool Recovery::restoreSession(const ServerMessage& reply) {
    const int code = reply.refusal.code;
    const bool isElsewhere =
        code == Refusal::ConnectAgain903 || code == Refusal::ConnectAgain2003 || code == Refusal::ConnectAgain2004;
    if (!isSessionOver(code) && !isElsewhere) return false;
    if (!isElsewhere) game().token.clear();
    report("SERVER_ERROR__" + std::to_string(code));
    initiateReconnect();
    return true;
}

void Recovery::handleLoginError(const ServerMessage& reply) {
    report("LOGIN_ERROR__" + std::to_string(reply.refusal.code));
    _logic.send(LogicManagerEvent::LOGIN_REFUSED);
    leaveRouter();
}

void Recovery::handleRoomAccessError() {
    game().updateRoomAccessResult(false);
}

void Recovery::giveUp() {
    BasicResourceManager::instance().renewServers();
    if (_logic.probe.isRunning()) return _logic.probe.onNoAnswer();
    _logic.send(LogicManagerEvent::CRITICAL_ERROR);
}

void Recovery::handleJoinRoomError(const ServerMessage& reply) {
    const int code = reply.refusal.code;
    switch (code) {
        case Refusal::RoomClosed:
            report("SERVER_ERROR_JOIN_ROOM1380");
            _logic.send(LogicManagerEvent::ROOM_CLOSED_ERROR);
            break;
        case Refusal::OtherGameOpen:
            // Another game is open: a new login lists it.
            game().nextRoom.followedMember.clear();
            _logic.wayBack.forgetQuestion();  // it may have begun in a session that was asked before
            if (takeTry()) _logic.entry.loginAnew();
            break;
        case Refusal::RoomLocked1384:
        case Refusal::RoomLocked:
            track(code == Refusal::RoomLocked1384 ? "coffee_locked_1384_" + likedTurnTimes() : "coffee_locked");
            if (!game().nextRoom.followedMember.empty()) return onFriendGone();
            _logic.send(LogicManagerEvent::LOCKED_ROOM_ERROR);
            break;
        case Refusal::FriendGone:
            track("coffee_friendNotThere");
            onFriendGone();
            break;
        default:
            report((code == Refusal::RoomNotEntered ? "SERVER_ERROR_JOIN_ROOM_" : "SERVER_ERROR_JOIN_ROOM___") +
                   std::to_string(code));
            _logic.send(LogicManagerEvent::CRITICAL_ERROR);
            break;
    }
}

void Recovery::onFriendGone() {
    _logic.watch.notStuck();
    _logic.home.backToLobby("tooltip", "UI_pwf_follow2");
}

void Recovery::protocolCriticalError(ProtocolEvent&) {
    _logic.send(LogicManagerEvent::CRITICAL_ERROR);
    _logic.home.loseConnection();
    // Where the web site has a page of its own for errors, the session is over.
    if (!configuration().onErrorPageURL.empty()) _logic.mode = ApplicationMode::LOGOUT;
}

void Recovery::onCriticalIncident() {
    _logic.send(LogicManagerEvent::CRITICAL_ERROR);
}

void Recovery::protocolHandshakeComplete(ProtocolEvent&) {
    if (_logic.goodbye.onConnected()) return;
    _logic.entry.expectFirstTableView();
    _logic.autoPlay.dropMessages();  // the next state of the table leads to others
    _logic.mode = ApplicationMode::INIT;
    game().gameStatus = GameStatus::NONE;
    if (configuration().compressionMode) _logic.protocol().setCommpressionMode();
    const bool isInGame = ScreenState::inGame() && !game().token.empty() && !_logic.probe.isRunning();
    if (isInGame && _logic.leaving.goOn()) return;
    // On the way to another room nobody knows in which of them the session is.
    if (!isInGame || game().room.roomID.empty()) return _logic.entry.login();
    _logic.entry.resumeGame();
}

void Recovery::sessionTimeout(ProtocolEvent&) {
    time().cancel(this, &Recovery::checkConnection);  // its question would keep the seat of a player who has gone
    time().restart(SESSION_LEFT, this, &Recovery::endIdleSession);
    game().idleCountComplete();
}

/// The server may count from the last test of the connection, and keep the seat much longer.
void Recovery::endIdleSession() {
    if (!_logic.protocol().isIdle() || models().table.isSelfInGame() || ScreenState::isBG()) return;
    // Whoever pays, or touches something else, may yet answer.
    const bool isThere =
        PurchasingManager::instance().isDuringPurchase() || touch().lastTouch() > time().now() - SESSION_LEFT;
    isThere ? time().restart(SESSION_LEFT, this, &Recovery::endIdleSession) : _logic.home.goingHome1();
}

void Recovery::handleAdminReconnect(const ServerMessage& message) {
    if (!message.routerUrl.empty()) {
        BasicResourceManager::instance().setRouterUrl(message.routerUrl);
        useRouter();
        _triedCurrRouterAlready = false;
    }
    initiateReconnect();
}

void Recovery::useRouter() {
    const BasicResourceManager& resources = BasicResourceManager::instance();
    _logic.protocol().changeRouter(resources.logicURL(), resources.logicPort());
}

void Recovery::handleRoomAccess(const ServerMessage& reply) {
    models().products.userProducts.removeProduct(ProductsModel::PRODUCT_ID_LOCK_ROOM);
    game().updateRoomAccessResult(true, reply.newAccess);
}

bool Recovery::takeTry() {
    if (_reconnectRetries++ < RECOVERY_RETRIES) return true;
    BasicResourceManager::instance().renewServers();
    _logic.home.loseConnection();
    return false;
}

void Recovery::initiateReconnect() {
    if (ScreenState::isBG() || !beginReconnect() || !takeTry()) return;  // the return makes a new connection
    _triedCurrRouterAlready ? switchToOtherRouter() : reconnectHere();
}

void Recovery::onReturn() {
    // A connection that has brought the table works. A new one would miss what happens until it stands: moves of
    // others, a game's start, or its end with the results.
    if (_logic.entry.isFirstViewAwaited()) renewConnection();
}

void Recovery::reload() {
    const bool isUnderWay = _logic.entry.isFirstViewAwaited() && _logic.protocol().isAnswerAwaited();
    if (!isUnderWay) renewConnection();
}

void Recovery::renewConnection() {
    const bool isBeingMade = !_logic.protocol().canSend() && _logic.protocol().isAnswerAwaited();
    if (!isBeingMade && beginReconnect()) reconnectHere();
}

bool Recovery::beginReconnect() {
    if (_logic.isGoingHome() || _logic.goodbye.isAlone()) return false;  // the goodbye repeats itself
    time().restart(1, this, &Recovery::onReloadNotice);
    GeneralModel::instance().send(GeneralModelEvent::TYPE_RELOADED);
    return true;
}

void Recovery::reconnectHere() {
    _triedCurrRouterAlready = true;
    _logic.protocol().initiateReconnect();
}

bool Recovery::admitReconnect() {
    if (_logic.isGoingHome() || _logic.goodbye.isAlone()) return true;  // the goodbye has an end of its own
    if (ScreenState::inGame()) time().restart(1, this, &Recovery::onReloadNotice);
    _triedCurrRouterAlready = true;
    return takeTry();
}

void Recovery::onReloadNotice() {
    GeneralModel::instance().showWindow("tooltip", "UI_Reloaded");
    time().restart(NOTICE, this, &Recovery::repeatReloadNotice);
}

/// Repeats the notice while a reconnect takes long: else it would look as if that were over.
void Recovery::repeatReloadNotice() {
    if (_triedCurrRouterAlready || !_logic.protocol().isConnected()) onReloadNotice();
}

void Recovery::endReloadNotice() {
    time().cancel(this, &Recovery::onReloadNotice);
    time().cancel(this, &Recovery::repeatReloadNotice);
}

void Recovery::resetTries() {
    _reconnectRetries = 0;
    _triedCurrRouterAlready = false;
}

void Recovery::cancelReconnects() {
    time().cancel(this);
}

void Recovery::leaveRouter() {
    if (takeTry()) switchToOtherRouter();
}

void Recovery::switchToOtherRouter() {
    const std::string failed = BasicResourceManager::instance().logicURL();
    changeServer(NextServer::OtherRouter);
    const bool isOther = BasicResourceManager::instance().logicURL() != failed;
    isOther ? _logic.protocol().initiateReconnect() : _logic.protocol().reconnectSoon();
}

void Recovery::changeServer(NextServer next) {
    BasicResourceManager& resources = BasicResourceManager::instance();
    if (next == NextServer::OtherEnvironment) resources.switchToOtherEnv();
    resources.switchToOtherRouter();
    useRouter();
}

bool Recovery::admitToRoom() {
    if (_logic.goodbye.isAlone() || _logic.probe.isRunning()) return true;
    if (ui().isGameDMTReady()) return true;
    if (_logic.probe.isUnderWay()) {
        _logic.home.navigateToReferencePage();  // the start has no other screen yet
    } else {
        _logic.home.onlyReset();
    }
    return false;
}

void Recovery::watchTable() {
    watchForStandstills();
    time().restart(NEWS, this, &Recovery::checkConnection);
}

void Recovery::checkConnection() {
    if (!ScreenState::inGame()) return;
    // In the background nothing is tested: a new connection comes with the return, and one before it would cost the
    // player the room.
    if (_logic.echoes.isInRoom() && !ScreenState::isBG()) _logic.protocol().checkConnection(game().token);
    time().restart(NEWS, this, &Recovery::checkConnection);
}

void Recovery::watchForStandstills() {
    constexpr double BEAT = 2;  // seconds
    time().restart(BEAT, this, &Recovery::onBeat, time().now() + BEAT);
}

void Recovery::onBeat(double due) {
    constexpr double STANDSTILL = 3;  // seconds; drawing takes less
    if (!ScreenState::inGame()) return;
    if (time().now() - due > STANDSTILL && !ScreenState::isBG()) _logic.entry.getTableView();
    watchForStandstills();
}

}  // namespace tilvora
