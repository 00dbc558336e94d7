#include "device/Fingers.h"

#include <algorithm>

#include "base/App.h"
#include "base/Time.h"
#include "device/Touches.h"

namespace tilvora {

namespace {

/// What is pressed or taken along there.
Aim aimAt(Point place, int64_t finger) {
    NodePtr node = pressedAt(place, finger == Fingers::MOUSE);
    while (node && !node->hasHandCursor() && !node->hears()) node = node->parent();
    return node;
}

}  // namespace

Fingers::Fingers() {
    app().listen(DEACTIVATED, this, &Fingers::lose);
}

void Fingers::begin(int64_t finger, Point place, double since) {
    _finger = finger;
    _began = place;
    _since = since;
    _heardAt = time().now();
    _isTap = true;
    touch().down(place, finger == MOUSE, since);
}

void Fingers::down(int64_t finger, Point place) {
    constexpr double LOST = 20;  // seconds without a word; no living hand holds so still
    proceed();
    const double now = time().now();
    const Aim aim = aimAt(place, finger);
    // A palm that follows its finger down takes away no tile that this still holds.
    const bool isFree = !touch().isBusy() && (isHandy(aim.node.lock()) || !isHandy(touch().target()));
    const bool isLost = _finger != MOUSE && now - _heardAt > LOST;
    if (finger == _finger || isFree || isLost) return begin(finger, place, now);
    if (_isTap) _waiting.push_back({finger, place, place, now, aim});
}

void Fingers::move(int64_t finger, Point place) {
    if (finger == _finger) {
        _heardAt = time().now();
        _isTap = _isTap && isStillTap(_began, place);
        if (!_isTap) _waiting.clear();
        return touch().move(place);
    }
    const auto other = waiting(finger);
    // A palm rolls when its hand is lifted.
    if (other == _waiting.end() || (isPalm(*other) && !touch().target())) return;
    other->place = place;
    proceed();
}

void Fingers::up(int64_t finger, Point place) {
    if (finger == _finger) {
        touch().up(place);
        return proceed();
    }
    const auto other = waiting(finger);
    if (other == _waiting.end()) return;
    if (isPalm(*other)) return void(_waiting.erase(other));
    other->isUp = true;
    proceed();
}

void Fingers::proceed() {
    while (!isHeld()) {
        const auto found = std::ranges::find_if(
            _waiting, [](const Waiting& one) { return one.isUp || !isStillTap(one.began, one.place); });
        if (found == _waiting.end()) return;
        const Waiting next = *found;
        _waiting.erase(found);
        // The tap before it may have changed what is there.
        if (!next.aim.isStill(aimAt(next.began, next.finger).node.lock())) continue;
        begin(next.finger, next.began, next.since);
        move(next.finger, next.place);
        if (next.isUp) up(next.finger, next.place);
    }
    // By then the one that has the touch has ended its tap, or only rests.
    if (!_waiting.empty()) time().restart(_since + Touches::TAP + 0.01 - time().now(), this, &Fingers::proceed);
}

std::vector<Fingers::Waiting>::iterator Fingers::waiting(int64_t finger) {
    return std::ranges::find_if(_waiting, [&](const Waiting& one) { return one.finger == finger && !one.isUp; });
}

/// It only lies there, and presses nothing when it goes.
bool Fingers::isPalm(const Waiting& one) {
    return time().now() - one.since > Touches::TAP && isStillTap(one.began, one.place);
}

/// One that has moved nothing yet, and lies on nothing that it could press, holds nothing.
bool Fingers::isHeld() const {
    return touch().isBusy() && (!_isTap || isHandy(touch().target()));
}

void Fingers::lose() {
    _waiting.clear();
    if (_finger != MOUSE) touch().cancel();
}

}  // namespace tilvora
