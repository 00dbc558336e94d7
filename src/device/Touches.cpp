/*
 * Turns what the finger does into phases of one touch and tells them to the target and its
 * parents. A press fixes that way up; moves and the end go along it, unless a node claims the rest
 * for itself. Cancelling from outside only sets a mark, which the end of the loop's turn or the
 * finger's lifting acts on. Taps that come too early, or second in a pair, are held back from the
 * nodes.
 */
#include "device/Touches.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/App.h"
#include "base/TextTools.h"
#include "device/Fingertip.h"
#include "device/Stage.h"
#include "device/Wheel.h"

namespace tilvora {

Touches::Touches() {
    loop().join(Phase::End, this);
    app().listen(DEACTIVATED, this, &Touches::onDeactivated);
}

Touches::~Touches() {
    loop().leave(this);
}

void Touches::onDeactivated() {
    cancel();
}

void Touches::cancel() {
    _secondTap.reset();
    _isCancelling = _touch.has_value();
}

void Touches::down(Point place, bool byMouse, double since) {
    _lastTouch = since;
    if (_touch) tell(TouchPhase::Cancelled, _touch->place);  // its end was never reported
    _secondTap.reset();
    if (!stage().box().contains(place)) return;  // on the bars beside the stage
    const Start start{place, byMouse, since};
    // The second of two taps is kept aside and goes unheard when the finger lifts. If it wanders
    // too far for a tap, move begins it after all, from where it came down.
    if (_early.isSecondOfTwo(place, since, false)) {
        _secondTap = start;
    } else {
        begin(start);
    }
}

void Touches::begin(const Start& start) {
    const NodePtr target = pressedAt(start.place, start.byMouse);
    if (!target) return;
    // No touch is set here, so the moves and the lifting that follow reach nobody either.
    if (_early.isNew(start.place, start.time, false)) return _early.noteUnheard(start.place, start.time);
    _touch = Touch{.target = target, .byMouse = start.byMouse};
    _began = start;
    _isCancelling = _hasMoved = false;
    _way.clear();
    for (NodePtr node = target; node; node = node->parent()) _way.push_back(node);
    tell(TouchPhase::Began, start.place);
}

bool Touches::isBusy() const {
    return isDragging() || (_touch && time().now() - _began.time < TAP);
}

bool Touches::isDragging() const {
    return hasMoved() && isHandy(_touch->target);
}

void Touches::move(Point place) {
    if (_secondTap && !isStillTap(_secondTap->place, place)) begin(*std::exchange(_secondTap, std::nullopt));
    _hasMoved |= !isStillTap(_began.place, place);
    // The stored place is rounded, so the new one is compared rounded too: from 10.2 to 10.4
    // nothing is told.
    if (_touch && _touch->place != Point{std::round(place.x), std::round(place.y)}) tell(TouchPhase::Moved, place);
}

void Touches::up(Point place) {
    _secondTap.reset();
    if (_touch) tell(mustCancel() ? TouchPhase::Cancelled : TouchPhase::Ended, place);
}

void Touches::hover(Point place) {
    _isHandShown = isHandy(stage().hit(place));
}

void Touches::wheel(Point place, double notches) {
    for (NodePtr node = stage().hit(place); node; node = node->parent()) {
        auto* const target = dynamic_cast<WheelTarget*>(node.get());
        if (target && target->onWheel(notches)) return;
    }
}

bool Touches::mustCancel() const {
    if (!_touch) return false;
    if (_isCancelling || _touch->target->isDestroyed()) return true;
    for (NodePtr node = _touch->target; node; node = node->parent()) {
        if (!node->isTouchable()) return true;
    }
    return false;
}

void Touches::turn() {
    if (mustCancel()) tell(TouchPhase::Cancelled, _touch->place);
}

void Touches::tell(TouchPhase phase, Point place) {
    // Has to be asked before the touch is reset below, as mustCancel says no without one.
    const bool isTakenOver = phase == TouchPhase::Cancelled && !mustCancel();  // by another finger
    _touch->phase = phase;
    _touch->place = {std::round(place.x), std::round(place.y)};
    _touch->time = time().now();
    Touch touch = *_touch;
    // Reset before anybody hears of it, so that a listener already finds the touch over. The way
    // is copied or taken out for the same reason: a listener may claim while the loop runs.
    if (phase == TouchPhase::Ended || phase == TouchPhase::Cancelled) _touch.reset();

    const std::vector<NodePtr> way = _touch ? _way : std::exchange(_way, {});
    if (!_touch && !isTakenOver) {
        const auto hearer = std::ranges::find_if(way, [](const NodePtr& node) { return node->hears(); });
        const bool wasTap = hearer != way.end() && isOneTap(touch.place, _began.place);
        _early.noteEnd(touch, wasTap ? *hearer : nullptr);
    }
    // What a cancelled touch brings about is not the player's doing, so changes then count as
    // such. The old value comes back at the end, for calls inside one another.
    const bool wasTelling = std::exchange(_isTelling, phase != TouchPhase::Cancelled);
    ListenerList::Heard heard;
    for (const NodePtr& node : way) {
        // A node that lost the touch to a claim during this loop has already heard "cancelled".
        const bool isClaimed = _touch && std::ranges::find(_way, node) == _way.end();
        if (!node->isDestroyed() && !isClaimed) node->_touches.deliverOnce({}, &touch, heard);
    }
    _isTelling = wasTelling;
}

void Touches::claim(const Node& claimer) {
    if (!_touch || _way.size() == 1) return;
    std::vector<NodePtr> others = std::exchange(_way, {});
    // If a list claims a touch on a label in its row, label and row hear "cancelled" and the list
    // becomes the target. A claimer that is not on the way leaves it empty, and later phases reach
    // nobody.
    const auto kept = std::ranges::find(others, &claimer, &NodePtr::get);
    if (kept != others.end()) {
        _way = {*kept};
        others.erase(kept);
    }
    Touch touch = *_touch;
    touch.phase = TouchPhase::Cancelled;
    if (!_way.empty()) _touch->target = _way.front();
    ListenerList::Heard heard;
    for (const NodePtr& node : others) {
        if (!node->isDestroyed()) node->_touches.deliverOnce({}, &touch, heard);
    }
}

bool isOneTap(Point one, Point other) {
    constexpr double TAP_WIDTH = 2.0 / 25;  // of the stage's height
    // On a stage 1000 high, two taps may lie 80 apart, while one finger may wander 40.
    return std::hypot(one.x - other.x, one.y - other.y) <= TAP_WIDTH * stage().height();
}

bool isStillTap(Point began, Point now) {
    constexpr double WANDERS = 1.0 / 25;  // of the stage's height
    return std::hypot(now.x - began.x, now.y - began.y) <= WANDERS * stage().height();
}

bool Touch::doubles(Point tap, double tapTime) const {
    constexpr double BETWEEN_TAPS = 0.35;  // seconds
    return time - tapTime <= BETWEEN_TAPS && isOneTap(place, tap);
}

bool Touch::isOn(std::string_view name) const {
    for (NodePtr node = target; node; node = node->parent()) {
        if (node->name() == name) return true;
    }
    return false;
}

bool Touch::isOnPart(std::string_view partOfName) const {
    for (NodePtr node = target; node; node = node->parent()) {
        if (contains(node->name(), partOfName)) return true;
    }
    return false;
}

}  // namespace tilvora
