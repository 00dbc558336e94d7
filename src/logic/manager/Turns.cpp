#include "logic/manager/Turns.h"

#include <algorithm>
#include <cmath>

#include "base/Calendar.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/PARAMETERS.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/MethodName.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/WindowEvents.h"
#include "logic/manager/LogicManager.h"
#include "logic/manager/NotificationsManager.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

namespace {

constexpr int FRIENDS_BONUS = 5;  // coins for each friend in the game

/// False as soon as the player is back: from then on they see for themselves what happens.
bool isAway() {
    return ScreenState::isBackground_UI;
}

/// The winner has laid their last tile. A turn that is refused or runs out may end the game too, when its penalty
/// empties the pool.
bool isLaidOut(const ServerMessage& end) {
    return end.methodName == MethodName::MELD && !end.isRefused;
}

bool isWonBySelf(const ServerMessage& end) {
    return game().isPlayerSelf(GameModel::winnerOf(end.result));
}

}  // namespace

void Turns::endTurn(const ServerMessage& message) {
    if (message.isGameOver()) {
        endWithResult(message);
    } else {
        handlePassTurn(message);
    }
}

void Turns::handlePassTurn(const ServerMessage& message) {
    const std::string& next = message.turn.nextPlayerID;
    const Ended turn{game().isSelfTurn(), _logic.autoPlay.isFindNextTurnMode()};
    if (turn.wasOurs) _logic.autoPlay.onTurnEnded();  // unseen, too: what is left would come into the next turn
    if (ScreenState::isBackground) {
        if (!isAway() || !models().table.isSelfPlayer() || !game().isPlayerSelf(next)) return;
        track("LNotif_yourTurn");
        _logic.protocol().ignoreGamingMessages = true;
        return NotificationsManager::instance().showLocalNotification(
            {text("UI_Notif_YourTurn1"), text("UI_Notif_YourTurn2"), 2});
    }
    time().cancel(this, &Turns::applyTurn);
    if (_logic.nonGameState()) return;
    if (turn.wasOurs) _logic.replies.onAnswer();
    game().updatePassTurn(next);
    HistoryManager::instance().resetHistory();
    if (const int added = message.turn.secondsAdded; added > 0) {
        time().after(added, this, &Turns::applyTurn, message, turn);
        _logic.setFeedbackCount(added + LATE_ANSWER);  // the next message is due when these are over
    } else {
        applyTurn(message, turn);
    }
}

void Turns::applyTurn(const ServerMessage& message, Ended ended) {
    if (_logic.nonGameState()) return;
    const ServerMessage::List &ids = message.players.ids, &counts = message.players.tiles;
    for (size_t i = 0; i < ids.size() && i < counts.size(); ++i) {
        if (PlayerModel* player = models().table.getPlayerByID(ids[i])) player->updateTurn(toInt(counts[i]));
    }

    const std::string& rack = message.rack.tiles;
    if (models().table.isSelfInGame() && !rack.empty()) {
        const RackModelEvent::TurnPassed turn{.currentSelfTurn = ended.wasOurs,
                                              .isAutoMode = _logic.autoPlay.isFindNextTurnMode()};
        if (ended.wasPlayedForUs) {
            models().rack.updatePassTurn(turn);
            // The racks differ after a refused move, or when the player has moved tiles in between.
            if (!models().rack.matrix().validatedMatrixFromString(rack)) models().rack.updateAllProperties(rack, {});
        } else {
            models().rack.updatePassTurn(rack, turn);
        }
        sendEmptyChatToRobots_IfNeeded();
    }
    models().table.updatePassTurn(message.table.pool, replaceAll(message.table.sets, "_", ""));
    models().refresh();
    if (_logic.autoPlay.isFindNextTurnMode()) _logic.autoPlay.findNextTurn();
    _logic.setFeedbackCount(game().turnTime + LATE_ANSWER);
}

void Turns::endWithResult(const ServerMessage& message) {
    // Another message may have ended this game already, or it began and ended for the player while they were away.
    if (_result || std::ranges::none_of(models().table.players(), &PlayerModel::playerInGame))
        return ScreenState::resetLastInGamePresence();
    time().cancel(this, &Turns::applyTurn);
    _logic.replies.onAnswer();
    if (!ScreenState::isBackground) closeLastTurn(message);
    GeneralModel::instance().countPlayTime(false);
    ScreenState::resetLastInGamePresence();
    _logic.setFeedbackCount(0);
    _result = {.message = message, .wasPlaying = models().table.isSelfInGame()};
    if (_result->wasPlaying) {
        _logic.seating.isGameWanted = false;
        trackDuration();
    }
    if (ScreenState::isBackground) return endUnseen();
    time().after(RESULT_DELAY, this, &Turns::showResult);
}

void Turns::closeLastTurn(const ServerMessage& message) {
    const bool isWon = isLaidOut(message);
    models().rack.updatePassTurn({.currentSelfTurn = game().isSelfTurn(), .isGameOver = true, .isWon = isWon});
    // The screen keeps the last table, with the winning sets, until the result shows.
    if (isWon && !game().isSelfTurn()) models().table.updatePassTurn(-1, "");
    models().refresh();
}

void Turns::showResult() {
    time().cancel(this, &Turns::showResult);
    if (!_result) return;
    if (ScreenState::isBackground) return awaitReturn();
    applyResult(*std::exchange(_result, std::nullopt));
}

void Turns::endUnseen() {
    awaitReturn();
    // Whoever has laid their last tile knows of the win, and comes back for the results.
    if (_result && isAway() && isWonBySelf(_result->message) && !isLaidOut(_result->message))
        _logic.home.logoutAndReset();
}

void Turns::awaitReturn() {
    if (!_result->wasPlaying) return _result.reset();
    game().gameStatus = GameStatus::NO_GAME;
    if (PlayerModel* self = models().table.selfPlayer()) self->playerIsActive = false;
    if (!isAway()) return;
    const bool isWon = isWonBySelf(_result->message);
    track(isWon ? "LNotif_ended1" : "LNotif_ended2");
    NotificationsManager::instance().showLocalNotification(
        {text(isWon ? "UI_Notif_game_over_win" : "UI_Notif_game_over_lose"), text("UI_Notif_game_over_play_again"), 1});
}

void Turns::onTableView() {
    time().cancel(this, &Turns::applyTurn);
    showResult();
}

void Turns::leaveGame() {
    time().cancel(this);
    if (const auto result = std::exchange(_result, std::nullopt)) {
        settle(*result);
        _logic.hasWonWhileAway |= isAway() && result->wasPlaying && isWonBySelf(result->message);
    }
    if (!_before) awaitWin();  // the next game may begin before the server knows
}

Turns::Winnings Turns::winningsOf(const ServerMessage& message) const {
    Winnings winnings{
        static_cast<int>(RoomTypesManager::instance().getRoomWinCredits(game().room.catID, game().isOwner()))};
    const std::string& friends = message.result.friendsBonusFor;
    const auto count = static_cast<int>(std::ranges::count(friends, ','));
    if (!game().room.isVip() && count > 0) {
        winnings.credits += FRIENDS_BONUS * count;
        winnings.hasFriendsBonus = true;
    }
    if (_hasBooster && isWonBySelf(message)) {
        winnings.credits += PARAMETERS::instance().WINNING_BOOSTER_CREDITS();
        winnings.hasBoosterBonus = true;
    }
    return winnings;
}

GameModel::Bonus Turns::settle(const Result& result) {
    if (!result.wasPlaying) return {};
    _logic.autoPlay.stopFindNextTurn();
    const GameResult& told = result.message.result;
    const bool isWon = isWonBySelf(result.message), isCounted = countGame(isWon);
    if (!isWon) return {};
    CampaignsDataManager::instance().setGamesCounterByCatId(static_cast<int>(game().room.catID),
                                                            CampaignsDataManager::WIN_ROOM);
    if (!game().isPlayerSelf(told.bonusFor)) return {};
    const Winnings winnings = winningsOf(result.message);
    if (!isCounted) game().account.updateUserBalanceAdded_logicOnly(winnings.credits);
    return {.totalBonus = winnings.credits,
            .isBoosterBonus = winnings.hasBoosterBonus,
            .isFriendsBonus = winnings.hasFriendsBonus};
}

bool Turns::countGame(bool isWon) {
    const std::optional<CommunityUser> before = std::exchange(_before, std::nullopt);
    std::optional<CommunityUser>& self = game().account.selfUser;
    if (!before || !self) return false;
    const auto games = isWon ? &CommunityUser::totalWin : &CommunityUser::totalGames;
    const bool isCounted = (*self).*games > (*before).*games;
    if (!isCounted) game().account.countGame(isWon);
    CommunityManager::instance().self.outdateAnswers();
    return isCounted;
}

void Turns::applyResult(const Result& result) {
    const ServerMessage& message = result.message;
    const std::string winner = GameModel::winnerOf(message.result);
    if (!game().room.isVip()) track(_hasBooster ? "coffee_win_withBooster" : "coffee_win_noBooster");
    const GameModel::Bonus bonus = settle(result);
    game().updateGameEnd(message.result, bonus, message.methodName == MethodName::GET_TILE_FROM_POOL);
    const int winnersCoins = winningsOf(message).credits;
    for (PlayerModel& player : models().table.players()) {
        if (!player.playerInGame) {
            player.updateTurn(-1);  // the seat of a player who has left the game still shows their tiles
            continue;
        }
        player.updateGameEnd({.selfWin = player.playerID == winner, .winnerTotalBonus = winnersCoins});
        // Only the service knows what others had beside the prize. All may have a new level.
        player.activatePlayerDataProcess(true);
    }
    models().table.updateGameEnd();
    models().rack.updateGameEnd();
    HistoryManager::instance().resetHistory();
    _hasBooster = false;
    models().refresh();
    ServerMessage next = message;  // others may have joined the next one already, and its countdown has run since
    int32_t& seconds = next.countdown.seconds.length;
    if (seconds > 0) seconds = std::max(1, seconds - static_cast<int>(std::lround(time().now() - result.toldAt)));
    _logic.seating.handlePrepareGame(next);
}

/// Friends send boosters, so those of a guest don't count. Each game uses one up.
void Turns::useBooster() {
    const bool isGuest = !services().socialNetwork->isLoggedIn();
    int& boosters = game().account.activeBoosters;
    _hasBooster = !game().room.isVip() && !isGuest && boosters > 0;
    if (game().room.isVip()) return;
    if (!_hasBooster) return (void)track(isGuest ? "coffee_play_guest_noBooster" : "coffee_play_noBooster");
    track("coffee_play_withBooster");
    --boosters;
    GeneralModel::instance().showWindow("tooltip", "UI_logic_WithBooster");
}

void Turns::onGameStarted() {
    useBooster();
    awaitEnd();
    CommunityManager::instance().self.outdateAnswers();  // the game has cost coins
    _startedGameAt = wallClock();
    CampaignsDataManager::instance().setGamesCounterByCatId(static_cast<int>(game().room.catID));
}

void Turns::awaitEnd() {
    game().stillInGame.isEndUntold = false;
    awaitWin();
}

void Turns::awaitWin() {
    _before = game().account.selfUser;
    CommunityManager& community = CommunityManager::instance();
    community.listen(CommunityManager::COINS_TOLD, this, &Turns::onProfile);
    community.listen(CommunityManager::PLAYER_LEFT, this, &Turns::forgetPlayer);
}

void Turns::forgetPlayer() {
    _before.reset();
}

/// Only the service knows who has won a game that ended while the connection was broken. It may say so before the table
/// says that the game is over.
void Turns::onProfile() {
    if (!_before || models().table.isSelfInGame() || game().account.selfUser->totalWin <= _before->totalWin) return;
    _before.reset();
    game().stillInGame.isEndUntold = false;
    ScreenState::resetLastInGamePresence();  // no room leads back to it
    GeneralModel& general = GeneralModel::instance();
    // At a table a short message is enough, beside the questions there. At home others may hide it: it gets a window.
    if (ScreenState::inGame() || ScreenState::isBG()) return general.tell("UI_game_over_win_last_game");
    general.showWindow("WinLastGame");
}

void Turns::trackDuration() const {
    const int64_t minutes = _startedGameAt == 0 ? -1 : minutesBetween(_startedGameAt, wallClock());
    track("Logic_GameDuration_" + std::to_string(minutes));
}

void Turns::sendEmptyChatToRobots_IfNeeded() {
    time().cancel(this, &Turns::sendEmptyChatToRobots);
    if (!models().table.isSelfPlayer() || game().turnTime == 30) return;
    time().after(30, this, &Turns::sendEmptyChatToRobots);
    if (game().turnTime == 120) time().after(75, this, &Turns::sendEmptyChatToRobots);
}

void Turns::sendEmptyChatToRobots() {
    if (!models().table.isSelfInGame()) return;
    _logic.echoes.publishChatMessage("", models().table.selfPlayer()->membershipID);
}

void Turns::askStillInGame() {
    game().stillInGame.askStillInGameWithDelay(
        {.ignoreAction = "LEAVE_TABLE", .yesAction = "JOIN_GAME", .visibleTime = StillInGame::LONGEST},
        configuration().askStillInGameDelay);
}

}  // namespace tilvora
