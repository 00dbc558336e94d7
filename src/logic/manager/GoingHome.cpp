#include "logic/manager/GoingHome.h"

#include <utility>

#include "base/Time.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// Seconds. A dead connection never answers our logout. Said again on the next one, it still comes before a countdown
/// ends and the player pays for that game.
constexpr double LOGOUT_ANSWER = 2;

}  // namespace

void GoingHome::goingHome1() {
    if (isGoingHome) return;
    isGoingHome = true;
    ui().handleFlashElements(Overlay::Busy);
    const bool isKnown = !game().token.empty();
    logout();
    game().gameStatus = GameStatus::NONE;
    endRoom();
    awaitGoodbye(isGoingHome && isKnown);
}

void GoingHome::awaitGoodbye(bool isAnswered) {
    _logic.needToNavigateHomeWhenActivated = true;
    isGoingHome = isAnswered && _logic.protocol().isConnected();
    if (isGoingHome) {
        time().restart(LOGOUT_ANSWER, this, &GoingHome::leaveChannel);
    } else {
        leaveChannel();
    }
}

void GoingHome::cancel() {
    time().cancel(this);
    _logic.goodbye.makeWay();
    isGoingHome = _logic.needToNavigateHomeWhenActivated = false;
}

void GoingHome::logout() {
    game().stillInGame.cancelAsking();
    ScreenState::resetLastInGamePresence();
    if (_logic.isLeaving()) {
        isGoingHome = false;
        return;
    }
    _logic.mode = ApplicationMode::LOGOUT;
    if (game().token.empty()) return;
    _logic.recovery.resetTries();
    _logic.protocol().reconnectFlag = false;
    _logic.goodbye.say(game().token);
    game().token.clear();
}

void GoingHome::handleLogout(const ServerMessage& reply) {
    if (_logic.probe.isRunning()) return _logic.probe.onGamingCheckComplete();
    if (isGoingHome) return leaveChannel();
    if (!_logic.isLeaving() && !_logic.isInSession()) return;  // of somebody else, while a login is awaited
    const std::string& token = reply.session.token;
    const bool isTakenOver = !token.empty() && token == game().token;
    if (ScreenState::isBackground) {
        if (reply.isGameOver()) _logic.turns.endWithResult(reply);
        // Whatever this device said now would take the game back from the other one.
        if (_logic.isLeaving() || isTakenOver) _logic.protocol().disconnect();
        return;
    }
    if (!reply.session.switchToToken.empty()) return _logic.entry.goOnWith(reply.session.switchToToken);
    if (!reply.departure.fromTable.empty()) _logic.leaving.handleLeaveTable(reply);
    if (isTakenOver) {
        leaveToOtherDevice();
    } else if (!reply.turn.nextPlayerID.empty()) {
        _logic.turns.handlePassTurn(reply);
    }
}

void GoingHome::leaveChannel() {
    time().cancel(this, &GoingHome::leaveChannel);
    _logic.protocol().disconnect();
    isGoingHome = false;
    constexpr double BUSY_IS_SEEN = 0.3;  // seconds; a reset shows no such sign
    const bool isReset = _logic.mode == ApplicationMode::INIT;
    time().restart(isReset ? 0 : BUSY_IS_SEEN, this, &GoingHome::goingHome2);
}

void GoingHome::goingHome2() {
    GeneralModel::instance().countPlayTime(false);
    if (!ScreenState::isBG()) ui().removeGameDMT();
    time().restart(0.7, this, &GoingHome::showHome);
}

void GoingHome::showHome() {
    _logic.goodbye.sayAlone();
    const bool isLossToTell = std::exchange(_isLossToTell, false);
    if (ScreenState::isBG()) return;  // home is shown at the return
    const bool isOver = std::exchange(game().stillInGame.isEndUntold, false) && _reason.empty();
    _logic.needToNavigateHomeWhenActivated = false;
    const bool isRefused = _logic.watch.isOnTheWay();  // into a room: none has opened, and the player hasn't read why
    _logic.watch.notStuck();
    GeneralModel& general = GeneralModel::instance();
    if (ScreenState::atHome()) {
        general.send(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE);  // the player never left it
    } else {
        general.updateScreen(ScreenState::SCREEN_HOME);
    }
    const char* news = ScreenState::wasLastInGamePresenceInTheLast() ? "UI_GameRunsOn"
                       : isOver                                      ? "UI_Notif_game_over_lose"
                       : isRefused                                   ? "UI_RoomNotOpened"
                       : isLossToTell                                ? "UI_CheckInternet"
                                                                     : nullptr;
    if (news) general.showWindow("tooltip", news);
    if (const std::string reason = std::exchange(_reason, ""); !reason.empty()) general.showWindow(reason, _words);
    if (ScreenState::atHome()) CommunityManager::instance().self.activateSelfUserProcess(true);
}

void GoingHome::askToLeave(const Callback<>& agreed) {
    if (_logic.turns.isResultDue()) return _logic.turns.showResult();  // nothing more is lost by leaving
    if (models().table.mayLoseGame()) {
        game().updateQuitPopup(agreed);
    } else {
        agreed();
        goingHome1();
    }
}

void GoingHome::backToLobby(const std::string& reason, const std::string& words) {
    _reason = reason;
    _words = words;
    if (game().isGameProgressStatus()) {
        CommunityManager::instance().self.activateSelfUserInfoProcess(true);
        game().account.showFeatureSkillUpdate(4);  // uses the forecast up: it was for this game
    }
    goingHome1();
}

void GoingHome::endRoom() {
    _logic.recovery.cancelReconnects();
    _logic.entry.giveUp();
    resetModels();
}

void GoingHome::resetModels() {
    _logic.probe.cancel();
    game().seatWasTakenFlag = false;  // seats that become free now are not for this player
    _logic.autoPlay.stopFindNextTurn();
    _logic.turns.leaveGame();
    time().cancel(&_logic.replies);
    _logic.send(LogicManagerEvent::ROOM_LEFT);
    for (PlayerModel& player : models().table.players()) player.updateEmptySeat();
    models().table.updateGameEnd();
    models().table.reset();
    models().table.updateAllProperties(0, "");
    models().rack.updateGameEnd();
    game().reset();
    HistoryManager::instance().resetHistory();
    models().refresh();
    _logic.lonely.checkLonelyPlayer();
}

void GoingHome::resetState() {
    _logic.mode = ApplicationMode::INIT;
    game().gameStatus = GameStatus::NONE;
    _logic.recovery.resetTries();
    _logic.entry.expectFirstTableView();
    _logic.protocol().reconnectFlag = false;
}

void GoingHome::logoutAndReset() {
    const bool isKnown = !game().token.empty();
    logout();
    endRoom();
    resetState();
    awaitGoodbye(isKnown);
}

void GoingHome::onlyReset() {
    endRoom();
    resetState();
}

void GoingHome::goHomeAfterError() {
    if (ScreenState::wasLastInGamePresenceInTheLast()) return loseConnection();
    _isLossToTell = !_logic.protocol().isConnected() && ScreenState::inGame();
    goingHome1();
}

void GoingHome::loseConnection() {
    // When a way into a room fails, the player reads something else.
    _isLossToTell = ScreenState::inGame() || _logic.probe.isRunning();
    const PlayerModel* self = models().table.selfPlayer();
    const bool mayBeginUnseen = _logic.seating.isPlaceAwaited || (self && self->playerIsActive && !self->playerInGame);
    if (mayBeginUnseen) _logic.goodbye.saveUp(game().token);
    navigateToReferencePage();
}

void GoingHome::leaveToOtherDevice() {
    if (ScreenState::wasLastInGamePresenceInTheLast()) game().account.leaveGameToOtherDevice();
    ScreenState::resetLastInGamePresence();
    navigateToReferencePage();
    GeneralModel::instance().showWindow("tooltip", "UI_PlaysElsewhere");
}

void GoingHome::navigateToReferencePage() {
    cancel();  // a slower way home may be under way
    onlyReset();
    _logic.protocol().disconnect();
    game().token.clear();  // a game that goes on is not left by a logout at home
    _logic.needToNavigateHomeWhenActivated = true;
    GeneralModel::instance().countPlayTime(false);
    showHome();
    if (!ScreenState::isBG()) ui().removeGameDMT();
}

void GoingHome::leaveForGood() {
    _logic.hasWonWhileAway = false;
    // Without a session no game is left by this: one that runs on waits for its player.
    if (game().token.empty()) ScreenState::retrieveLastInGamePresenceInTheLast("");
    logoutAndReset();
    stopAllRoads();
    _logic.goodbye.sayAlone();
}

void GoingHome::stopAllRoads() {
    ScreenState::updateScreen("");  // the screen of the login is next
    _logic.membershipID.clear();
    _logic.userMD5.clear();
    cancel();
    _logic.probe.cancel();
    _logic.entry.giveUp();
    time().cancel(&_logic.leaving);
    _reason.clear();
    game().stillInGame.isEndUntold = false;
    _logic.recovery.cancelReconnects();
    _logic.protocol().disconnect();
}

void GoingHome::netReconnect() {
    GeneralModel::instance().showWindow("netReconnect");
    stopAllRoads();  // else the channel would connect again by itself, and lead into a room
    if (_logic.mode != ApplicationMode::INIT) resetModels();
    game().stillInGame.cancelAsking();
    game().account.forget();
    game().token.clear();
    resetState();
    game().userRoomDataLoaded = false;
    ui().resetUI();
    CommunityManager::instance().forgetPlayer();
}

}  // namespace tilvora
