/*
 * Turns the messages of the game server and the room records of the service into the state of
 * room, game, turn and clock, and tells the view through GameModelEvent. Handlers such as
 * updateStartGame and updatePassTurn write their fields in the background too, but raise the event
 * only while isSeen() holds. Names noted by updateTempPlayersName meet the ids and scores of a
 * result in getStandingsFromString, from which updateGameEnd takes winner, place and skill.
 * updateNewSession must come before that, since the self player is known by playerID alone.
 * Questions about ownership rest on ownerMemID, which takeUserRoomSettings keeps.
 */
#include "logic/model/GameModel.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/Refusal.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr int LOST_GAME_OFFER = 4;  // seconds: the result has been read by then
}  // namespace

void GameModel::updateNewSession(const std::string& status, const std::string& itsToken,
                                 const std::string& itsPlayerID) {
    gameStatus = status;
    token = itsToken;
    playerID = itsPlayerID;
}

// Takes the server's view of the table in place of ours. The noted players go as well: until
// updateTempPlayersName notes them again, a result has only their ids and scores.
void GameModel::updateAllProperties(const TableSnapshot& snapshot) {
    _players.clear();
    // A table may also say that its last game is over, or nothing. Only a running clock promises another message.
    const bool isClockRunning = snapshot.status == GameStatus::PROGRESS || snapshot.status == GameStatus::PENDING;
    gameStatus = isClockRunning ? snapshot.status : GameStatus::NO_GAME;
    // The wait is the time left plus the allowance for a late message: 20 seconds left give 20 + 4
    // = 24.
    models().requests().setFeedbackCount(isClockRunning ? snapshot.leftTime + LATE_ANSWER : 0);
    leftTime = snapshot.leftTime;
    nextTurnPlayerID = snapshot.nextTurnPlayerID;
    gameID = snapshot.gameID;
    if (isSeen()) queue(GameModelEvent::UPDATE_ALL);
}

void GameModel::updatePrepareGame(int seconds) {
    gameStatus = GameStatus::PENDING;
    leftTime = seconds;
    if (isSeen()) queue(GameModelEvent::PREPARE_GAME, {AlertPopupMgr(5)});
}

void GameModel::updateStartGame(const Start& start) {
    ++playedGamesCounter;
    gameStatus = GameStatus::PROGRESS;
    gameID = start.gameID;
    turnTime = start.turnTime;
    // With turns of 30 seconds the first one starts at 29, while updatePassTurn gives the full 30.
    leftTime = turnTime - 1;  // a reserve: the first turn begins while the tiles are dealt
    nextTurnPlayerID = start.nextTurnPlayerID;
    seatWasTakenFlag = isResultOpen = false;
    if (isSeen()) queue(GameModelEvent::START_GAME);
}

void GameModel::showGameCost(bool isPlaying) {
    if (!isPlaying) return;
    if (ScreenState::isPWFmode) models().requests().keepAlive();
    // The difference is taken in 64 bits, so it cannot overflow before limited() gets it.
    account.updateUserBalance(limited(int64_t{account.userBalance} - account.gamePrice()), {.forceFlicker = true});
}

void GameModel::updatePassTurn(const std::string& nextPlayerID) {
    nextTurnPlayerID = nextPlayerID;
    leftTime = turnTime;
    if (isSeen()) queue(GameModelEvent::PASS_TURN);
}

void GameModel::updateForceLeave() {
    if (isSeen()) queue(GameModelEvent::FORCE_LEAVE, {AlertPopupMgr(5)});
}

// Joins ids and scores by position. An id that was never noted still gets a row, and a missing
// score counts as 0, so a short list of scores cannot be read past its end.
std::vector<Standing> GameModel::getStandingsFromString(const GameResult& result) const {
    const auto& [ids, scores, bonusFor, friendsBonusFor] = result;
    std::vector<Standing> standings;
    for (size_t i = 0; i < ids.size(); ++i) {
        const auto player = _players.find(ids[i]);
        Standing standing = player == _players.end() ? Standing() : player->second;
        standing.id = ids[i];
        standing.score = i < scores.size() ? toInt(scores[i]) : 0;
        standings.push_back(std::move(standing));
    }
    // Highest score first. Equal scores keep the order of the message: a 10, b 30, c 10 becomes b,
    // a, c, and of two leaders with equal scores the one named first wins.
    std::ranges::stable_sort(standings, std::greater<>(), &Standing::score);
    return standings;
}

std::string GameModel::winnerOf(const GameResult& result) {
    const std::vector<Standing> standings = models().game.getStandingsFromString(result);
    return standings.empty() ? "" : standings.front().id;
}

std::string GameModel::updateGameEnd(const GameResult& result, const Bonus& bonus, bool isPoolEmpty) {
    gameStatus = GameStatus::NO_GAME;
    // In the background the game only stops running: there are no results, no offer and no events,
    // and the last nextTurnPlayerID stays.
    if (!isSeen()) return "";
    GameModelEvent::Ended end{.resultsArray = getStandingsFromString(result), .isPoolGotEmpty = isPoolEmpty};
    // A copy, because `end` is moved into the event below while the id is still to be returned.
    std::string winner = end.resultsArray.empty() ? "" : end.resultsArray.front().id;
    end.selfWin = isPlayerSelf(winner);
    nextTurnPlayerID.clear();
    if (ScreenState::isPWFmode) models().requests().keepAlive();
    const auto self = std::ranges::find(end.resultsArray, playerID, &Standing::id);
    // Places count from 1, so index 2 is place 3. Somebody who only watched is not in the list and
    // stays at 0.
    if (self != end.resultsArray.end()) end.selfPlace = static_cast<int>(self - end.resultsArray.begin()) + 1;
    isResultOpen = end.selfPlace > 0;
    if (end.selfPlace > 0 && !end.selfWin) time().after(LOST_GAME_OFFER, this, &GameModel::checkLostGameOfferBanner);
    // Needs selfPlace from above, and must run before selfUser is overwritten below, where it
    // reads the skill from before the game.
    compareSkill(end);
    if (account.selfUser) {  // the next game in this room begins there
        account.selfUser->gameSkill = end.skill_2;
        account.selfUser->rankPercent = end.rank_2;
    }
    if (end.selfWin) {
        end.totalBonus = bonus.totalBonus;
        end.isBoosterBonus = bonus.isBoosterBonus;
        end.isFriendsBonus = bonus.isFriendsBonus;
        account.flyingCoins = bonus.totalBonus;
    }
    queue(GameModelEvent::GAME_OVER);
    queue(GameModelEvent::GAME_END, std::move(end));
    return winner;
}

void GameModel::checkLostGameOfferBanner() {
    RoomTypesManager& rooms = RoomTypesManager::instance();
    if (!account.selfUser || !rooms.mobile().autoOpenGameLostBanner) return;
    if (models().products.tryToUse(ProductsModel::PRODUCT_ID_GAME, 1, WhenShort::OnlySound)) return;
    rooms.needToShowGameLostBanner = true;
}

// Fills in skill and rank before and after the game. Both start from the present values, so
// without a forecast for the place the result shows no change.
void GameModel::compareSkill(GameModelEvent::Ended& end) {
    if (account.selfUser) {
        end.skill_1 = end.skill_2 = account.selfUser->gameSkill;
        end.rank_1 = end.rank_2 = account.selfUser->rankPercent;
    }
    const std::string place = std::to_string(end.selfPlace);
    if (const auto future = end.selfPlace > 0 ? account.showFeatureSkillUpdate(end.selfPlace) : std::nullopt) {
        end.skill_2 = toInt(future->newSkill);
        end.rank_2 = toInt(future->newRank);
    } else {
        track("coffee_err11_noNewSkill_" + place);
    }
    // Percentages compare only within one level: from level 3 at 40 to level 4 at 5 is no loss.
    if (end.skill_1 != end.skill_2) return;
    const std::string skill = std::to_string(end.skill_1) + "_" + std::to_string(end.rank_1);
    if (end.rank_1 > end.rank_2) {
        // Within a level the percentage never goes down.
        track("coffee_err10_skillDown_" + place + "_" + skill + "_" + std::to_string(end.rank_2));
        // Level 3 going from 40 to 35 is reported with the 35 first and then shown as 40, so the
        // check below reports it as unchanged too.
        end.rank_2 = end.rank_1;
    }
    if (end.rank_1 == end.rank_2) track("coffee_err12_sameSkill_" + skill + "_" + place);
}

void GameModel::takeUserRoomSettings(CommunityUserRoom record) {
    const int forced = RoomTypesManager::instance().getRoomIsForcedFromSkill(static_cast<unsigned>(record.catID));
    // Written into the record itself, so that both `room` and tmpUserRoom get the forced skill.
    if (forced > 0) record.minSkill = forced;
    turnTime = record.turnTimeOut;
    minimumPlayersForGame = record.minNumOfPlayers;
    // A record without an owner does not erase the one known for the same room, but for another
    // room the empty owner is taken. This compares with the previous record, so tmpUserRoom may be
    // replaced only at the end. The questions below read the new ownerMemID.
    if (!record.ownerMemID.empty() || record.id != tmpUserRoom.id) ownerMemID = record.ownerMemID;
    if (isPrivateRoom()) ScreenState::isPWFmode = isOwner();  // a friend may have been quicker to open theirs

    room.roomID = toText(record.id);
    room.minSkill = record.minSkill;
    room.catID = static_cast<unsigned>(record.catID);
    room.isOwn = isOwner();
    room.themeID = record.roomThemeID;
    room.roomSettings.parse(record.extendedData);
    tmpUserRoom = std::move(record);
}

// The rules and the flag are in place before the way into the room goes on, so whatever that call
// leads to finds them set.
void GameModel::updateUserRoomSettings(CommunityUserRoom record) {
    takeUserRoomSettings(std::move(record));
    userRoomDataLoaded = true;
    models().requests().onRoomDataLoaded();
}

void GameModel::updateRoomAccessResult(bool isDone, int permission) {
    // A refused change leaves the permission alone, and the event then carries the old one.
    if (isDone) room.roomAccessPermission = permission;
    if (isDone && permission == Room::ROOM_ACCESS_PUBLIC) return;
    queue(GameModelEvent::LOCK_ROOM_RESULT,
          {.lockSucceeded = isDone, .roomAccessPermission = room.roomAccessPermission});
    refresh();
}

bool GameModel::isOwner() const {
    return account.selfUser && isPlayerRoomOwner(account.selfUser->memID);
}

bool GameModel::isPlayerRoomOwner(const std::string& membershipID) const {
    // Without the first test an empty membership id would own every room that has no known owner.
    return !ownerMemID.empty() && ownerMemID == membershipID;
}

bool GameModel::isPrivateRoom() const {
    return !ownerMemID.empty() && !contains(ownerMemID, "00000000");
}

// The refusal shows that our picture of the table is out of date, so the whole state is asked for.
void GameModel::updateJoinGameError(int code) {
    if (code == Refusal::NoGameToJoin) models().requests().getTableView();
}

void GameModel::updateJoinTableError(int code) {
    if (!isSeen()) return;
    switch (code) {
        // Remembers the lost seat and then shows the same kind of popup as the refusals below.
        case Refusal::NoSeat: seatWasTakenFlag = true; [[fallthrough]];
        case Refusal::NoGuests:
        case Refusal::WrongAge:
        case Refusal::WrongSkill: {
            PopupMgrBase popup = AlertPopupMgr(5);
            // Must come before the timer is set, since the assignment replaces the whole popup.
            if (code == Refusal::NoGuests) popup = AnonymousSignupPopupMgr();
            popup.isUnique = popup.hasTimer = true;
            popup.visibleTime = 5;
            send(GameModelEvent::JOIN_TABLE_POPUP, {.code = code, .minSkill = room.minSkill, .popup = popup});
            break;
        }
        case Refusal::SeatAfterReconnect: models().requests().initiateReconnect(); break;
        case Refusal::NoTable1202:
        case Refusal::NoTable: models().requests().navigateToReferencePage(); break;
        default: break;
    }
}

// Players without a profile are not noted. A second call for the same playerID refreshes the entry
// instead of adding one.
void GameModel::updateTempPlayersName(const PlayerModel& player) {
    if (!player.profile()) return;
    Standing& standing = _players[player.playerID];
    standing.displayName = player.profile()->displayName;
    standing.avatarURL = player.profile()->avatarURL;
    standing.userID = toText(player.profile()->id);
    standing.skill = player.profile()->gameSkill;
    standing.isRobot = player.isRobot();
}

void GameModel::showPlayOtherRoomPopup(bool isLonely) {
    if (isSeen()) send(GameModelEvent::PLAY_IN_OTHER_ROOM_POPUP, {isLonely});
}

void GameModel::idleCountComplete() {
    if (isSeen()) send(GameModelEvent::IDLE_TIME_END);
}

void GameModel::updateQuitPopup(Callback<> agreed) {
    if (isSeen()) send(GameModelEvent::QUIT_POPUP, agreed);
}

void GameModel::reset() {
    isResultOpen = false;
    account.flyingCoins = 0;
    if (isSeen()) send(GameModelEvent::RESET_GAME);
}

}  // namespace tilvora
