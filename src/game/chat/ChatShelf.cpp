/*
 * Moves a row of choices along one axis between two arrows and reports the one that is tapped. The
 * choices are appended end to end and then start places the row; after that a finger pulls it,
 * with a short run-on after the pull, while arrows and wheel scroll it by steps. All these ways
 * end in moveTo, which is also the handle by which a running tween is stopped. Places are measured
 * along the shelf, so a smaller place shows later choices.
 */
#include "game/chat/ChatShelf.h"

#include <algorithm>
#include <cmath>

#include "device/Shapes.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "ui/pieces/Motion.h"

namespace tilvora {

namespace {

constexpr double FAINT = 0.2;
constexpr double NUDGE = 0.7, SCROLL = 0.3;                  // seconds
constexpr double FAR = 0.25;                                 // of a choice; a row that has less to go seems to rest
constexpr double PAST_START = 0.6, PAST_END[] = {0.6, 0.9};  // of the held choice; across and down

}  // namespace

ChatShelf::ChatShelf(Way way, const NodePtr& before, const NodePtr& after, Callback<std::string> choose)
    : _way(way), _before(before), _after(after), _row(std::make_shared<Node>()), _choose(std::move(choose)) {
    add(_row);
    for (const NodePtr& arrow : {_before, _after}) {
        add(arrow);
        arrow->onTouch(this, &ChatShelf::onArrow);
        arrow->setHandCursor(true);
    }
    // This settles the coordinate across the shelf, which at() keeps from then on; start sets the
    // one along it.
    _row->setPosition(_before->boundsInParent().centre());
    showArrows(false, true);
    _row->onTouch(this, &ChatShelf::onFinger);
}

void ChatShelf::append(const NodePtr& choice, Size size) {
    // An invisible box as large as the whole choice lies under the picture, so that a touch in its
    // gaps counts too.
    const auto reach = std::make_shared<ColourBox>(size, Colour{0, 0});
    reach->setPosition({-size.width / 2, -size.height / 2});
    choice->add(reach, 0);
    choice->setHandCursor(true);
    const double length = along({size.width, size.height});
    // Choices stand by their middles: two of length 100 get 50 and 150.
    choice->setPosition(_way == Across ? Point{_length + length / 2, 0} : Point{0, _length + length / 2});
    _length += length;
    _row->add(choice);
    // _held points into this vector, so nothing may be appended while a finger holds a choice.
    _choices.push_back({choice, length});
}

void ChatShelf::start(double gap) {
    _start = last(_before) + gap;
    moveTo(_start);
}

double ChatShelf::first(const NodePtr& arrow) const {
    const Rect box = arrow->boundsInParent();
    return along({box.x, box.y});
}

double ChatShelf::last(const NodePtr& arrow) const {
    const Rect box = arrow->boundsInParent();
    return along({box.right(), box.bottom()});
}

double ChatShelf::lowest() const {
    // The place where the row's end lies a part of the held choice before the second arrow.
    // Across, with that arrow at 1000, a choice of 100 and a row of 2000, it is 1000 - 60 - 2000 =
    // -1060. It needs a held choice.
    return first(_after) - PAST_END[_way] * _held->size - _length;
}

void ChatShelf::onFinger(const Touch& touch) {
    if (touch.began()) {
        const auto held =
            std::ranges::find_if(_choices, [&](const Choice& choice) { return touch.isOn(choice.node->name()); });
        _held = held == _choices.end() ? nullptr : &*held;
        _began = touch.place;
        _isPulled = false;
        // With a choice of 100, a touch while the row has 30 still to run only stops it, whereas
        // with 20 left it can choose. After the run-on is done the distance is 0.
        _hasStopped = _held && _goal && std::abs(*_goal - place()) > _held->size * FAR;
        _goal.reset();
        if (_hasStopped) return stopTweens(this, &ChatShelf::moveTo);
        if (_held) press(_held->node);
    } else if (!_held) {
        return;
    } else if (touch.moved()) {
        pull(along(touch.place));
    } else if (_isPulled) {
        // nudge reads the size of the held choice, so that is let go only afterwards.
        nudge(along(touch.place) > along(_began) ? 1 : -1);
        _held = nullptr;
    } else {
        // The choice is let go before the callback runs, and its name is kept in a string of its
        // own.
        std::string chosen = std::exchange(_held, nullptr)->node->name();
        const Point way{touch.place.x - _began.x, touch.place.y - _began.y};
        // The distance counts in both directions, so a finger that strays across the shelf chooses
        // nothing although it pulled nothing.
        const bool isTap = touch.ended() && std::hypot(way.x, way.y) <= SizeManager::i().fingerSlop();
        if (isTap && !_hasStopped) _choose(chosen);
    }
}

/// The row stays under the finger, once that has gone further than a finger wanders while it presses.
void ChatShelf::pull(double finger) {
    if (!_isPulled) {
        if (std::abs(finger - along(_began)) <= SizeManager::i().fingerSlop()) return;
        _isPulled = true;
        // The grip is taken only now, so the row doesn't jump by the slop. With the row at 50 and
        // the finger at 311 it is 261, and a finger at 320 brings the row to 59.
        _grip = finger - place();
    }
    const double to = finger - _grip;
    const double most = (_way == Across ? first(_before) : last(_before)) + PAST_START * _held->size;
    const bool isPastStart = to >= most, isPastEnd = !isPastStart && to <= lowest();
    showArrows(!isPastStart, !isPastEnd);
    // Beyond either limit the row stays where it last was, and the arrow on that side is faint.
    if (isPastStart || isPastEnd) return;
    stopTweens(this, &ChatShelf::moveTo);
    moveTo(to);
}

/// A pull goes on for half a choice.
void ChatShelf::nudge(double way) {
    const double from = place(), to = from + way * std::floor(_held->size / 2);
    const bool isInside = way > 0 ? to < first(_before) + PAST_START * _held->size : to > lowest();
    if (!isInside) return;
    _goal = to;
    tween(this, &ChatShelf::moveTo, from, to, NUDGE).ease(Ease::QuadOut);
}

void ChatShelf::onArrow(const Touch& touch) {
    if (!touch.ended() || _choices.empty()) return;
    // A page is one choice shorter than the space between the arrows, which keeps one choice in
    // sight: from 100 to 900 with choices of 150 it is 650.
    const double page = first(_after) - last(_before) - _choices.front().size;
    scroll(along(touch.at(*this)) < first(_after) ? page : -page);
}

bool ChatShelf::onWheel(double notches) {
    if (!_choices.empty()) scroll(notches * _choices.front().size);
    return true;
}

void ChatShelf::scroll(double way) {
    // When the choices all fit, the end becomes the start and the row stays there with both arrows
    // faint. Without the min, clamp could get a lower bound above its upper one.
    const double from = place(), end = std::min(_start, first(_after) - _length);
    const double to = std::clamp(from + way, end, _start);
    // Without a goal, a tap during this scroll still chooses.
    _goal.reset();
    showArrows(to < _start, end < to);
    stopTweens(this, &ChatShelf::moveTo);
    tween(this, &ChatShelf::moveTo, from, to, SCROLL).ease(Ease::QuadOut);
}

void ChatShelf::moveTo(double place) {
    _row->setPosition(at(place));
    if (_way == Down) dimAtEnds();
}

void ChatShelf::showArrows(bool isMoreBefore, bool isMoreAfter) {
    _before->setAlpha(isMoreBefore ? 1 : FAINT);
    _after->setAlpha(isMoreAfter ? 1 : FAINT);
}

/// What comes near an arrow fades, and nothing stands behind one.
void ChatShelf::dimAtEnds() {
    for (const Choice& choice : _choices) {
        // With the second arrow from 800 to 860 and choices 80 high, one with its middle at 760 is
        // shown in full, one at 761 is hidden, and one at 900 is visible again but faint.
        const double middle = _row->y() + choice.node->y(), half = choice.size / 2;
        const bool isInside = middle - half > last(_before) && middle + half <= last(_after);
        choice.node->setAlpha(isInside ? 1 : FAINT);
        choice.node->setVisible(middle + half <= first(_after) || middle - half >= last(_after));
    }
}

}  // namespace tilvora
