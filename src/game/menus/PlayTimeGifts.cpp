#include "game/menus/PlayTimeGifts.h"

#include <algorithm>

#include "base/Time.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "game/screens/GeneralView.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/Countdown.h"

namespace tilvora {

namespace {

constexpr int REPORTED = 31;      // seconds of play between two reports
constexpr double UNANSWERED = 8;  // seconds

std::string loud(int amount, const char* key) {
    return agreeing(std::to_string(amount) + " " + capitals(text(key)));
}

}  // namespace

PlayTimeGifts::PlayTimeGifts() {
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, this, &PlayTimeGifts::onUpdate);
}

const TimerBonusPrize* PlayTimeGifts::gift() const {
    const auto number = static_cast<size_t>(current());
    return current() > 0 && number < gifts().size() ? &gifts()[number] : nullptr;
}

int PlayTimeGifts::secondsLeft() const {
    return gift() ? std::max(0, gift()->playTime - _ladder.currentPlayTime) : 0;
}

void PlayTimeGifts::onUpdate(GeneralModelEvent::BonusCountdown& update) {
    using Countdown = GeneralModelEvent::BonusCountdown;
    switch (update.action) {
        case Countdown::Init: _ladder = *update.data; [[fallthrough]];
        case Countdown::Check: run(ScreenState::inGame() && models().table.isSelfInGame()); break;
        case Countdown::StopTime: run(false); break;
        case Countdown::Collect:
        case Countdown::Error: mayCollect(); break;
    }
    send(CHANGED);
}

void PlayTimeGifts::run(bool isRunning) {
    const RoomTypesManager& rooms = RoomTypesManager::instance();
    isRunning = isRunning && gift() && !isDue() && rooms.isBonusCountdownActiveInRoom(models().game.room.catID);
    if (isRunning == _isRunning) return;
    _isRunning = isRunning;
    if (isRunning) return tick();
    time().cancel(this, &PlayTimeGifts::tick);
    report();
}

void PlayTimeGifts::tick() {
    if (isDue()) {
        generalView().sendAnalytics("countdownMenu_onCountdownCompleted_" + std::to_string(current()));
        return run(false);
    }
    ++_ladder.currentPlayTime;
    if (_ladder.currentPlayTime % REPORTED == 0) report();
    send(CHANGED);
    time().restart(1, this, &PlayTimeGifts::tick);
}

void PlayTimeGifts::report() {
    generalView().onBonusCountdownEvent({.data = _ladder.currentPlayTime});
}

void PlayTimeGifts::collect() {
    if (!isDue()) return;
    generalView().sendAnalytics((_isCollecting ? "countdownMenu_collectDisabled_" : "countdownMenu_collectClicked__") +
                                std::to_string(current()) + "_" + std::to_string(_ladder.currentPlayTime));
    if (_isCollecting) return;
    _isCollecting = true;
    time().restart(UNANSWERED, this, &PlayTimeGifts::mayCollect);
    send(CHANGED);
    generalView().onBonusCountdownEvent({.action = GeneralViewEvent::PlayTime::CollectCountdownBonus,
                                         .data = _ladder.currentPlayTime,
                                         .collectingPrizeData = *gift(),
                                         .collectingPrizeDesc = wordsOf(*gift())});
}

void PlayTimeGifts::mayCollect() {
    time().cancel(this, &PlayTimeGifts::mayCollect);
    _isCollecting = false;
    send(CHANGED);
}

std::string PlayTimeGifts::wordsOf(const TimerBonusPrize& gift) {
    if (gift.credits > 0) return loud(gift.credits, "UI_Offers_Coins");
    if (gift.booster > 0) return loud(gift.booster, "UI_Countdown_boosters");
    if (gift.lottery > 0) return loud(gift.lottery, "UI_Countdown_lottery");
    return text("UI_Countdown_noGift");
}

std::string PlayTimeGifts::countdown(int seconds) {
    return Countdown::written(seconds, Countdown::Minutes);
}

}  // namespace tilvora
