/*
 * Counts the seconds played towards the current gift and tells the listeners and, through the
 * view, the service. Events of the general model arrive in onUpdate, which changes the ladder or
 * the state of play and then lets run decide whether the clock goes. While it goes, tick renews
 * itself about once a second, reports now and then, and stops at a gift that is due. collect asks
 * for that gift, and the answer comes back as another update. The count is `_played` plus the time
 * since `_since`, so the two must be changed together.
 */
#include "game/menus/PlayTimeGifts.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/Countdown.h"

namespace tilvora {

namespace {

constexpr int REPORTED = 31;      // seconds of play between two reports
constexpr double UNANSWERED = 8;  // seconds

std::string loud(int amount, const char* key, const char* placeholder) {
    return agreeing(capitals(replaceFirst(text(key), placeholder, inFigures(amount))));
}

}  // namespace

PlayTimeGifts::PlayTimeGifts() {
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, this, &PlayTimeGifts::onUpdate);
    general.listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &PlayTimeGifts::onScreen);
}

const TimerBonusPrize* PlayTimeGifts::gift() const {
    const auto number = static_cast<size_t>(current());
    // Null at number 0 and past the end, which is where the number stands once the last gift is
    // collected. Nothing is due then and nothing counts.
    return current() > 0 && number < gifts().size() ? &gifts()[number] : nullptr;
}

double PlayTimeGifts::played() const {
    const double seconds = _played + (_isRunning ? time().now() - _since : 0);
    // With 20 s stored and 15 s running it is 35, but 30 for a gift that needs 30: what is over
    // does not go to the next one.
    return gift() ? std::min<double>(seconds, gift()->playTime) : seconds;
}

int PlayTimeGifts::secondsLeft() const {
    // Fractions are cut off, so 59.9 of 60 seconds still leaves 1, and the gift is due only when
    // the time is full.
    return gift() ? std::max(0, gift()->playTime - static_cast<int>(played())) : 0;
}

void PlayTimeGifts::onUpdate(GeneralModelEvent::BonusCountdown& update) {
    using Countdown = GeneralModelEvent::BonusCountdown;
    switch (update.action) {
        case Countdown::Init: take(*update.data); break;
        case Countdown::Check: check(); break;
        case Countdown::StopTime: _isPlaying = false; break;
        case Countdown::Collect:
            // The next gift is in place before mayCollect sends CHANGED, so listeners do not see
            // the collected one as due again.
            begin(current() + 1, 0);
            mayCollect();
            break;
        case Countdown::Error:
            // The gift stays as it is and can be asked for again, but the next ladder's time for
            // it replaces the local count, even if it is shorter.
            _isCountWrong = true;
            mayCollect();
            break;
    }
    // Each action can change whether there is something to count; run does nothing if the answer
    // is the same as before.
    run(_isPlaying);
    send(CHANGED);
}

/// A game may have begun or ended unseen, perhaps minutes ago, and the service may have other gifts by now, or none.
void PlayTimeGifts::check() {
    const bool wasPlaying = std::exchange(_isPlaying, ScreenState::inGame() && models().table.isSelfInGame());
    // The game ended unseen, so the local count may hold seconds after its end.
    _isCountWrong |= wasPlaying && !_isPlaying;
    noteMissing();
    if (wasPlaying != _isPlaying)
        generalView().onBonusCountdownEvent({.action = GeneralViewEvent::PlayTime::LoadGifts});
}

/// Once, until the service tells a ladder.
void PlayTimeGifts::noteMissing() {
    if (!gifts().empty() || !ScreenState::inGame()) return;
    generalView().sendAnalytics("countdownMenu_err3_data_null_fix");
    // The list is no longer empty, which keeps this from being sent again; with one entry gift()
    // is still null.
    _ladder.prizesArr.resize(1);  // a ladder without gifts: only the place before the first one
}

/// The next player begins anew.
void PlayTimeGifts::onScreen(GeneralModelEvent::ScreenUpdate& update) {
    if (update.screenName != "init") return;
    // The clock stops while the old ladder is still there, because stopping reports the seconds
    // counted for it.
    run(_isPlaying = false);
    _ladder = {};
    begin(0, 0);
}

/// The service counts as well, and either can hear late of a game's begin or end: the longer time holds.
void PlayTimeGifts::take(const TimerBonusData& ladder) {
    const bool isSameGift = ladder.currentGiftID == current() && !std::exchange(_isCountWrong, false);
    const double told = ladder.currentPlayTime;
    // If the service tells 120 and 130 are counted here, 130 holds; after a wrong count, or for
    // another gift, 120 does. played() must be read before the ladder is replaced, since it
    // depends on the current gift.
    const double seconds = isSameGift ? std::max(told, played()) : told;
    _ladder = ladder;
    begin(ladder.currentGiftID, seconds);
    if (!gift()) generalView().sendAnalytics("countdownMenu_err1_prize_null_" + std::to_string(current()));
}

void PlayTimeGifts::begin(int gift, double played) {
    _ladder.currentGiftID = gift;
    _played = played;
    _since = time().now();
    // Whole intervals already behind count as reported: starting at 70 gives 2, so the next report
    // is due at 93.
    _reports = static_cast<int>(played) / REPORTED;
}

void PlayTimeGifts::run(bool isRunning) {
    const RoomTypesManager& rooms = RoomTypesManager::instance();
    isRunning = isRunning && gift() && !isDue() && rooms.isBonusCountdownActiveInRoom(models().game.room.catID);
    if (isRunning == _isRunning) return;
    // The count is settled while `_isRunning` still has its old value. Changed earlier, it would
    // lose the running seconds at a stop and add the idle ones at a start.
    _played = played();
    _since = time().now();
    _isRunning = isRunning;
    if (isRunning) return tick();
    time().cancel(this, &PlayTimeGifts::tick);
    report();
}

void PlayTimeGifts::tick() {
    if (isDue()) {
        generalView().sendAnalytics("countdownMenu_onCountdownCompleted_" + std::to_string(current()));
        run(false);
        return send(CHANGED);
    }
    // After a long gap several intervals may have passed; they make one report, with the whole
    // count.
    if (const int due = static_cast<int>(played()) / REPORTED; due > _reports) {
        _reports = due;
        generalView().sendAnalytics("countdownMenu_updateServer_" + std::to_string(static_cast<int>(played())));
        report();
    }
    send(CHANGED);
    const double part = played() - std::floor(played());
    // At 12.4 s it waits 0.601 s and wakes at about 13.001, so cutting off the fraction gives 13
    // and not 12 again.
    time().restart(1 - part + 0.001, this, &PlayTimeGifts::tick);  // right after the next whole second
}

void PlayTimeGifts::report() {
    generalView().onBonusCountdownEvent({.data = static_cast<int>(played())});
}

void PlayTimeGifts::collect() {
    if (!isDue()) return;
    generalView().sendAnalytics((_isCollecting ? "countdownMenu_collectDisabled_" : "countdownMenu_collectClicked__") +
                                std::to_string(current()) + "_" + std::to_string(gift()->playTime));
    // A further touch while the answer is awaited is noted in the analytics but sends no second
    // request.
    if (_isCollecting) return;
    // The flag and the timer are set before the request goes out, so that even an immediate answer
    // finds them and can clear them.
    _isCollecting = true;
    time().restart(UNANSWERED, this, &PlayTimeGifts::mayCollect);
    send(CHANGED);
    generalView().onBonusCountdownEvent({.action = GeneralViewEvent::PlayTime::CollectCountdownBonus,
                                         .data = static_cast<int>(played()),
                                         .collectingPrizeData = *gift(),
                                         .collectingPrizeDesc = wordsOf(*gift())});
}

void PlayTimeGifts::mayCollect() {
    // Both an answer and the timer lead here. Without the cancel, the timer of an answered request
    // could release a later one too early.
    time().cancel(this, &PlayTimeGifts::mayCollect);
    _isCollecting = false;
    send(CHANGED);
}

std::string PlayTimeGifts::wordsOf(const TimerBonusPrize& gift) {
    if (gift.credits > 0) return loud(gift.credits, "UI_Inbox_CreditAmount", "[amount]");
    if (gift.booster > 0) return loud(gift.booster, "UI_Inbox_BoosterAmount", "[boosters]");
    if (gift.lottery > 0) return loud(gift.lottery, "UI_Inbox_LotteryAmount", "[tickets]");
    return text("UI_Countdown_noGift");
}

std::string PlayTimeGifts::countdown(int seconds) {
    return Countdown::written(seconds, Countdown::Minutes);
}

}  // namespace tilvora
