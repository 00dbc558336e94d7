#include "device/Fingers.h"

#include <algorithm>

#include "base/App.h"
#include "base/Time.h"
#include "device/Touches.h"

namespace tilvora {

namespace {

constexpr double BRISK = 0.2;  // seconds; whoever taps on nothing, to close a window, is quick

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
    const bool isLost = _finger != MOUSE && now - _heardAt > LOST;
    if (finger == _finger || !touch().target() || isLost) return begin(finger, place, now);
    if (touch().isDragging()) return;
    const Aim aim = aimAt(place, finger);
    const NodePtr met = aim.node.lock();
    // A greyed button is something: the tap before this one may be about to enable it.
    _waiting.push_back({finger, place, place, now, aim, !met || !met->hasHandCursor()});
    proceed();
}

void Fingers::move(int64_t finger, Point place) {
    if (finger == _finger) {
        _heardAt = time().now();
        touch().move(place);
        if (touch().isDragging()) _waiting.clear();
        return;
    }
    const auto other = waiting(finger);
    if (other == _waiting.end() || (isPalm(*other) && !touch().target())) return;  // it rolls as its hand is lifted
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
    while (true) {
        const auto found = std::ranges::find_if(_waiting, [this](const Waiting& one) { return mayBegin(one); });
        if (found == _waiting.end()) break;
        const Waiting next = *found;
        _waiting.erase(found);
        // The tap before it may have changed what is there.
        if (!next.aim.isStill(aimAt(next.began, next.finger).node.lock())) continue;
        begin(next.finger, next.began, next.since);
        move(next.finger, next.place);
        if (next.isUp) up(next.finger, next.place);
    }
    const double age = time().now() - _since, due = age <= BRISK ? BRISK : Touches::TAP;
    if (!_waiting.empty() && age <= due) time().restart(due + 0.01 - age, this, &Fingers::proceed);
}

/// Whether it may have the touch, which is perhaps another finger's.
bool Fingers::mayBegin(const Waiting& one) const {
    const bool acts = one.isUp || !isStillTap(one.began, one.place);
    const NodePtr held = touch().target();
    if (!held) return acts;
    // A tile or button stays with its finger until that only rests and this one does something.
    if (isHandy(held)) return acts && isHandy(one.aim.node.lock()) && !touch().isBusy();
    // Both are on nothing, or the first scrolls.
    if (one.isOnNothing || touch().hasMoved()) return !touch().isBusy();
    // The first is a palm, unless it taps beside a window to close it.
    return acts || time().now() - _since > BRISK;
}

/// It came second, only lies there, and presses nothing when it goes.
bool Fingers::isPalm(const Waiting& one) {
    return isStillTap(one.began, one.place) && (one.isOnNothing || time().now() - one.since > Touches::TAP);
}

std::vector<Fingers::Waiting>::iterator Fingers::waiting(int64_t finger) {
    return std::ranges::find_if(_waiting, [&](const Waiting& one) { return one.finger == finger && !one.isUp; });
}

void Fingers::lose() {
    _waiting.clear();
    if (_finger == MOUSE) return;
    touch().cancel();
    touch().turn();  // at once: the mouse may take over
}

}  // namespace tilvora
