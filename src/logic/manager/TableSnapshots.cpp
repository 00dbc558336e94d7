#include "logic/manager/TableSnapshots.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/NotificationsManager.h"

namespace tilvora {

namespace {

constexpr int TOO_LATE_TO_JOIN = 5;  // seconds before a game begins

using List = std::vector<std::string>;

List listOf(const MethodObject& message, std::string_view name) {
    return message.getArrayParam(name).value_or(List());
}

/// Missing entries read as "".
const std::string& at(const List& list, size_t place) {
    static const std::string NONE;
    return place < list.size() ? list[place] : NONE;
}

}  // namespace

void TableSnapshots::handleGetTableView(const MethodObject& reply) {
    _logic.entry.onTableViewCame();
    if (!ScreenState::inGame() || !_logic.isInSession()) return;

    _logic.turns.showResult();
    // Without counts there are no tiles to speak of.
    const bool hasTiles = reply.has("PlayerNumOfTiles");
    const auto textOf = [&](const char* name) { return hasTiles ? reply.getStringParam(name) : ""; };
    game().room.roomAccessPermission = reply.getIntParam("AccessPermission");
    game().updateAllProperties({.status = reply.getStringParam("GameStatus"),
                                .leftTime = reply.getTimeParam("GameTurnTimeExpiration"),
                                .gameID = reply.getIntParam("GameID"),
                                .nextTurnPlayerID = reply.getStringParam("NextTurnPlayerID")});
    updateSeats(reply);
    const int pool = hasTiles ? reply.getIntParam("PoolTilesCount") : 10;
    models().table.updateAllProperties(game().isGameProgressStatus() ? pool : -1,
                                       replaceAll(textOf("TableSets"), "_", ""));
    models().rack.updateAllProperties(textOf("Tiles"));
    replayMoves(textOf("TilesMove"));
    if (game().account.wasUserBalanceLoaded()) game().account.updateUserBalance(game().account.userBalance);
    game().account.informUIwithPlayerSkill();
    models().refresh();
    findPlace(reply);
}

void TableSnapshots::updateSeats(const MethodObject& reply) {
    const List seats = listOf(reply, "PlayerSeatNumbers"), ids = listOf(reply, "PlayerIDs");
    const List members = listOf(reply, "UserIDs"), joined = listOf(reply, "PlayerJoinedGame");
    const List playing = listOf(reply, "PlayerInGame"), counts = listOf(reply, "PlayerNumOfTiles");
    const List scores = listOf(reply, "PlayerScore");
    for (PlayerModel& player : models().table.players()) {
        const auto found = std::ranges::find(seats, std::to_string(player.seatNumber()));
        if (found == seats.end()) {
            player.updateEmptySeat();
            continue;
        }
        const auto i = static_cast<size_t>(found - seats.begin());
        player.updateAllProperties({.isActive = toFlag(at(joined, i)),
                                    .isInGame = toFlag(at(playing, i)),
                                    .tiles = toInt(at(counts, i)),
                                    .playerID = at(ids, i),
                                    .membershipID = at(members, i),
                                    .isReconnected = _logic.protocol().reconnectFlag,
                                    .score = scores.empty() ? std::nullopt : std::optional(toInt(at(scores, i)))});
        player.activatePlayerDataProcess(true);
        game().robots.isRobotsIn(player.membershipID, player.playerIsActive);
        game().updateTempPlayersSeat(player.playerID, player.seatNumber());
    }
    models().table.updateJoinOrLeaveTable();
}

void TableSnapshots::replayMoves(const std::string& moves) {
    HistoryManager::instance().resetHistory();
    for (const std::string& piece : split(moves, ";")) {
        Move move = Move::parseTileMove(piece + ";");
        if (move.entries.empty()) continue;
        if (!game().isSelfTurn()) move.setReverseMove();
        if (_logic.actions.moveTilesSwitch(move)) HistoryManager::instance().addMove(move);
        models().rack.updateGameButtons();
    }
}

void TableSnapshots::findPlace(const MethodObject& reply) {
    const std::string status = reply.getStringParam("GameStatus");
    const bool isRunning = status == GameStatus::PROGRESS;
    const bool isTooLate =
        isRunning || (status == GameStatus::PENDING && reply.getTimeParam("GameTurnTimeExpiration") < TOO_LATE_TO_JOIN);
    const PlayerModel* self = models().table.selfPlayer();
    _logic.send(LogicManagerEvent::BONUS_COUNTDOWN_UPDATE, {});
    if (self) {
        _logic.turns.askStillInGame();
        _logic.lonely.checkLonelyPlayer();
        const bool isWaiting = self->playerIsSitting && !self->playerIsActive && !self->playerInGame;
        if (isWaiting && !isTooLate && !game().isResultOpen) _logic.entry.joinGame(true);
        if (std::exchange(_logic.recovery.isViewAfterMoveError, false)) {
            BasicResourceManager::instance().pingServer("GTB_after_tile", false);
        }
    } else if (!reply.getStringParam("Tiles").empty()) {
        track("ErrorRackNoSelf_" + std::to_string(game().room.catID));
    }
    if (isRunning && self && self->playerInGame) {
        _logic.send(LogicManagerEvent::PLAYER_IN_GAME);
    } else if (isRunning) {
        time().after(0.2, this, &TableSnapshots::offerOtherRoom);
        ScreenState::resetLastInGamePresence();
    } else if (!self && !isTooLate) {
        _logic.entry.takeFreeSeat();
    }
}

void TableSnapshots::offerOtherRoom() {
    game().showPlayOtherRoomPopup(false);
}

void TableSnapshots::handleStartGame(const MethodObject& message) {
    PlayerModel* self = models().table.selfPlayer();
    if (ScreenState::isBackground) {
        if (!self || !self->playerIsActive) return;
        track("LNotif_started");
        NotificationsManager::instance().showLocalNotification({"Game has started", "Good luck!", 2});
        game().showGameCost(true);
        CommunityManager::instance().self.checkFutureSkill();
        return _logic.turns.onGameStarted();
    }
    if (_logic.nonReadyState() || !game().isGamePendingStatus()) return;

    GameModel::Start start{.gameID = message.getIntParam("GameID"),
                           .turnTime = message.getTimeParam("GameTurnTimeOut"),
                           .nextTurnPlayerID = message.getStringParam("NextTurnPlayerID")};
    for (const std::string& pair : split(message.getStringParam("TurnKeysList"), ";")) {
        const List parts = split(pair);
        if (parts.size() == 2) start.turnKeys[parts[0]] = toInt(parts[1]);
    }
    game().updateStartGame(start);
    HistoryManager::instance().resetHistory();
    models().rack.updateStartGame(message.getStringParam("PlayerRack"));
    models().table.updateStartGame(message.getIntParam("PoolTilesCount"));

    const List ids = listOf(message, "PlayerIDs"), counts = listOf(message, "PlayerNumOfTiles");
    const List scores = listOf(message, "PlayerScore");
    int order = 0;
    for (PlayerModel& player : models().table.players()) {
        const auto found = std::ranges::find(ids, player.playerID);
        if (player.playerID.empty() || found == ids.end()) continue;
        const auto i = static_cast<size_t>(found - ids.begin());
        player.updateStartGame(toInt(at(counts, i)),
                               {.turnKey = start.turnKeys[player.playerID],
                                .isStarting = player.playerID == start.nextTurnPlayerID,
                                .playerAnimarionOrder = order++},
                               scores.empty() ? std::nullopt : std::optional(toInt(at(scores, i))));
        game().updateTempPlayersSeat(player.playerID, player.seatNumber());
    }
    game().refresh();
    const bool isPlaying = self && self->playerInGame;
    if (isPlaying) {
        if (game().isSelfTurn()) _logic.turns.sendEmptyChatToRobots_IfNeeded();
        _logic.turns.onGameStarted();
        RoomTypesManager::instance().onGameStarted(game().room.catID, game().isOwner());
        time().after(1, this, &TableSnapshots::checkFutureSkill);
    } else {
        offerOtherRoom();
        ScreenState::resetLastInGamePresence();
    }
    game().showGameCost(isPlaying);
    models().refresh();
    constexpr int LATE_TURN = 4;  // seconds
    _logic.setFeedbackCount(start.turnTime + LATE_TURN);
    _logic.send(LogicManagerEvent::BONUS_COUNTDOWN_UPDATE, {});
}

void TableSnapshots::checkFutureSkill() {
    CommunityManager::instance().self.checkFutureSkill();
}

}  // namespace tilvora
