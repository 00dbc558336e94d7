#include "logic/manager/TableSnapshots.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/manager/Missed.h"
#include "logic/manager/NotificationsManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

namespace {

constexpr int TOO_LATE_TO_JOIN = 5;   // seconds before a game begins
constexpr size_t MOST_TOGETHER = 22;  // tiles that move in one go: a row of the table

using List = ServerMessage::List;

/// Missing entries read as "".
const std::string& at(const List& list, size_t place) {
    static const std::string NONE;
    return place < list.size() ? list[place] : NONE;
}

AtTable atTable() {
    const PlayerModel* self = models().table.selfPlayer();
    if (!self) return AtTable::No;
    return self->playerInGame ? AtTable::Playing : self->playerIsActive ? AtTable::Joined : AtTable::Seated;
}

}  // namespace

void TableSnapshots::handleGetTableView(const ServerMessage& reply, bool wasPlaceAwaited) {
    const bool isUpToDate = _logic.entry.onTableViewCame();
    if (!ScreenState::inGame() || !_logic.isInSession()) return;
    if (!isUpToDate) return _logic.getTableView();

    _logic.turns.onTableView();
    const bool isSameTurn = game().isSelfTurn() && game().gameID == reply.table.gameID;
    const Matrix laid = std::exchange(_areMovesLost, false) && isSameTurn ? models().table.matrix() : Matrix::table();
    const AtTable before = atTable();
    // A message that counts no tiles names none either.
    const bool hasTiles = !reply.players.tiles.empty();
    game().room.roomAccessPermission = reply.table.access;
    game().updateAllProperties({.status = reply.table.status,
                                .leftTime = reply.table.secondsLeft,
                                .gameID = reply.table.gameID,
                                .nextTurnPlayerID = reply.turn.nextPlayerID});
    updateSeats(reply);
    const AtTable now = game().isGameProgressStatus() ? atTable() : std::min(atTable(), AtTable::Joined);
    const bool isBack = std::exchange(_isGameOpen, false);
    const Missed missed = missedBetween(
        before, now,
        {.isGameOpen = isBack, .isGameWanted = _logic.seating.isGameWanted, .wasPlaceAwaited = wasPlaceAwaited});
    if (missed.end) onEndMissed();
    if (missed.start) {
        _logic.seating.isGameWanted = true;  // in a game that a new start found open, too
        _logic.leaving.forget();             // the wish to leave is older, and the game is paid by now
        ScreenState::markLastInGamePresence();
    }
    if (missed.start || (now == AtTable::Playing && game().account.futureSkillVector.empty())) onStartMissed();
    if (missed.game) onGameMissed();
    _logic.seating.expectStart(game().isGamePendingStatus() ? reply.table.secondsLeft : 0);
    // A game that a new start of the program finds open has been counted already.
    if (missed.start && (before == AtTable::Joined || !isBack)) _logic.turns.onGameStarted();
    constexpr int UNKNOWN_POOL = 10;  // tiles: enough that no player is warned of its end
    const int pool = hasTiles ? reply.table.pool : UNKNOWN_POOL;
    const bool isRunning = game().isGameProgressStatus();
    // Without news of its tiles the table of a running game stays as it is.
    const std::string known = isRunning ? models().table.matrix().getMatrixAsString() : "";
    models().table.updateAllProperties(isRunning ? pool : -1, hasTiles ? replaceAll(reply.table.sets, "_", "") : known);
    models().rack.updateAllProperties(hasTiles ? reply.rack.places : "", {});
    replayMoves(hasTiles ? reply.table.moves : "");
    if (game().account.wasUserBalanceLoaded()) game().account.updateUserBalance(game().account.userBalance);
    game().account.informUIwithPlayerSkill();
    models().refresh();
    _logic.actions.layAgain(laid);
    if (missed.seat) return time().restart(0, &_logic.leaving, &Leaving::throwOut);
    findPlace(reply);
}

bool TableSnapshots::isPlayingIn(const ServerMessage& view) {
    const ServerMessage::Players& told = view.players;
    const auto place = static_cast<size_t>(std::ranges::find(told.ids, game().playerID) - told.ids.begin());
    return view.table.status == GameStatus::PROGRESS && toFlag(at(told.arePlaying, place));
}

void TableSnapshots::updateSeats(const ServerMessage& reply) {
    const ServerMessage::Players& told = reply.players;
    for (PlayerModel& player : models().table.players()) {
        const auto found = std::ranges::find(told.seats, std::to_string(player.seatNumber()));
        if (found == told.seats.end()) {
            player.updateEmptySeat();
            continue;
        }
        const auto i = static_cast<size_t>(found - told.seats.begin());
        player.updateAllProperties({.isActive = toFlag(at(told.haveJoined, i)),
                                    .isInGame = toFlag(at(told.arePlaying, i)),
                                    .tiles = toInt(at(told.tiles, i)),
                                    .playerID = at(told.ids, i),
                                    .membershipID = at(told.memberships, i)});
        player.activatePlayerDataProcess(true);
        game().updateTempPlayersName(player);  // the profile may have come before, and need not come again
    }
    models().table.updateJoinOrLeaveTable();
}

void TableSnapshots::replayMoves(const std::string& moves) {
    HistoryManager& history = HistoryManager::instance();
    history.resetHistory();
    if (moves.empty()) return;
    const auto replay = [&](const Move& move) {
        const bool isDone = _logic.actions.moveTilesSwitch(move, Show::No);
        if (isDone) history.addReplayed(move);
        return isDone;
    };
    const size_t before = models().table.matrix().tiles().size();
    std::vector<Move> waiting;  // of tiles that moved together, one may go where another still stands
    for (const std::string& piece : split(moves, ";")) {
        Move move = Move::parseTileMove(piece + ";");
        if (move.entries.empty()) continue;
        if (!game().isSelfTurn()) move.setReverseMove();
        waiting.push_back(std::move(move));
        while (std::erase_if(waiting, replay) > 0) continue;
        if (waiting.size() > MOST_TOGETHER) waiting.erase(waiting.begin());  // that move can't be made
    }
    // The seat of another player still counts what they have laid in this turn.
    const auto laid = static_cast<int>(models().table.matrix().tiles().size() - before);
    PlayerModel* other = game().isSelfTurn() ? nullptr : models().table.getPlayerByID(game().nextTurnPlayerID);
    if (other) other->updateNumberOfItems(other->numberOfItems - laid);
    models().table.setTiles();
    models().rack.updateGameButtons();
}

void TableSnapshots::findPlace(const ServerMessage& reply) {
    const std::string& status = reply.table.status;
    const bool isRunning = status == GameStatus::PROGRESS;
    const bool isTooLate = isRunning || (status == GameStatus::PENDING && reply.table.secondsLeft < TOO_LATE_TO_JOIN);
    const PlayerModel* self = models().table.selfPlayer();
    GeneralModel::instance().countPlayTime(true);
    if (self) {
        _logic.turns.askStillInGame();
        _logic.lonely.checkLonelyPlayer();
        const bool isWaiting =
            self->playerIsSitting && !self->playerIsActive && !self->playerInGame && !_logic.leaving.isTableLeft();
        if (isWaiting && !isTooLate && !game().isResultOpen) _logic.seating.joinGame(Seating::View::HasCome);
        if (std::exchange(_logic.recovery.isViewAfterMoveError, false)) {
            BasicResourceManager::instance().noteIncident("GTB_after_tile");
        }
    } else if (!reply.rack.places.empty()) {
        track("ErrorRackNoSelf_" + std::to_string(game().room.catID));
    }
    if (isRunning && self && self->playerInGame) {
        GeneralModel::instance().send(GeneralModelEvent::TYPE_PLYAER_IN_GAME);
    } else if (isRunning) {
        if (std::exchange(game().stillInGame.isEndUntold, false))  // the others play on
            GeneralModel::instance().showWindow("tooltip", "UI_Notif_game_over_lose");
        time().after(0.2, this, &TableSnapshots::offerOtherRoom);
        ScreenState::resetLastInGamePresence();
    } else if (!self && !isTooLate) {
        _logic.seating.takeFreeSeat();
    }
}

void TableSnapshots::onStartMissed() {
    checkFutureSkill();
    CommunityManager::instance().self.activateSelfUserProcess(true);
}

void TableSnapshots::onGameMissed() {
    // Seconds, with its countdown. A game that is over sooner has been left by all others.
    constexpr double SHORTEST_GAME = 40;
    if (_logic.seating.silence() > SHORTEST_GAME) _logic.seating.isGameWanted = false;
    _logic.turns.awaitEnd();
    CommunityManager::instance().self.activateSelfUserProcess(true);
}

void TableSnapshots::onEndMissed() {
    _logic.seating.isGameWanted = false;
    _logic.autoPlay.stopFindNextTurn();
    game().stillInGame.isEndUntold = true;
    game().account.futureSkillVector.clear();  // it was for that game
    ScreenState::resetLastInGamePresence();
    CommunityManager::instance().self.activateSelfUserProcess(true);
    game().send(GameModelEvent::GAME_OVER);
}

void TableSnapshots::offerOtherRoom() {
    game().showPlayOtherRoomPopup(false);
}

void TableSnapshots::handleUnseenStart(const ServerMessage& message) {
    game().turnTime = message.turn.seconds;  // the player may have chosen another one than the room's
    PlayerModel* self = models().table.selfPlayer();
    // The models may not know that the player has joined: that answer may have come in the background, too.
    if (!self || std::ranges::find(message.players.ids, self->playerID) == message.players.ids.end()) return;
    self->updateStartGame(0);  // the game's end concerns them too; the tiles come with the return
    GeneralModel::instance().send(GeneralModelEvent::TYPE_PLYAER_IN_GAME);  // no other room is offered any more
    ScreenState::markLastInGamePresence();
    if (ScreenState::isBackground_UI) {  // else they are just back, and see it
        track("LNotif_started");
        NotificationsManager::instance().showLocalNotification(
            {text("UI_Notif_GameStarted1"), text("UI_Notif_GameStarted2"), 2});
    }
    game().showGameCost(true);
    checkFutureSkill();
    _logic.turns.onGameStarted();
}

void TableSnapshots::handleStartGame(const ServerMessage& message) {
    if (ScreenState::isBackground) return handleUnseenStart(message);
    if (_logic.nonReadyState() || !game().isGamePendingStatus()) return;

    game().updateStartGame({.gameID = message.table.gameID,
                            .turnTime = message.turn.seconds,
                            .nextTurnPlayerID = message.turn.nextPlayerID});
    HistoryManager::instance().resetHistory();
    models().rack.updateStartGame(message.rack.tiles);
    models().table.updateStartGame(message.table.pool);

    startPlayers(message.players);
    game().refresh();
    const bool isPlaying = models().table.isSelfInGame();
    if (isPlaying) {
        _logic.leaving.forget();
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
    _logic.setFeedbackCount(message.turn.seconds + LATE_ANSWER);
    GeneralModel::instance().countPlayTime(true);
}

void TableSnapshots::startPlayers(const ServerMessage::Players& told) {
    for (PlayerModel& player : models().table.players()) {
        const auto found = std::ranges::find(told.ids, player.playerID);
        if (player.playerID.empty() || found == told.ids.end()) continue;
        player.updateStartGame(toInt(at(told.tiles, static_cast<size_t>(found - told.ids.begin()))));
        game().updateTempPlayersName(player);
    }
}

void TableSnapshots::checkFutureSkill() {
    if (_logic.turns.isResultDue()) return;  // the service has counted this game, and would forecast the next one
    CommunityManager::instance().self.checkFutureSkill(_logic.membershipID);
}

}  // namespace tilvora
