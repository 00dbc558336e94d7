/*
 * Shows the time left as a bar whose width is worked out from the clock. run() sets the end and
 * starts two chains of waits: step() redraws the bar every quarter of a second, and alert() turns
 * it red near the end. Both chains hang on this node, so stop() ends them together.
 */
#include "game/table/TurnTimer.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "device/Tween.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {
constexpr double ALERT = 10;   // seconds before the end
constexpr double STEP = 0.25;  // seconds; more frames would move the bar by less than can be seen
constexpr uint32_t FILL = 0x00FF00, LAST = 0xFF0000;

/// The dark groove that the bar runs in. `TOP` and `HEIGHT` are shares of the height of the whole strip.
Rect grooveOf(Size strip) {
    constexpr double TOP = 0.185, HEIGHT = 0.629;
    // Rounded to whole pixels: a strip 40 high gets its groove at 7, with a height of 25.
    return {0, std::round(TOP * strip.height), strip.width, std::round(HEIGHT * strip.height)};
}
}  // namespace

TurnTimer::TurnTimer(Size size, Callback<> nearEnd) : _nearEnd(std::move(nearEnd)) {
    const SizeManager& sizes = SizeManager::i();
    const Rect groove = grooveOf(size);
    _full = {sizes.rack.width - 2, groove.height - 2};
    _fill = std::make_shared<ColourBox>(_full, Colour{FILL});
    _fill->setPosition({sizes.rack.x + 4, groove.y + 1});
    add(std::make_shared<Boxes>(
        std::vector<Boxes::Box>{{{0, 0, size.width, size.height}, {0x284351}}, {groove, {0x131F26}}}));
    add(_fill);
    setName("turn_timer");
    setTouchable(false);
    setVisible(false);
}

void TurnTimer::run(int turnTime, int timeLeft) {
    // Ends the waits of an earlier run, which would go on beside the new ones. It also leaves the
    // bar hidden if the times below are refused.
    stop();
    if (timeLeft <= 0 || timeLeft > turnTime) return;
    _turnTime = turnTime;
    _end = time().now() + timeLeft;
    setVisible(true);
    step();
    // With 30 seconds left the alert waits for 20; with ten or fewer it comes without delay.
    tweens().wait(this).delay(std::max(0.0, timeLeft - ALERT)).then(this, &TurnTimer::alert);
}

void TurnTimer::stop() {
    stopTweens(this);
    _fill->setColour({FILL});
    setVisible(false);
}

void TurnTimer::step() {
    const double left = std::max(0.0, _end - time().now());
    // With 15 of 60 seconds left the bar has a quarter of its full width.
    _fill->setSize({std::round(_full.width * left / _turnTime), _full.height});
    if (left > 0) tweens().wait(this).delay(STEP).then(this, &TurnTimer::step);
}

void TurnTimer::alert() {
    // The wait may end after the player has left the game; then the bar goes without a sound.
    if (!ScreenState::inGame()) return stop();
    _fill->setColour({LAST});
    tick();
    tweens().wait(this).delay(1).then(this, &TurnTimer::tick);
    tweens().wait(this).delay(5).then(this, &TurnTimer::tellNearEnd);
}

void TurnTimer::tick() {
    playSound("ClockTick");
}

}  // namespace tilvora
