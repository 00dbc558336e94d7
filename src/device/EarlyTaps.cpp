#include "device/EarlyTaps.h"

#include <algorithm>

#include "base/Time.h"
#include "device/Fingertip.h"

namespace tilvora {

void EarlyTaps::changed(const Rect& box, bool isAwaited) {
    const double now = time().now();
    std::erase_if(_changes, [&](const Change& old) { return now - old.at >= SEEN; });
    _changes.push_back({box, now, isAwaited});
}

bool EarlyTaps::hasChanged(Point place) const {
    const double now = time().now();
    return std::ranges::any_of(
        _changes, [&](const Change& change) { return now - change.at < SEEN && change.box.contains(place); });
}

bool EarlyTaps::isUnseen(Point place) const {
    const double now = time().now();
    return std::ranges::any_of(_changes, [&](const Change& change) {
        return !change.isAwaited && now - change.at < SEEN && change.box.contains(place);
    });
}

bool EarlyTaps::isEarly(Point place) {
    return isUnseen(place) || isSecondOfTwo(place);
}

void EarlyTaps::noteTap(const Touch& touch, const NodePtr& hearer) {
    _last = {hearer, touch.place, touch.time, touch.byMouse};
}

/// Quick taps at one place are meant for what the first of them met.
bool EarlyTaps::isSecondOfTwo(Point place) {
    Touch second;
    second.place = place;
    second.time = time().now();
    if (!_last || !second.doubles(_last->place, _last->at)) return false;
    if (hearerOf(pressedAt(_last->place, _last->byMouse)) == _last->hearer.lock()) return false;
    _last->at = second.time;
    return true;
}

void EarlyTaps::forget() {
    _changes.clear();
    _last.reset();
}

}  // namespace tilvora
