/*
 * Follows a touch from its beginning to its end and only then decides whether it made the wanted
 * gesture; double taps also remember the tap before.
 */
#include "device/Gestures.h"

#include <cmath>

#include "device/Stage.h"

namespace tilvora {

namespace {
constexpr double SWIPE_TIME = 0.5;        // a slower one is a drag
constexpr double SWIPE_LENGTH = 1.0 / 8;  // of the stage's height
}  // namespace

void Gesture::onTouch(const Touch& touch) {
    if (touch.began()) {
        _began = touch.place;
        _beganAt = touch.time;
    }
    if (!touch.ended()) return;
    const bool isMade = _kind == Tap         ? isStillTap(_began, touch.place)
                        : _kind == DoubleTap ? countTap(touch)
                                             : isSwipe(touch);
    // Taps are counted even while this is off, so a second tap may have had its first before
    // `isOn` was set.
    if (isMade && isOn) _tell(touch);
}

bool Gesture::isSwipe(const Touch& touch) const {
    const double dx = touch.place.x - _began.x, dy = touch.place.y - _began.y;
    // On a stage 800 high that is 100 sideways, and with dy = 40 more than 80.
    const bool isLongEnough = std::abs(dx) >= stage().height() * SWIPE_LENGTH && std::abs(dx) > 2 * std::abs(dy);
    return isLongEnough && touch.time - _beganAt <= SWIPE_TIME && (dx < 0) == (_kind == SwipeLeft);
}

bool Gesture::countTap(const Touch& touch) {
    if (!isStillTap(_began, touch.place)) return false;
    const bool isSecond = _lastTapAt >= 0 && touch.doubles(_lastTap, _lastTapAt);
    _lastTap = touch.place;
    _lastTapAt = isSecond ? -1 : touch.time;  // a third tap begins anew
    return isSecond;
}

}  // namespace tilvora
