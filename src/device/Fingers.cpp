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
    _since = since;
    _heardAt = time().now();
    touch().down(place, finger == MOUSE, since);
}

void Fingers::down(int64_t finger, Point place) {
    constexpr double LOST = 20;  // seconds without a word; no living hand holds so still
    proceed();
    const double now = time().now();
    const Aim aim = aimAt(place, finger);
    const bool isFree = !touch().isBusy() && mayTake(aim), isLost = _finger != MOUSE && now - _heardAt > LOST;
    if (finger == _finger || isFree || isLost) return begin(finger, place, now);
    if (!touch().isDrag()) _waiting.push_back({finger, place, place, now, aim});
}

void Fingers::move(int64_t finger, Point place) {
    if (finger == _finger) {
        _heardAt = time().now();
        touch().move(place);
        if (touch().isDrag()) _waiting.clear();
        return;
    }
    const auto other = waiting(finger);
    if (other == _waiting.end() || !mayTake(other->aim)) return;
    if (isPalm(*other) && !touch().target()) return;  // it rolls as its hand is lifted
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

/// Whether the touch can be no other finger's now. One that lies on nothing, and moves nothing, needs none.
bool Fingers::isHeld() {
    return touch().isBusy() && (touch().isDrag() || isHandy(touch().target()));
}

/// What comes down, or rolls, on nothing takes no tile from a finger that holds it: it may be the same hand.
bool Fingers::mayTake(const Aim& aim) {
    return isHandy(aim.node.lock()) || !isHandy(touch().target());
}

void Fingers::lose() {
    _waiting.clear();
    if (_finger == MOUSE) return;
    touch().cancel();
    touch().turn();  // at once: the mouse may take over
}

}  // namespace tilvora
