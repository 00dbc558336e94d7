#include "logic/manager/EnteringRoom.h"

#include <algorithm>

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/PARAMETERS.h"
#include "framework/protocol/MessageParser.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/general/GeneralController.h"
#include "logic/general/GeneralModel.h"
#include "logic/general/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

bool isTableFull() {
    return models().table.numberOfPlayers() >= PARAMETERS::instance().get_MAX_PLAYERS();
}

/// Seconds. Others' messages may go on all the while, so the channel itself misses nothing.
constexpr double VIEW_ANSWER = 12;

bool isStarting(std::string_view status) {
    return status == GameStatus::SESSION_DETERMINED || status == GameStatus::LOGIN;
}

}  // namespace

/// A step that needs the game screen's art, and a player who looks at it.
struct EnteringRoom::Gate {
    const char *backgroundLabel, *artLabel;
    /// In the background within three minutes of a game: skip the step, keep the session.
    bool sparesPlayers = true;
    bool saysGoodbye = true;  // to the server
};

bool EnteringRoom::isClosed(const Gate& gate) {
    const bool isAway = ScreenState::isBG();
    if (!isAway && ui().isGameDMTReady()) return false;
    if (isAway && gate.sparesPlayers && ScreenState::wasLastInGamePresenceInTheLast()) return true;
    track(isAway ? gate.backgroundLabel : gate.artLabel);
    if (isAway) _logic.needToNavigateHomeWhenActivated = true;
    if (gate.saysGoodbye) {
        _logic.home.logoutAndReset();
    } else {
        _logic.home.onlyReset();
        _logic.protocol().disconnect();
    }
    return true;
}

bool EnteringRoom::mayGoOn() {
    return !isClosed({.backgroundLabel = "coffee_dmt_98", .artLabel = "coffee_dmt_99", .sparesPlayers = false});
}

void EnteringRoom::begin(unsigned category, int roomID) {
    time().cancel(this);
    CommunityManager::instance().rooms.giveUp();
    ScreenState::isPWFmode = false;
    goToVipID = category;
    game().goToRoomId = roomID;
    game().joinRoomFumidMemID.clear();
}

void EnteringRoom::giveUp() {
    begin(0, -1);
    BasicResourceManager::instance().followID.clear();
}

void EnteringRoom::breakOff() {
    if (!ScreenState::wasLastInGamePresenceInTheLast()) return _logic.home.logoutAndReset();
    _logic.needToNavigateHomeWhenActivated = true;
    _logic.home.onlyReset();
    _logic.protocol().disconnect();
}

void EnteringRoom::goToRoom(unsigned category, int roomID) {
    _logic.home.cancel();
    begin(category, roomID);
    expectFirstTableView();
    _logic.mode = ApplicationMode::INIT;
    _logic.protocol().connect();
}

void EnteringRoom::changeRoom(unsigned category) {
    begin(category, -1);
    _logic.leaving.leaveRoom();
}

void EnteringRoom::resumeGame() {
    _logic.mode = ApplicationMode::READY;
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    getTableView();
}

void EnteringRoom::login() {
    if (!_logic.isLoginDue()) return;
    if (!_logic.probe.isRunning() &&
        isClosed({.backgroundLabel = "coffee_dmt_103", .artLabel = "coffee_dmt_104", .saysGoodbye = false})) {
        return;
    }
    if (_logic.membershipID.empty()) {
        _logic.send(LogicManagerEvent::CRITICAL_ERROR);
    } else {
        _logic.protocol().login(_logic.membershipID, _logic.userMD5);
    }
}

void EnteringRoom::handleLogin(const ServerMessage& reply) {
    if (_logic.probe.isRunning()) return _logic.probe.handleGamingSessionsCheck(reply);
    if (_logic.mode != ApplicationMode::INIT) return;
    _logic.mode = ApplicationMode::READY;
    if (isClosed({.backgroundLabel = "coffee_dmt_73", .artLabel = "coffee_dmt_74", .saysGoodbye = false})) return;

    MessageParser::instance().clientID(_clientIDScale += 1000);
    _logic.send(LogicManagerEvent::LOGED_IN);
    game().updateNewSession(std::string(GameStatus::LOGIN), reply.session.token, reply.playerID);
    _logic.protocol().setSessionTimeout(reply.session.minutes);

    lastTokenRoomIdArr.clear();
    std::string open;  // of several games we take the first; the others run out by themselves
    const auto tokens = reply.session.openTokens;
    const auto rooms = reply.session.openRooms;
    for (size_t i = 0; i < tokens.size() && i < rooms.size(); ++i) {
        if (rooms[i] == "-1" || tokens[i].empty()) continue;
        lastTokenRoomIdArr[tokens[i]] = rooms[i];
        if (open.empty()) open = tokens[i];
    }
    analyseSessions(open);
}

void EnteringRoom::analyseSessions(const std::string& openToken) {
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    std::string& followed = BasicResourceManager::instance().followID;
    if (!followed.empty()) {
        joinRoom("", std::exchange(followed, ""));
        followed.clear();
    } else if (openToken.empty()) {
        joinRoom();
    } else {
        clientSwitchToToken(openToken, lastTokenRoomIdArr[openToken]);
    }
}

void EnteringRoom::clientSwitchToToken(const std::string& token, const std::string& roomID) {
    game().token = token;
    game().room.roomID = roomID;
    if (token.empty() || roomID.empty()) return login();
    if (!userRoomDataLoaded) {
        CommunityManager::instance().rooms.activateUserRoomProcess(false);
        CommunityManager::instance().rooms.activateUserRoomProcess(true);
        return;  // the view is asked for when the rules are here
    }
    resumeGame();
}

void EnteringRoom::joinRoom(const std::string& roomID, const std::string& friendMembership) {
    if (isClosed({.backgroundLabel = "coffee_dmt_70", .artLabel = "coffee_dmt_71", .sparesPlayers = false})) return;
    game().seatWasTakenFlag = false;
    _refusedSeats = 0;
    _isPlaceAwaited = false;
    game().stillInGame.cacelAskinginGame();
    if (_logic.isLeaving() || !isStarting(game().gameStatus)) return;
    if (game().token.empty()) return _logic.send(LogicManagerEvent::CRITICAL_ERROR);

    BasicLogicProtocol::RoomWish wish{.roomID = roomID, .followedMember = friendMembership};
    if (roomID.empty() && friendMembership.empty() && game().goToRoomId > 0) {
        wish.roomID = std::to_string(std::exchange(game().goToRoomId, -1));
    }
    if (goToVipID > 1) {
        wish.forcedFromSkill = RoomTypesManager::instance().getRoomIsForcedFromSkill(goToVipID);
        wish.categoryID = std::to_string(std::exchange(goToVipID, 0));
    }
    _logic.protocol().joinRoom(game().token, wish);
    if (!friendMembership.empty()) BasicResourceManager::instance().followID = friendMembership;
}

void EnteringRoom::handleJoinRoom(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    const bool isOwn = game().isPlayerSelf(reply.arrival.playerID);
    const Gate gate{.backgroundLabel = "coffee_dmt_89", .artLabel = "coffee_dmt_88"};
    if ((isOwn || !ScreenState::isBG()) && isClosed(gate)) return;
    if (reply.refusal.code == 1407) {
        GeneralController::instance().notStuck();  // the player reads why there
        _logic.home.goingHome1();
        return time().after(2, this, &EnteringRoom::onLowSkill);
    }

    if (isOwn) {
        game().room.roomID = reply.arrival.roomID;
        game().room.roomAccessPermission = reply.table.access;
        if (game().room.roomID == "0") return BasicResourceManager::instance().pingServer("Room=0");
        CommunityManager::instance().rooms.activateUserRoomProcess(true);
    } else if (const int seat = reply.arrival.seat; seat > 0) {
        seatPlayer(reply, seat);
        if (models().table.selfSeatNumber() < 0 && isTableFull()) {
            track("coffee_otherJoined_noSeatSelf");
            track("coffee_otherJoined_noSeatSelf_" + std::to_string(game().room.catID));
            game().updateJoinTableError(1403);
        }
    }
    _logic.lonely.checkLonelyPlayer();
}

void EnteringRoom::onLowSkill() {
    game().updateJoinTableError(1407);
}

void EnteringRoom::seatPlayer(const ServerMessage& reply, int seatNumber) {
    PlayerModel* seat = models().table.getPlayerBySeat(seatNumber);
    if (!seat) return;
    seat->updateAllProperties({.playerID = reply.arrival.playerID,
                               .membershipID = reply.arrival.membershipID,
                               .isReconnected = _logic.protocol().reconnectFlag});
    game().robots.isRobotsIn(seat->membershipID, true);
    models().table.updateJoinOrLeaveTable();
    seat->activatePlayerDataProcess(true);
    seat->refresh();
    models().table.refresh();
}

void EnteringRoom::getTableView() {
    if (!_logic.isInSession()) return;
    if (isClosed({.backgroundLabel = "coffee_dmt_94", .artLabel = "coffee_dmt_95"})) return;
    if (_gtvRetries++ >= RECOVERY_RETRIES) {
        track("coffee_gtvRetries_limit_" + std::to_string(_gtvRetries));
        return _logic.initiateReconnect();
    }
    // Without a token the server says so, and a new login follows.
    if (game().token.empty()) BasicResourceManager::instance().pingServer("TOKEN_gtv", false);
    _logic.protocol().getTableView(game().token);
    time().restart(VIEW_ANSWER, this, &EnteringRoom::onNoTableView);
}

void EnteringRoom::onNoTableView() {
    if (!ScreenState::isBG()) getTableView();
}

void EnteringRoom::expectFirstTableView() {
    _isFirstView = true;
    onTableViewCame();
}

void EnteringRoom::onTableViewCame() {
    _gtvRetries = 0;
    _isViewOutdated = false;
    time().cancel(this, &EnteringRoom::onNoTableView);
}

void EnteringRoom::handleTableView(const ServerMessage& reply) {
    if (_isFirstView) {
        handleInitialGameState(reply);
    } else {
        _logic.snapshots.handleGetTableView(reply);
    }
}

void EnteringRoom::handleInitialGameState(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    _isFirstView = false;
    const bool wasPlaceAwaited = std::exchange(_isPlaceAwaited, false);
    _logic.snapshots.handleGetTableView(reply);
    // A server that shows the table, but never gives a place there, is not tried for ever.
    if (!wasPlaceAwaited || !_isPlaceAwaited) _logic.recovery.resetTries();

    const BasicResourceManager& resources = BasicResourceManager::instance();
    const bool isPractice = game().room.catID == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
    const bool isFollowing =
        !resources.followID.empty() && !_logic.protocol().reconnectFlag && !resources.isTutorialMode;
    // In other rooms the view that the game screen asks for chooses the seat.
    if ((isPractice || isFollowing) && !models().table.isSelfPlayer()) takeSeat(1);
    _logic.mode = ApplicationMode::READY;
    _logic.send(LogicManagerEvent::STATE_COMPLETE);
    if (isPractice) _logic.lonely.addPracticeRobots();
}

void EnteringRoom::showGame() {
    if (isClosed({.backgroundLabel = "coffee_dmt_101", .artLabel = "coffee_dmt_100", .sparesPlayers = false})) return;
    GeneralModel::instance().showGameRoom();
    time().restart(0.1, this, &EnteringRoom::getTableView);
    if (!game().account.selfUser) return;
    const std::string ids = GeneralCachManager::instance().saveUserId(toText(game().account.selfUser->id));
    track("cookie_users_" + std::to_string(std::ranges::count(ids, ',') + 1));
}

void EnteringRoom::takeFreeSeat() {
    takeSeat(models().table.freeSeat());
}

void EnteringRoom::takeSeat(int seat) {
    constexpr int MOST_REFUSALS = 2;  // another player can be faster once
    if (seat > 0 && _refusedSeats < MOST_REFUSALS) joinTable(seat);
}

void EnteringRoom::handleSeatRefused(int code) {
    if (!_logic.isInSession()) return;
    constexpr int TAKEN = 1403, ANONYMOUS = 1405;
    const bool mayTryAnother = code == TAKEN && _refusedSeats == 0;
    _refusedSeats += mayTryAnother ? 1 : 2;
    if (code != ANONYMOUS) {
        _logic.mode = ApplicationMode::READY;
        if (!ScreenState::inGame()) {
            _logic.send(LogicManagerEvent::STATE_COMPLETE);  // the player watches
        } else if (mayTryAnother) {
            getTableView();
        }
    }
    game().updateJoinTableError(code);
}

void EnteringRoom::joinTable(int seat) {
    game().stillInGame.cacelAskinginGame();
    if (_logic.isLeaving()) return;
    if (isTableFull()) {
        game().updateJoinTableError(1403);
    } else {
        _isPlaceAwaited = true;
        _logic.protocol().joinTable(game().token, std::to_string(seat));
    }
}

void EnteringRoom::handleJoinTable(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    const int seat = reply.arrival.seat;
    seatPlayer(reply, seat);
    if (!game().isPlayerSelf(reply.arrival.playerID)) return _logic.lonely.checkLonelyPlayer();
    _isPlaceAwaited = false;
    if (seat <= 0) {
        track("coffee_joinTable_noSeat");
        track("coffee_joinTable_noSeat_" + std::to_string(seat));
    }
    _logic.lonely.checkLonelyPlayer();
    joinGame();
}

void EnteringRoom::joinGame(bool isForced) {
    game().stillInGame.cacelAskinginGame();
    if (!isForced && _logic.isBeforeTable()) return;
    if (game().account.canJoinGame()) {
        _isPlaceAwaited = true;
        _logic.protocol().joinGame(game().token);
    } else {
        time().after(2, this, &EnteringRoom::onNoMoney);
    }
}

void EnteringRoom::onNoMoney() {
    _logic.leaving.leaveTable();
}

void EnteringRoom::handleJoinGame(const ServerMessage& reply) {
    if (_logic.nonReadyState()) return;
    if (game().isPlayerSelf(reply.countdown.playerID)) _isPlaceAwaited = false;
    if (reply.countdown.seconds != 0) handlePrepareGame(reply);
    PlayerModel* player = models().table.getPlayerByID(reply.countdown.playerID);
    if (!player) return;
    player->updateJoinGame(true);
    player->refresh();
    _logic.lonely.checkLonelyPlayer();
}

void EnteringRoom::handlePrepareGame(const ServerMessage& reply) {
    if (_logic.nonReadyState() || game().gameStatus != GameStatus::NO_GAME) return;
    int seconds = reply.countdown.seconds;
    if (seconds == 0) seconds = reply.countdown.levelSeconds;
    if (seconds == 0) return;
    constexpr int LATE_START = 4;  // seconds
    game().updatePrepareGame(seconds);
    game().refresh();
    _logic.setFeedbackCount(seconds + LATE_START);
}

}  // namespace tilvora
