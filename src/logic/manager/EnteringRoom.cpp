#include "logic/manager/EnteringRoom.h"

#include <algorithm>
#include <utility>

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/Refusal.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// Seconds. Messages about others may keep coming, so the channel itself does not miss this answer.
constexpr double VIEW_ANSWER = 12;

StartParameters& startParameters() {
    return BasicResourceManager::instance().flashvarsParams();
}

bool isStarting(std::string_view status) {
    return status == GameStatus::SESSION_DETERMINED || status == GameStatus::LOGIN;
}

}  // namespace

/// A step that needs the game screen's art, and a game that is not in the background.
struct EnteringRoom::Gate {
    const char *backgroundLabel, *artLabel;
    /// In the background within three minutes of a game: skip the step, keep the session.
    bool sparesPlayers = true;
    bool saysGoodbye = true;  // to the server
};

bool EnteringRoom::turnBackUnlessReady(const Gate& gate) {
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

void EnteringRoom::goOnToTable() {
    // Anew: the first server may have been silent when it was asked for the room's rules.
    if (_logic.watch.isOnTheWay()) _logic.watch.watchForStuck();
    const Gate gate{.backgroundLabel = "coffee_dmt_98", .artLabel = "coffee_dmt_99", .sparesPlayers = false};
    if (!turnBackUnlessReady(gate)) time().restart(2, this, &EnteringRoom::getTableView);
}

void EnteringRoom::begin(const NextRoom& next) {
    time().cancel(this);
    time().cancel(&_logic.seating);
    _logic.seating.isPlaceAwaited = false;
    _logic.snapshots.expectOpenGame(false);
    CommunityManager::instance().rooms.giveUp();
    ScreenState::isPWFmode = false;
    game().nextRoom = next;
}

void EnteringRoom::giveUp() {
    begin({});
}

void EnteringRoom::breakOff() {
    ScreenState::wasLastInGamePresenceInTheLast() ? _logic.home.navigateToReferencePage()
                                                  : _logic.home.logoutAndReset();
}

void EnteringRoom::goToRoom(unsigned category, int roomID) {
    _logic.home.cancel();
    // The wish to follow a friend came before the game's art was made, or with the start of the program.
    const std::string first = startParameters().claim("FollowUMID"), &wished = game().nextRoom.followedMember;
    const std::string followed = roomID > 0 ? "" : wished.empty() ? first : wished;
    begin({.category = category,
           .roomID = roomID,
           .followedMember = followed,
           .isReturn = ScreenState::wasLastInGamePresenceInTheLast()});
    expectFirstTableView();
    _logic.mode = ApplicationMode::INIT;
    _logic.protocol().connect();
}

void EnteringRoom::changeRoom(unsigned category) {
    begin({.category = category});
    _logic.leaving.leaveRoom();
}

void EnteringRoom::resumeGame() {
    _logic.mode = ApplicationMode::READY;
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    _logic.snapshots.expectLostMoves();
    if (ScreenState::isBG()) return;  // the return asks for the table
    // The room's rules may have got lost with the connection, and tell what a game costs.
    const bool areRulesKnown = toText(game().tmpUserRoom.id) == game().room.roomID;
    areRulesKnown ? getTableView() : askForRules();
}

void EnteringRoom::login() {
    if (!_logic.isLoginDue()) return;
    const Gate gate{.backgroundLabel = "coffee_dmt_103", .artLabel = "coffee_dmt_104", .saysGoodbye = false};
    if (!_logic.probe.isRunning() && turnBackUnlessReady(gate)) return;
    if (_logic.membershipID.empty()) {
        _logic.send(LogicManagerEvent::CRITICAL_ERROR);
    } else {
        _logic.protocol().login(_logic.membershipID, _logic.userMD5);
    }
}

void EnteringRoom::loginAnew() {
    game().token.clear();
    game().gameStatus = GameStatus::NONE;
    _logic.mode = ApplicationMode::INIT;
    login();
}

void EnteringRoom::goOnWith(const std::string& token) {
    const bool isGameWanted = _logic.seating.isGameWanted;
    game().token = token;
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    game().nextRoom = {.roomID = toInt(game().room.roomID)};
    expectFirstTableView();
    joinRoom();
    _logic.seating.isGameWanted = isGameWanted;  // the player has chosen no new room
}

void EnteringRoom::handleLogin(const ServerMessage& reply) {
    if (_logic.probe.isRunning()) return _logic.probe.handleGamingSessionsCheck(reply);
    if (_logic.mode != ApplicationMode::INIT) return;
    _logic.mode = ApplicationMode::READY;
    const Gate gate{.backgroundLabel = "coffee_dmt_73", .artLabel = "coffee_dmt_74", .saysGoodbye = false};
    if (turnBackUnlessReady(gate)) return;

    MessageParser::instance().clientID(_clientIDScale += 1000);
    game().updateNewSession(std::string(GameStatus::LOGIN), reply.session.token, reply.playerID);
    _logic.protocol().setSessionTimeout(reply.session.minutes);

    takeWay(_logic.wayBack.openGameOf(reply.session));
}

void EnteringRoom::takeWay(const std::optional<WayBack::OpenGame>& open) {
    // The player's own rooms cost nothing.
    const bool isGameOpen = ScreenState::wasLastInGamePresenceInTheLast();  // not when its end has been told meanwhile
    const bool mayReturn = !ScreenState::inGame() && (isGameOpen || game().nextRoom.isReturn);
    const bool isOwnRoom = game().nextRoom.roomID > 0;
    const bool isTableLost = ScreenState::inGame() && !_logic.watch.isOnTheWay();
    game().gameStatus = GameStatus::SESSION_DETERMINED;
    if (mayReturn && !open) CommunityManager::instance().checkBalance();  // that game may have been won
    // At home the player reads that any room leads back to a game that runs, a friend's as well.
    if (!game().nextRoom.followedMember.empty() && (!open || ScreenState::inGame())) {
        joinNewRoom();
    } else if (open && isTableLost && open->token != _tableToken && !models().table.isSelfInGame()) {
        _logic.home.leaveToOtherDevice();  // nobody has wished to go on here
    } else if (open) {
        // The start has asked already.
        _logic.probe.isUnderWay() ? _logic.wayBack.goBackTo(*open) : _logic.wayBack.askForGame(*open);
    } else if (_logic.probe.isUnderWay() || (mayReturn && !isOwnRoom)) {  // no other game has been wished for
        _logic.watch.notStuck();
        game().stillInGame.isEndUntold = isGameOpen || _logic.probe.isUnderWay();
        _logic.home.goingHome1();
    } else if (isTableLost) {
        onTableLost();
    } else {
        joinNewRoom();
    }
}

void EnteringRoom::joinNewRoom() {
    // Else the state of the new table would look as if the player had lost a seat there.
    if (PlayerModel* self = models().table.selfPlayer()) self->updateEmptySeat();
    joinRoom();
}

void EnteringRoom::onTableLost() {
    constexpr double NEW_START = 60;  // seconds; a server that begins anew is back sooner
    const PlayerModel* self = models().table.selfPlayer();
    const bool wasPlaying = self && self->playerInGame;
    const bool mayHavePlayed = wasPlaying || (self && _logic.seating.silence() > NEW_START);
    if (!_logic.seating.isGameWanted || mayHavePlayed) {
        ScreenState::resetLastInGamePresence();
        if (wasPlaying) game().stillInGame.isEndUntold = true;
        return _logic.home.loseConnection();  // another game costs coins
    }
    // Back into the same room: in others a game may cost more. If a way there broke off, it is still the next one.
    if (!game().room.roomID.empty()) game().nextRoom.roomID = toInt(game().room.roomID);
    joinNewRoom();
}

/// Asks for the room's rules. When they are here the table's state is next.
void EnteringRoom::askForRules() {
    RoomRules& rooms = CommunityManager::instance().rooms;
    rooms.activateUserRoomProcess(false);  // it may wait for an answer that got lost with the connection
    rooms.activateUserRoomProcess(true);
}

void EnteringRoom::joinRoom() {
    const Gate gate{.backgroundLabel = "coffee_dmt_70", .artLabel = "coffee_dmt_71", .sparesPlayers = false};
    if (turnBackUnlessReady(gate)) return;
    game().seatWasTakenFlag = false;
    _logic.seating.begin();
    game().stillInGame.cancelAsking();
    if (_logic.isLeaving() || !isStarting(game().gameStatus)) return;
    if (game().token.empty()) return _logic.send(LogicManagerEvent::CRITICAL_ERROR);

    const NextRoom& next = game().nextRoom;  // it is asked for again if the connection breaks on the way
    BasicLogicProtocol::RoomWish wish{.followedMember = next.followedMember,
                                      .roomLastUpdate = startParameters().text("RoomLastUpdate")};
    if (next.followedMember.empty() && next.roomID > 0) wish.roomID = std::to_string(next.roomID);
    if (next.category > 1) {
        wish.forcedFromSkill = RoomTypesManager::instance().getRoomIsForcedFromSkill(next.category);
        wish.categoryID = std::to_string(next.category);
    }
    game().room.roomID.clear();  // the answer names the new one
    _logic.protocol().joinRoom(game().token, wish);
}

void EnteringRoom::handleJoinRoom(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    const bool isOwn = game().isPlayerSelf(reply.arrival.playerID);
    const Gate gate{.backgroundLabel = "coffee_dmt_89", .artLabel = "coffee_dmt_88"};
    if ((isOwn || !ScreenState::isBG()) && turnBackUnlessReady(gate)) return;
    if (reply.refusal.code == Refusal::WrongSkill) {
        _logic.watch.notStuck();  // the player reads why there
        _logic.home.goingHome1();
        return time().after(2, this, &EnteringRoom::onLowSkill);
    }

    if (isOwn) {
        game().room.roomID = reply.arrival.roomID;
        game().room.roomAccessPermission = reply.table.access;
        if (game().room.roomID == "0") return BasicResourceManager::instance().pingServer("Room=0");
        askForRules();
    } else if (const int seat = reply.arrival.seat; seat > 0) {
        _logic.seating.seatPlayer(reply, seat);
        if (models().table.selfSeatNumber() < 0 && models().table.isFull()) {
            track("coffee_otherJoined_noSeatSelf");
            track("coffee_otherJoined_noSeatSelf_" + std::to_string(game().room.catID));
            game().updateJoinTableError(Refusal::NoSeat);
        }
    }
    _logic.lonely.checkLonelyPlayer();
}

void EnteringRoom::onLowSkill() {
    game().updateJoinTableError(Refusal::WrongSkill);
}

void EnteringRoom::getTableView() {
    if (!_logic.isInSession()) return;
    if (turnBackUnlessReady({.backgroundLabel = "coffee_dmt_94", .artLabel = "coffee_dmt_95"})) return;
    if (_gtvRetries++ >= VIEW_RETRIES) {
        track("coffee_gtvRetries_limit_" + std::to_string(_gtvRetries));
        return _logic.initiateReconnect();
    }
    // Without a token the server says so, and a new login follows.
    if (game().token.empty()) BasicResourceManager::instance().noteIncident("TOKEN_gtv");
    _logic.protocol().getTableView(game().token);
    ++_viewsUnderWay;
    time().restart(VIEW_ANSWER, this, &EnteringRoom::onNoTableView);
}

void EnteringRoom::onNoTableView() {
    if (!ScreenState::isBG()) getTableView();
}

void EnteringRoom::handleViewRefused(const ServerMessage& reply) {
    constexpr double PAUSE = 1;  // second
    endRequest();
    if (_logic.wayBack.isAnswerAwaited()) return _logic.wayBack.onAnswer(reply);
    time().restart(PAUSE, this, &EnteringRoom::onNoTableView);
}

void EnteringRoom::expectFirstTableView() {
    _isFirstView = true;
    _logic.wayBack.forgetQuestion();
    _viewsUnderWay = _outdatedViews = 0;
    onTableViewCame();
}

bool EnteringRoom::onTableViewCame() {
    _gtvRetries = 0;
    time().cancel(this, &EnteringRoom::onNoTableView);
    return endRequest();
}

bool EnteringRoom::endRequest() {
    _viewsUnderWay = std::max(0, _viewsUnderWay - 1);
    if (_outdatedViews == 0) return true;
    --_outdatedViews;
    return false;
}

void EnteringRoom::handleTableView(const ServerMessage& reply) {
    if (ScreenState::isBackground) {
        onTableViewCame();  // the return asks anew
    } else if (_logic.wayBack.isAnswerAwaited()) {
        onTableViewCame();
        _logic.wayBack.onAnswer(reply);
    } else if (_isFirstView) {
        handleInitialGameState(reply);
    } else {
        _logic.snapshots.handleGetTableView(reply);
    }
}

void EnteringRoom::handleInitialGameState(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    _isFirstView = false;
    _tableToken = game().token;
    const bool isSeated = std::ranges::find(reply.players.ids, game().playerID) != reply.players.ids.end();
    // The player came back to an open game that has ended meanwhile.
    if (!ScreenState::inGame() && !_logic.seating.isGameWanted && !isSeated) {
        game().stillInGame.isEndUntold = true;
        return _logic.home.goingHome1();
    }
    const bool wasPlaceAwaited = std::exchange(_logic.seating.isPlaceAwaited, false);
    _logic.snapshots.handleGetTableView(reply, wasPlaceAwaited);
    _logic.leaving.tell();
    _logic.recovery.endReloadNotice();
    // A server that shows the table, but never gives a place there, is not tried for ever.
    if (!wasPlaceAwaited || !_logic.seating.isPlaceAwaited) _logic.recovery.resetTries();

    const bool isPractice = game().room.catID == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
    // In other rooms the game screen asks for the table's state anew, and that leads to a seat.
    if (isPractice && !models().table.isSelfPlayer()) _logic.seating.takeSeat(1);
    _logic.mode = ApplicationMode::READY;
    _logic.send(LogicManagerEvent::STATE_COMPLETE);
    if (isPractice) _logic.lonely.addPracticeRobots();
}

void EnteringRoom::showGame() {
    const Gate gate{.backgroundLabel = "coffee_dmt_101", .artLabel = "coffee_dmt_100", .sparesPlayers = false};
    if (turnBackUnlessReady(gate)) return;
    const NextRoom room = std::exchange(game().nextRoom, {});
    _logic.probe.cancel();
    GeneralModel::instance().showGameRoom();
    if (room.news) GeneralModel::instance().showWindow("tooltip", room.news);
    if (!room.followedMember.empty()) _logic.send(LogicManagerEvent::FRIEND_FOLLOWED, std::string(room.followedMember));
    time().restart(0.1, this, &EnteringRoom::getTableView);
    _logic.recovery.watchTable();
    if (!game().account.selfUser) return;
    const std::string ids = GeneralCachManager::instance().saveUserId(toText(game().account.selfUser->id));
    track("cookie_users_" + std::to_string(std::ranges::count(ids, ',') + 1));
}

}  // namespace tilvora
