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

/// What came later than that is too new for a touch that begins now.
double latest(bool costs) {
    return time().now() - (costs ? SEEN : REACTION);
}

/// By its names a player's button is the same when it was built anew; without a name it is not.
std::string pathTo(const NodePtr& hearer) {
    std::string path;
    if (!hearer || hearer->name().empty()) return path;
    for (NodePtr node = hearer; node; node = node->parent()) path += node->name() + "/";
    return path;
}

}  // namespace

void EarlyTaps::changed(const Node& what) {
    if (!what.isOnStage()) return;
    const Rect box = what.stageBounds();
    std::vector<int> nextInFront = what.placeInTree();
    ++nextInFront.back();
    const NodePtr met = stage().hit(box.centre());
    if (met && met->placeInTree() >= nextInFront) return;
    const double now = time().now();
    std::erase_if(_changes, [&](const Change& old) { return now - old.at >= SEEN; });
    // A fingertip also presses what lies beside it.
    const double tip = device().pixelsFor(FINGERTIP) / stage().scale() / 2;
    _changes.push_back({{box.x - tip, box.y - tip, box.width + 2 * tip, box.height + 2 * tip}, now});
}

bool EarlyTaps::isSecondOfTwo(Point place, bool costs) const {
    return isSecondSince(latest(costs), place);
}

bool EarlyTaps::isNew(Point place, bool costs) const {
    if (costs && _touchedAt > time().now() - REACTION) return true;
    return std::ranges::any_of(
        _changes, [&](const Change& change) { return change.at > latest(costs) && change.box.contains(place); });
}

void EarlyTaps::noteEnd(const Touch& touch, const NodePtr& tapped) {
    _touchedAt = touch.time;
    if (tapped) _last = {tapped, pathTo(tapped), touch.place, touch.time, touch.byMouse};
}

bool EarlyTaps::isDoubleClick(Point place, const Node& below) const {
    const double longest = _last && _last->byMouse ? DOUBLE_CLICK : DOUBLE_TAP;
    if (!isSecondSince(time().now() - longest, place) || !isStillTap(_last->place, place)) return false;
    const NodePtr above = _last->hearer.lock();
    return !above || !above->isOnStage() || above->placeInTree() > below.placeInTree();
}

bool EarlyTaps::isSecondSince(double moment, Point place) const {
    if (!_last || _last->at <= moment || !isOneTap(place, _last->place)) return false;
    const NodePtr hearer = hearerOf(pressedAt(_last->place, _last->byMouse));
    return hearer != _last->hearer.lock() && (_last->path.empty() || pathTo(hearer) != _last->path);
}

}  // namespace tilvora
