/*
 * Turns a running countdown into a bar that shrinks and changes colour. start() clears the last
 * countdown's tone and hands the timing to TimerBase, whose ticks come back through timerTick() to
 * narrow the clip, choose the tone and sound the alert. Tone changes pass through setTone() to
 * blend(), which mixes the tone being left with the one ahead and puts the result on the plain
 * bar.
 */
#include "game/table/CountdownBar.h"

#include "device/Tween.h"
#include "logic/model/ModelContainer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

CountdownBar::CountdownBar(const NodePtr& art)
    : _bar(art->child("barContent")), _autoModeBar(art->child("autoModeBarContent")) {
    const NodePtr mask = art->child("barMask");
    // The mask only lends its measure, taken once here; the cutting is done by the clip in
    // showPart().
    _full = mask->boundsInParent();
    mask->setVisible(false);
    add(art);
    setAutoMode(false);
    showPart(0);
    _instance = this;
}

CountdownBar::~CountdownBar() {
    // A newer bar may have taken the place already, and must keep it.
    if (_instance == this) _instance = nullptr;
}

void CountdownBar::showPart(double part) {
    setClip(Rect{_full.x, _full.y, part * _full.width, _full.height});
}

void CountdownBar::setAutoMode(bool isOn) {
    _isAutoMode = isOn;
    _bar->setVisible(!isOn);
    _autoModeBar->setVisible(isOn);
}

void CountdownBar::start(int full, int count, const std::string& sound) {
    _alertSound = sound;
    _isYellow = _isRed = false;
    setTone({}, 0);
    TimerBase::start(full, count);
    // Without the cast, 30 of 60 would divide to 0 instead of 0.5.
    if (remainingTime() > 0) showPart(double(count) / full);
}

void CountdownBar::timerTick() {
    constexpr int LAST = 15;  // seconds
    constexpr Tone YELLOW{2, -40.0 / 180}, RED{2, -100.0 / 180};
    TimerBase::timerTick();
    if (remainingTime() <= 0) return;
    const double left = double(remainingTime()) / fullTime();
    showPart(left);
    if (remainingTime() <= LAST) {
        const bool isHeard = models().game.isGameProgressStatus() && remainingTime() % 2 == 0;
        if (isHeard && !_alertSound.empty()) playSound(_alertSound);
        // Red fades in over 3 seconds when met at 15, but comes at once when the countdown is
        // picked up at 12 or less. As this branch goes first, a full time of 25 seconds or less
        // never turns yellow.
        if (!std::exchange(_isRed, true)) setTone(RED, remainingTime() <= 12 ? 0 : 3);
        send(CountdownBarEvent::TEN_SECONDS_COUNTDOWN);
    } else if (left <= 0.6 && !std::exchange(_isYellow, true)) {
        setTone(YELLOW, left <= 0.5 ? 0 : 5);
    }
}

void CountdownBar::timerStop() {
    _isYellow = _isRed = false;
    TimerBase::timerStop();
    showPart(0);
    send(CountdownBarEvent::COUNTDOWN_FINISHED);
}

void CountdownBar::setTone(const Tone& tone, double seconds) {
    if (_isAutoMode) return;
    stopTweens(this);
    _from = std::exchange(_tone, tone);
    if (seconds <= 0) return blend(1);
    tween(this, &CountdownBar::blend, 0, 1, seconds).ease(Ease::Linear);
}

void CountdownBar::blend(double part) {
    const auto between = [part](double from, double to) { return from + part * (to - from); };
    _bar->setFilter(
        Filter().saturation(between(_from.saturation, _tone.saturation)).hue(between(_from.hue, _tone.hue)));
}

}  // namespace tilvora
