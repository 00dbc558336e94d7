#include "device/Fingers.h"

#include <algorithm>

#include "base/App.h"
#include "base/Loop.h"
#include "base/Time.h"
#include "device/Fingertip.h"
#include "device/Touches.h"

namespace tilvora {

namespace {

constexpr double LOST = 10;  // seconds without a word; no living hand holds so still

NodePtr aimOf(int64_t finger, Point place) {
    return hearerOf(pressedAt(place, finger == Fingers::MOUSE));
}

}  // namespace

Fingers::Fingers() {
    app().listen(DEACTIVATED, this, &Fingers::lose);
}

void Fingers::begin(int64_t finger, Point place) {
    _finger = finger;
    _began = place;
    _since = _heardAt = time().now();
    _isTap = true;
    touch().down(place, finger == MOUSE);
}

void Fingers::down(int64_t finger, Point place) {
    const double now = time().now();
    if (finger == _finger || !touch().isBusy() || now - _heardAt > LOST) return begin(finger, place);
    if (_isTap) _waiting.push_back({finger, place, place, now, aimOf(finger, place)});
}

void Fingers::move(int64_t finger, Point place) {
    if (finger == _finger) {
        _heardAt = time().now();
        _isTap = _isTap && isStillTap(_began, place);
        if (!_isTap) _waiting.clear();
        return touch().move(place);
    }
    Waiting* const other = waiting(finger);
    if (!other) return;
    other->place = place;
    proceed();
}

void Fingers::up(int64_t finger, Point place) {
    if (finger == _finger) {
        touch().up(place);
        return proceed();
    }
    Waiting* const other = waiting(finger);
    if (!other) return;
    other->hasTapped = true;
    proceed();
    // By then the first finger has ended its tap, or only rests.
    if (!_waiting.empty()) time().restart(_since + Touches::TAP + 0.01 - time().now(), this, &Fingers::proceed);
}

void Fingers::forgetPalms() {
    std::erase_if(_waiting, [now = time().now()](const Waiting& one) {
        return !one.hasTapped && now - one.since > Touches::TAP;
    });
}

Fingers::Waiting* Fingers::waiting(int64_t finger) {
    forgetPalms();
    const auto found =
        std::ranges::find_if(_waiting, [&](const Waiting& one) { return one.finger == finger && !one.hasTapped; });
    return found == _waiting.end() ? nullptr : &*found;
}

void Fingers::proceed() {
    forgetPalms();
    while (!touch().isBusy()) {
        const auto found = std::ranges::find_if(
            _waiting, [](const Waiting& one) { return one.hasTapped || !isStillTap(one.began, one.place); });
        if (found == _waiting.end()) return;
        const Waiting next = *found;
        _waiting.erase(found);
        if (aimOf(next.finger, next.began) != next.aim.lock()) continue;  // the tap before it has changed what is there
        begin(next.finger, next.began);
        next.hasTapped ? up(next.finger, next.place) : move(next.finger, next.place);
    }
}

void Fingers::lose() {
    _waiting.clear();
    if (_finger == MOUSE) return;
    _heardAt = -FOREVER;
    touch().cancel();
}

}  // namespace tilvora
