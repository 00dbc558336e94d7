#include "logic/manager/Seating.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/protocol/Refusal.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {
constexpr int MOST_REFUSALS = 3;  // each of the others at the table can be faster once
/// Seconds. Messages about others may keep coming, so the channel itself does not miss this answer.
constexpr double PLACE_ANSWER = 15;
constexpr double NEXT_TRY = 3;  // seconds; the table's state can promise a game that nobody can join
}  // namespace

void Seating::begin() {
    _refusedSeats = 0;
    isGameWanted = true;
    game().stillInGame.isEndUntold = false;  // it doesn't matter to a player who has chosen another room
}

void Seating::seatPlayer(const ServerMessage& reply, int seatNumber) {
    PlayerModel* seat = models().table.getPlayerBySeat(seatNumber);
    if (!seat) return;
    seat->updateAllProperties({.playerID = reply.arrival.playerID, .membershipID = reply.arrival.membershipID});
    models().table.updateJoinOrLeaveTable();
    seat->activatePlayerDataProcess(true);
    seat->refresh();
    models().table.refresh();
}

void Seating::takeFreeSeat() {
    takeSeat(models().table.freeSeat());
}

void Seating::takeSeat(int seat) {
    if (isGameWanted && _refusedSeats < MOST_REFUSALS) joinTable(seat);
}

void Seating::handleSeatRefused(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    time().cancel(this, &Seating::onNoPlace);
    const int code = reply.refusal.code;
    const int mostTries = code == Refusal::NoSeat ? MOST_REFUSALS : code == Refusal::SeatAfterReconnect ? 2 : 0;
    const bool mayTryAnother = _refusedSeats + 1 < mostTries;
    _refusedSeats += mayTryAnother ? 1 : MOST_REFUSALS;
    if (code != Refusal::NoGuests) {
        _logic.mode = ApplicationMode::READY;
        if (!ScreenState::inGame()) {
            _logic.send(LogicManagerEvent::STATE_COMPLETE);  // the player watches
        } else if (mayTryAnother && code == Refusal::NoSeat) {
            return _logic.getTableView();  // another seat may be free
        }
    }
    game().updateJoinTableError(code);
}

void Seating::joinTable(int seat) {
    game().stillInGame.cancelAsking();
    if (_logic.isLeaving()) return;
    isGameWanted = true;
    if (models().table.isFull()) {
        game().updateJoinTableError(Refusal::NoSeat);
    } else {
        awaitPlace();
        _logic.protocol().joinTable(game().token, std::to_string(seat));
    }
}

void Seating::handleJoinTable(const ServerMessage& reply) {
    if (!_logic.isInSession()) return;
    const int seat = reply.arrival.seat;
    seatPlayer(reply, seat);
    if (!game().isPlayerSelf(reply.arrival.playerID)) return _logic.lonely.checkLonelyPlayer();
    isPlaceAwaited = false;
    _refusedSeats = 0;
    if (seat <= 0) {
        track("coffee_joinTable_noSeat");
        track("coffee_joinTable_noSeat_" + std::to_string(seat));
    }
    _logic.lonely.checkLonelyPlayer();
    if (isGameWanted) joinGame();  // else they have stood up meanwhile
}

void Seating::joinGame(View view) {
    game().stillInGame.cancelAsking();
    if (view == View::MayBeMissing && _logic.isBeforeTable()) return;
    if (view == View::HasCome && !isGameWanted) return game().stillInGame.askWhetherToPlay();
    if (models().products.tryToUse(ProductsModel::PRODUCT_ID_GAME)) {
        time().cancel(this, &Seating::onNoMoney);  // an earlier try found too few coins
        isGameWanted = true;
        awaitPlace();
        _logic.protocol().joinGame(game().token);
    } else {
        time().after(2, this, &Seating::onNoMoney);
    }
}

void Seating::onNews() {
    _newsAt = wallClock();
}

double Seating::silence() const {
    return static_cast<double>(wallClock() - std::max(_newsAt, _startAt)) / 1000;
}

void Seating::expectStart(int seconds) {
    if (seconds > 0) PurchasingManager::instance().renewal.onCountdown();
    _startAt = wallClock() + int64_t{seconds} * 1000;
}

bool Seating::mayHaveBegun() const {
    constexpr double COUNTDOWN = 5;  // seconds; no game begins sooner after the last news
    const PlayerModel* self = models().table.selfPlayer();
    if (game().room.roomID.empty() || (self && self->playerInGame)) return false;
    const bool isOverdue = game().isGamePendingStatus() ? wallClock() > _startAt : silence() > COUNTDOWN;
    return _logic.entry.isFirstViewAwaited() || (self && self->playerIsActive && isOverdue);
}

void Seating::awaitPlace() {
    isPlaceAwaited = true;
    onNews();
    _logic.leaving.forget();
    time().restart(PLACE_ANSWER, this, &Seating::onNoPlace);
}

void Seating::onNoPlace() {
    const PlayerModel* self = models().table.selfPlayer();
    const bool isGiven = self && (self->playerIsActive || self->playerInGame);
    // The table's state leads to another try.
    if (isPlaceAwaited && isGameWanted && !isGiven && !ScreenState::isBG()) _logic.getTableView();
}

void Seating::onNoMoney() {
    _logic.leaving.leaveTable();
}

void Seating::handleJoinGame(const ServerMessage& reply) {
    if (_logic.nonReadyState()) return;
    if (game().isPlayerSelf(reply.countdown.playerID)) {
        isPlaceAwaited = false;
        _logic.recovery.resetTries();  // they were for this place
    }
    PlayerModel* player = models().table.getPlayerByID(reply.countdown.playerID);
    // Players join between games only: the last one has ended, and its result is still to be shown.
    const bool isCounting = reply.countdown.seconds != 0;
    if (isCounting || (player && player->playerInGame)) _logic.turns.showResult();
    if (isCounting) handlePrepareGame(reply);
    if (!player) return;
    player->updateJoinGame(true);
    player->refresh();
    _logic.lonely.checkLonelyPlayer();
}

void Seating::handleGameRefused(const ServerMessage& reply) {
    time().cancel(this, &Seating::onNoPlace);
    const int code = reply.refusal.code;
    const double now = time().now(), before = std::exchange(_gameRefusedAt, now);
    const bool isRepeated = now - before < 2 * NEXT_TRY;
    if (code == Refusal::NoGameToJoin && isRepeated) return time().restart(NEXT_TRY, this, &Seating::lookAgain);
    game().updateJoinGameError(code);
    const PlayerModel* self = models().table.selfPlayer();
    const bool isLeftOut = self && !self->playerIsActive && !game().isGameProgressStatus();
    if (isLeftOut && code != Refusal::NoGameToJoin) game().stillInGame.askWhetherToPlay();  // no other news will come
}

void Seating::lookAgain() {
    if (!ScreenState::isBG()) _logic.getTableView();  // the return asks anyway; before that it would cost the seat
}

void Seating::handleNoStart() {
    game().updateStartGameError();
    _logic.setFeedbackCount(0);  // no game is waited for any more
    PlayerModel* self = models().table.selfPlayer();
    // Whoever came too late for that game joins the next one.
    if (isGameWanted && !(self && self->playerIsActive) && !game().isResultOpen) lookAgain();
    if (!self) return;
    self->updateGameNotYetStarted();
    self->refresh();
}

void Seating::handlePrepareGame(const ServerMessage& reply) {
    if (_logic.nonReadyState() || game().gameStatus != GameStatus::NO_GAME) return;
    int seconds = reply.countdown.seconds;
    if (seconds == 0) seconds = reply.countdown.levelSeconds;
    if (seconds == 0) return;
    game().updatePrepareGame(seconds);
    expectStart(seconds);
    game().refresh();
    _logic.setFeedbackCount(seconds + LATE_ANSWER);
}

}  // namespace tilvora
