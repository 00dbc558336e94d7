/*
 * Keeps one seat in step with the server and tells its panel through events. Whole table states
 * come in through updateAllProperties or updateEmptySeat and meet in store, while single messages
 * change a few fields. Tile counts, other than those of a turn still being laid, go through
 * setTiles, which works out whether the player has melded. The profile comes separately: a timer
 * repeats the request until updateCommunity delivers it, and the balance is estimated between two
 * deliveries. Where isSeen is asked, it holds back events only; the fields change all the same.
 */
#include "logic/model/PlayerModel.h"

#include <algorithm>

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/rules/Dealer.h"

namespace tilvora {

namespace {

constexpr double PROFILE_INTERVAL = 3;  // seconds
constexpr int PROFILE_LOADS = 3;
constexpr int MOST_PROMOTIONS = 3;  // on one device
constexpr int MOST_TILES = 99;      // the seats have room for two digits

constexpr const char* PROMOTIONS = GeneralCachManager::AUTO_MODE_POPUP_OPENED;

}  // namespace

bool PlayerModel::isPlayerSelf() const {
    // While game.playerID is empty too, an empty seat would otherwise pass for ours.
    return !playerID.empty() && models().game.playerID == playerID;
}

bool PlayerModel::isRobot() const {
    const std::vector<std::string>& robots = configuration().robotsGUIList;
    return std::ranges::find(robots, membershipID) != robots.end();
}

void PlayerModel::updateAllProperties(const Seat& seat) {
    store(true, seat);
    if (isPlayerSelf()) models().game.seatWasTakenFlag = false;
}

void PlayerModel::updateEmptySeat() {
    // Read before store clears the flag, so that a seat which was empty already does not set off
    // takeSeatInstead again.
    const bool hasBecomeFree = playerIsSitting;
    activatePlayerDataProcess(false);
    store(false, {});
    if (hasBecomeFree) takeSeatInstead();
}

void PlayerModel::store(bool isSitting, const Seat& seat) {
    // An empty membershipID ends the test before the exchange, so _lastMember outlives a free
    // seat. The same member coming back therefore keeps the profile, while another one starts
    // without it.
    if (!seat.membershipID.empty() && std::exchange(_lastMember, seat.membershipID) != seat.membershipID) {
        // A new player is not shown under the name of the one who sat there before.
        _profile.reset();
        // Makes the due time in activatePlayerDataProcess zero or less, so the newcomer's first
        // request does not wait.
        _askedAt = -PROFILE_INTERVAL;
        hasMelded = false;
        // With 0 here, setTiles below treats a running game as new and forgets the old count.
        _gameID = 0;
        activatePlayerDataProcess(false);
    }
    playerIsSitting = isSitting;
    playerID = seat.playerID;
    membershipID = seat.membershipID;
    playerIsActive = seat.isActive;
    // Needs the old playerInGame, so it stands before the assignment; a state that repeats an
    // ongoing game must not reset the skip counter.
    if (seat.isInGame && !playerInGame) beginGame();  // in the background
    playerInGame = seat.isInGame;
    // Comes after playerID is set, since setTiles asks isPlayerSelf.
    setTiles(seat.tiles);
    if (isSeen()) queue(PlayerModelEvent::UPDATE_ALL);
}

/// Only a meld that the server has accepted leaves players fewer tiles than they had, or than were dealt.
void PlayerModel::setTiles(int tiles) {
    tiles = std::clamp(tiles, -1, MOST_TILES);
    const int game = models().game.gameID;
    // The next game may have the same number, in another room.
    if (isPlayerSelf() && tiles <= 0) ScreenState::noteMeld(0);
    if (std::exchange(_gameID, game) != game) {
        // The game may go on after a new start.
        hasMelded = isPlayerSelf() && game != 0 && ScreenState::meldedIn() == game;
        // The last game's count would otherwise make a freshly dealt rack look like a meld.
        numberOfItems = -1;
    }
    // The larger of the last count and the dealt rack is the bar: going from 20 tiles to 17 counts
    // as a meld. An unknown count of -1 leaves RACK_SIZE as the bar, and a new count of 0 or -1
    // proves nothing.
    if (!hasMelded && tiles > 0 && tiles < std::max(numberOfItems, RACK_SIZE)) {
        hasMelded = true;
        if (isPlayerSelf()) ScreenState::noteMeld(game);
    }
    numberOfItems = numberOfItems_temp = tiles;
}

void PlayerModel::takeSeatInstead() {
    GameModel& game = models().game;
    const TableModel& table = models().table;
    const bool isWanted = game.seatWasTakenFlag && !game.isGameProgressStatus() && table.selfSeatNumber() < 0;
    if (!isWanted || table.isFull()) return;
    if (models().requests().isGoingHome()) return;
    // Cleared before joining, so that a second seat falling free does not lead to a second join.
    game.seatWasTakenFlag = false;
    models().requests().joinTable(_seatNumber);
    time().after(1.5, this, &PlayerModel::onTableViewDue);
}

void PlayerModel::onTableViewDue() {
    models().requests().getTableView();
}

void PlayerModel::updateNumberOfItems(int tiles) {
    // numberOfItems stays as it was, because setTiles measures the next settled count against it.
    numberOfItems_temp = tiles;
    if (isSeen()) send(PlayerModelEvent::NUMBER_OF_TILES);
}

void PlayerModel::updateJoinGame(bool isActive) {
    playerIsActive = isActive;
    GameModel& game = models().game;
    if (isActive && isPlayerSelf()) game.isResultOpen = false;
    if (!isSeen()) return;
    PlayerModelEvent::Joined joined{.isActive = isActive, .isRobot = isRobot()};
    if (isActive && game.gameStatus == GameStatus::NO_GAME && isPlayerSelf()) {
        joined.showWaitingPopup = true;
        joined.minimumPlayersForGame = game.minimumPlayersForGame;
        joined.popup = SpinningPopupMgr("WaitingOtherPlayers");
    }
    queue(PlayerModelEvent::JOIN_GAME, joined);
}

void PlayerModel::updateGameNotYetStarted() {
    if (isSeen()) queue(PlayerModelEvent::PLAYER_GAME_NOT_YET_STARTED);
}

// If the profile was asked for at 100 seconds, a game that begins at 102 asks again, and one that
// begins at 104 does not.
void PlayerModel::beginGame() {
    playerInGame = true;
    skippedCounter = 0;
    _canOfferAutoMode = true;
    // Nobody knows whether a profile that was just asked for counts what the game costs.
    if (time().now() - _askedAt < PROFILE_INTERVAL) loadPlayerData();
}

void PlayerModel::updateStartGame(int tiles) {
    setTiles(tiles);
    beginGame();
    // Comes after setTiles, which may have set it by comparing with an earlier count.
    hasMelded = false;
    // What the game costs is seen at once; the next profile brings the true balance.
    const int price = models().game.account.gamePrice();
    // A balance below the price stays as it is rather than going negative.
    if (_profile && _profile->userBalance >= price) _profile->userBalance -= price;
    if (isSeen()) send(PlayerModelEvent::START_GAME);
}

void PlayerModel::updateTurn(int tiles) {
    setTiles(tiles);
    if (isSeen()) queue(PlayerModelEvent::UPDATE_TURN);
}

void PlayerModel::updateGameEnd(const PlayerModelEvent::Ended& end) {
    // For the self player this also clears the noted meld, as -1 is not above 0.
    setTiles(-1);
    playerIsActive = playerInGame = false;
    if (isSeen()) queue(PlayerModelEvent::GAME_END, end);
    if (!_profile) return;
    _profile->countGame(end.selfWin);
    if (end.selfWin) _profile->userBalance += end.winnerTotalBonus;  // like the price, until the next profile
}

void PlayerModel::updateSkipTurn(const std::string& skippedID) {
    // Tests the counter before this turn is added: the first loss finds 0 and makes it 1, the
    // second finds 1 and asks.
    if (isPlayerSelf() && skippedCounter >= 1) models().game.stillInGame.askWhetherAway();
    if (isSeen()) {
        queue(PlayerModelEvent::SKIP_TURN, {.selfSkiped = models().game.isPlayerSelf(skippedID),
                                            .popup = AlertPopupMgr(7, "SkipSelfTurn"),
                                            .showAutoModePromo = needToShowAutoModePromo(),
                                            .player = displayName()});
    }
    if (isPlayerSelf()) ++skippedCounter;
}

void PlayerModel::updateMeldError(int code, const std::string& requestorID) {
    send(PlayerModelEvent::MELD_POPUP, {.code = code,
                                        .isSelfTurn = models().game.isPlayerSelf(requestorID),
                                        .popup = AlertPopupMgr(10),
                                        .showAutoModePromo = needToShowAutoModePromo()});
}

// Needs a profile, since skill() is 0 without one. With no cache entry the offer is made and
// onAutoModeOffered writes 1; 1 and 2 still allow it and 3 ends it, which makes three offers.
bool PlayerModel::needToShowAutoModePromo() const {
    if (!_canOfferAutoMode || !isPlayerSelf() || skill() != 1) return false;
    const GeneralCachManager& cache = GeneralCachManager::instance();
    // An entry of 0 asks for no notice.
    const int offered = static_cast<int>(cache.getValueByKey(PROMOTIONS).number().value_or(0));
    return !cache.valueExists(PROMOTIONS) || (offered > 0 && offered < MOST_PROMOTIONS);
}

void PlayerModel::onAutoModeOffered() {
    _canOfferAutoMode = false;
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.setValue(cache.getValueByKey(PROMOTIONS).number().value_or(0) + 1, PROMOTIONS);
}

void PlayerModel::onReshuffle() {
    send(PlayerModelEvent::RESHUFFLE_RESULT, {displayName()});
}

void PlayerModel::updateChatMessage(const std::string& message) {
    if (isSeen()) send(PlayerModelEvent::CHAT_MESSAGE, {.message = message, .seat = _seatNumber});
}

void PlayerModel::updateInfoPopup() {
    if (!isSeen()) return;
    send(PlayerModelEvent::INFO_POPUP, {.isSelf = isPlayerSelf(), .seat = _seatNumber});
}

void PlayerModel::activatePlayerDataProcess(bool isOn) {
    // A run of requests in progress is left alone. Once the third has gone out only the long wait
    // is armed, and switching on again starts a fresh run.
    const bool isAsking = time().isArmed(this, &PlayerModel::loadPlayerData) && _profileLoads < PROFILE_LOADS;
    if (!isOn) {
        time().cancel(this, &PlayerModel::loadPlayerData);
    } else if (!isAsking) {
        _profileLoads = 0;
        // Whoever stands up and sits down without end costs the service nothing in our name.
        const double due = isPlayerSelf() ? 0 : _askedAt + PROFILE_INTERVAL - time().now();
        // Another player's profile that was asked for at 100 seconds and is switched on at 101 is
        // due in 2 seconds.
        due > 0 ? time().restart(due, this, &PlayerModel::loadPlayerData) : loadPlayerData();
    }
}

void PlayerModel::loadPlayerData() {
    constexpr double OUTAGE = 30;  // seconds; the service may be back by then
    // Armed before the request, so that an answer within the call can cancel it. Requests go out
    // at 0, 3 and 6 seconds, then 30 seconds apart until the process is switched off.
    time().restart(++_profileLoads < PROFILE_LOADS ? PROFILE_INTERVAL : OUTAGE, this, &PlayerModel::loadPlayerData);
    _askedAt = time().now();
    models().requests().loadPlayerProfileDataByPM(*this);
}

// Ends the requests and replaces the whole profile, along with the balance that updateStartGame
// and updateGameEnd had estimated.
void PlayerModel::updateCommunity(const CommunityUser& user) {
    activatePlayerDataProcess(false);
    _profile = user;
    models().game.updateTempPlayersName(*this);
    if (isSeen()) send(PlayerModelEvent::COMMUNITY_INFO);
}

// The account already holds our own profile, so no request is needed; while it has none, nothing
// changes.
void PlayerModel::updateCommunityWithSelf() {
    if (models().game.account.selfUser) updateCommunity(*models().game.account.selfUser);
}

}  // namespace tilvora
