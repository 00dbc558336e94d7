#include "game/home/DailyBonus.h"

#include "base/Time.h"
#include "device/Tween.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

DailyBonus::DailyBonus() {
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_DAILY_BONUS_TIMER, this, &DailyBonus::onTimer);
    general.listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, this, &DailyBonus::onWindow);
    general.listen(GeneralModelEvent::TYPE_ON_APP_DEACTIVATE, this, &DailyBonus::onAppDeactivate);
    generalView().listen(GeneralViewEvent::TYPE_DAILY_BONUS, this, &DailyBonus::onAsked);
    recall();  // from an earlier visit: the service may tell nothing in this one
}

void DailyBonus::recall() {
    _clock = BonusClock::in(models().game.account.timeToDailyBonus(), time().now());
    become(_clock.secondsLeft(time().now()) > 0 ? Counting : Unknown);
}

void DailyBonus::showOn(const Parts& parts) {
    _parts = parts;
    become(_state);
}

void DailyBonus::onTimer(GeneralModelEvent::DailyTimer& timer) {
    generalView().sendAnalytics("Screen_setDailyCounter");
    _clock = BonusClock::in(timer.timeLeft, time().now());
    become(Counting);
}

/// The button waits behind the bonus's own window, and comes back when the bonus was refused.
void DailyBonus::onWindow(GeneralModelEvent::WindowUpdate& update) {
    if (update.windowType == "dailyBonus" || update.windowType == "collectDailyBonusFail") become(Due);
}

/// An answer that comes meanwhile is not heard.
void DailyBonus::onAppDeactivate() {
    if (_state == Asked) become(Due);
}

void DailyBonus::collect() {
    if (_state != Due) return;
    generalView().sendAnalytics("Screen_CollectClick");
    playSound("Click2");
    become(Asked);
    generalView().checkDailyBonus();
}

void DailyBonus::onCollected() {
    constexpr double NEXT_IS_KNOWN = 3.5;  // seconds; the service tells after 3, if it does
    generalView().sendAnalytics("Screen_showAnimCoins");
    become(Collected);
    if (_parts.slot) pulse();
    time().restart(NEXT_IS_KNOWN, this, &DailyBonus::recall);
}

void DailyBonus::pulse() {
    for (const double start : {0.1, 0.2}) {
        tween(_parts.slot, 0.05).delay(start).to({.scaleY = 1.2});
        tween(_parts.slot, 0.05).delay(start + 0.05).to({.scaleY = 1});
    }
}

/// When the service does not tell of the bonus, the player can ask for it.
void DailyBonus::become(State state) {
    constexpr double UNTOLD = 10;  // seconds; it usually tells within 3
    time().cancel(this);
    _state = state;
    if (!_parts.timer) return;
    _parts.timer->setVisible(state == Counting);
    _parts.slot->setVisible(state != Counting);
    for (const NodePtr& part : {_parts.button, _parts.area}) part->setVisible(state == Due);
    if (state == Counting) tick();
    if (state == Unknown) time().after(UNTOLD, this, &DailyBonus::become, Due);
}

void DailyBonus::tick() {
    const double now = time().now();
    if (_clock.secondsLeft(now) == 0) {
        generalView().sendAnalytics("Screen_setCollectBtn");
        return become(Due);
    }
    _parts.time->setText(_clock.text(now));
    time().after(_clock.nextChange(now), this, &DailyBonus::tick);
}

}  // namespace tilvora
