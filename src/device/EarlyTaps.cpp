#include "device/EarlyTaps.h"

#include <algorithm>

#include "base/Device.h"
#include "base/Time.h"
#include "device/Fingertip.h"
#include "device/Stage.h"

namespace tilvora {

namespace {

constexpr double REACTION = 0.3;  // seconds; no finger that comes sooner has meant what is new
constexpr double SEEN = 0.6;      // by then a finger that was on its way has been taken back
// After the first ended; some take their time for the second.
constexpr double DOUBLE_CLICK = 0.45, DOUBLE_TAP = 0.6;

}  // namespace

double EarlyTaps::latest(double came, bool costs) const {
    return costs ? std::min(came, _unheardSince) - SEEN : came - REACTION;
}

void EarlyTaps::noteFrame(double before) {
    // Seconds. What comes is fully seen in the first frame that begins after the first of them. When that is shown
    // within the second, as usual, no tap has to wait longer.
    constexpr double APPEARS = 0.1, USUAL = 0.2;
    const double now = time().now();
    for (Change& change : _changes) {
        const bool isLate = change.at > before - APPEARS && now > change.at + USUAL;
        if (isLate) change.seenAt = now;
    }
}

double EarlyTaps::allSeenAt() const {
    double newest = _touchedAt;
    for (const Change& change : _changes) newest = std::max(newest, change.seenAt);
    return newest + SEEN;
}

void EarlyTaps::changed(const Node& what, double seconds) {
    if (!what.isOnStage()) return;
    const Rect box = what.stageBounds();
    std::vector<int> nextInFront = what.placeInTree();
    ++nextInFront.back();
    const NodePtr met = stage().hit(box.centre());
    if (met && met->placeInTree() >= nextInFront) return;
    const double now = time().now();
    std::erase_if(_changes, [&](const Change& old) { return now - old.seenAt >= SEEN; });
    // A fingertip also presses what lies beside it.
    const double tip = device().pixelsFor(FINGERTIP) / stage().scale() / 2;
    _changes.push_back(
        {{box.x - tip, box.y - tip, box.width + 2 * tip, box.height + 2 * tip}, now + seconds, now + seconds});
}

bool EarlyTaps::isSecondOfTwo(Point place, double came, bool costs) const {
    return isSecondSince(latest(came, costs), place);
}

bool EarlyTaps::isNew(Point place, double came, bool costs) const {
    if (costs && _touchedAt > std::min(came, _unheardSince) - REACTION) return true;
    return std::ranges::any_of(_changes, [&](const Change& change) {
        return (costs ? change.seenAt : change.at) > latest(came, costs) && change.box.contains(place);
    });
}

void EarlyTaps::noteEnd(const Touch& touch, const NodePtr& tapped) {
    _touchedAt = touch.time;
    if (tapped) _last = {tapped, touch.place, touch.time, touch.byMouse};
}

bool EarlyTaps::isDoubleClick(Point place, double came, const Node& below) const {
    if (came - _unheard.at < DOUBLE_CLICK && isOneTap(place, _unheard.place)) return true;
    const double longest = _last && _last->byMouse ? DOUBLE_CLICK : DOUBLE_TAP;
    if (!isSecondSince(came - longest, place) || !isStillTap(_last->place, place)) return false;
    const NodePtr above = _last->hearer.node.lock();
    return !above || !above->isOnStage() || above->placeInTree() > below.placeInTree();
}

bool EarlyTaps::isSecondSince(double moment, Point place) const {
    if (!_last || _last->at <= moment || !isOneTap(place, _last->place)) return false;
    return !_last->hearer.isStill(hearerOf(pressedAt(_last->place, _last->byMouse)));
}

}  // namespace tilvora
