/*
 * Stacks rows in a holder behind a clipped window and moves that holder by finger, wheel or call.
 * After the rows change, stack works out their tops and the total height, on which the later steps
 * rest. Movements go through moveTo, which sets _y, puts the rows in view into the tree, takes the
 * others out and fits the bar. A touch runs from begin through follow to glide, which throws the
 * rows or, when nothing overlaps, settles them. setParams must come first, since it makes the
 * holder.
 */
#include "ui/list/List.h"

#include <cmath>

#include "base/Time.h"
#include "device/Throw.h"
#include "device/Touches.h"
#include "framework/SizeManager.h"

namespace tilvora {

namespace {

constexpr double PAST_TOP = 1.0 / 5, PAST_END = 1.0 / 4;  // of the way that the finger pulls the rows too far
constexpr double SAMPLE = 0.05;                           // seconds; the speed is that of the last moment
constexpr double BOOST = 2;                               // a glide goes on faster than the finger went
constexpr double BAR_WIDTH = 4, BAR_FADE = 0.5;
constexpr double CLOSING_UP = 0.2;
constexpr double NOTCH = 1.0 / 6, NOTCH_SECONDS = 0.15;  // a turn of the wheel: about a row, of what is seen

}  // namespace

void List::setParams(int width, int height, int rowWidth, int border) {
    _width = width;
    _height = height;
    _rowWidth = rowWidth;
    _y = _border = border;
    if (!_holder) {
        const auto window = std::make_shared<Node>();
        _holder = std::make_shared<Node>();
        window->add(_holder);
        add(window);
        onTouch(this, &List::onFinger);
    }
    const double left = (_width - _rowWidth) / 2,
                 margin = 0.05 * _rowWidth;  // what a row hangs out at its left is seen
    // In a list 600 wide with rows 500 wide, the clip runs from 25 to 550.
    _holder->parent()->setClip(Rect{left - margin, _border, _rowWidth + margin, view()});
    _holder->setPosition({left, _y});
    stack();
    settle();
}

void List::onDestroyed() {
    for (const RowPtr& row : _rows) {
        // A row that is held elsewhere can outlive the list; it must not ask a list that is gone.
        row->_list = nullptr;
        row->destroy();
    }
    _rows.clear();
}

// Rows

void List::generateList(const std::vector<RowPtr>& rows) {
    std::map<const ListRow*, double> seenAt;
    for (const RowPtr& row : _rows) seenAt[row.get()] = _y + row->y();
    std::vector<RowPtr> old = std::exchange(_rows, rows);
    auto next = old.begin();
    for (RowPtr& row : _rows) {
        const auto isSame = [&](const RowPtr& other) { return other->_size == row->_size && other->isLike(*row); };
        // The search only goes forward, so kept rows stay in their order. After A B C, a new A C
        // keeps both and drops B, while a new B A keeps B alone and takes the new A.
        if (const auto found = std::find_if(next, old.end(), isSame); found != old.end()) {
            row = std::exchange(*found, nullptr);
            next = found + 1;
        }
        row->_list = this;
    }
    for (const RowPtr& row : old) {
        if (row) row->destroy();
    }
    stack();
    if (!_isHeld) closeUp(seenAt);
}

void List::closeUp(const std::map<const ListRow*, double>& seenAt) {
    for (size_t i = 0; i < _rows.size(); ++i) {
        const auto before = seenAt.find(_rows[i].get());
        if (before == seenAt.end() || before->second == _y + _tops[i] || _rows[i]->parent() != _holder) continue;
        _rows[i]->setY(before->second - _y);
        tween(_rows[i], CLOSING_UP).to({.y = _tops[i]}).ease(Ease::SineOut);
    }
}

void List::removeRow(int index, Animate animate) {
    const RowPtr row = _rows.at(static_cast<size_t>(index));
    animate == Animate::Yes ? row->put_v() : removeMe(row);
}

void List::removeMe(const RowPtr& row) {
    if (std::erase(_rows, row) > 0 && scrolled() > row->rowHeight()) {
        // With _y at -300 and the finger at 50, the grip is 350. When a row of 100 goes, _y
        // becomes -200 and the grip 250, so a held list does not jump at the next move.
        _y += row->rowHeight();
        _grip -= row->rowHeight();
    }
    row->_list = nullptr;
    row->destroy();
    stack();
}

void List::stack() {
    const double before = std::exchange(_total, 0);
    _tops.clear();
    for (const RowPtr& row : _rows) {
        _tops.push_back(_total);
        // A row still closing up would otherwise be drawn on to its former goal.
        stopTweens(row, Property::Y);
        row->setPosition({0, _total});
        _total += row->rowHeight();
    }
    if (overlap() > 0 && !_bar) {
        _bar = std::make_shared<ColourBox>(Size{BAR_WIDTH, 0}, Colour{0xFFFFFF});
        _bar->setX(_holder->x() + _rowWidth - BAR_WIDTH - 1);
        _bar->setAlpha(0);
        _holder->parent()->add(_bar);
    }
    // Rows that only look different disturb no movement.
    _isHeld || _total == before ? moveTo(_y) : settle();
}

void List::settle() {
    stopTweens(this, &List::moveTo);
    // With a border of 10, a view of 400 and rows 1000 high in all, _y may rest from -590 to 10.
    // An emptied list keeps its place for rows that come later.
    _goal = _rows.empty() ? _y : std::clamp(_y, _border - overlap(), _border);
    moveTo(_goal);
    if (_isBarShown) onStopped();
}

void List::scrollTo(size_t row) {
    _y = _border - _tops.at(row);
    settle();
}

void List::showRows() {
    for (size_t i = 0; i < _rows.size(); ++i) {
        const double top = _tops[i] + _y - _border;
        const bool isSeen = top < view() && top + _rows[i]->rowHeight() > 0;
        if (isSeen == (_rows[i]->parent() == _holder)) continue;
        if (isSeen) {
            _holder->add(_rows[i]);
        } else {
            _rows[i]->detach();
        }
    }
}

// Movement

void List::onFinger(const Touch& touch) {
    if (touch.began()) return begin(touch);
    if (!_isHeld) return;
    if (touch.moved()) return follow(touch);
    _isHeld = false;
    glide();
}

void List::begin(const Touch& touch) {
    stopTweens(this, &List::moveTo);
    _isHeld = true;
    // The wheel turns them a short way, and beyond an end they only come back: there a tap presses what it meets.
    const double way = std::abs(_goal - std::clamp(_y, _border - overlap(), _border));
    _isScrolling = !std::exchange(_isTurning, false) && way > SizeManager::i().fingerSlop();
    if (_isScrolling) tilvora::touch().claim(*this);  // a tap that only stops the rows presses none
    _began = touch.place;
    _grip = touch.at(*this).y - _y;
    _newer = _older = {_y, touch.time};
}

void List::follow(const Touch& touch) {
    const double moved = std::hypot(touch.place.x - _began.x, touch.place.y - _began.y);
    // The rows follow from the first movement; the slop only decides when the touch counts as
    // scrolling and no longer as a press.
    if (!_isScrolling && moved > SizeManager::i().fingerSlop()) {
        _isScrolling = true;
        tilvora::touch().claim(*this);  // the button under the finger lets go
    }
    if (overlap() == 0) return;
    showBarNow();
    const double y = touch.at(*this).y - _grip, last = _border - overlap();
    // With a border of 0, a pull to 50 shows 10; with the last place at -600, a pull to -640 shows
    // -610.
    moveTo(y > _border ? _border + (y - _border) * PAST_TOP : y < last ? last + (y - last) * PAST_END : y);
    if (touch.time - _older.time > SAMPLE) _older = std::exchange(_newer, {_y, touch.time});
}

void List::glide() {
    if (overlap() == 0) return settle();
    // A finger that rests before it lets go slows the throw: a way of 30 in 0.06 s gives 1000 a
    // second, the same way in 1 s only 60. The floor of 0.01 keeps the divisor from zero.
    const double seconds = std::max(0.01, time().now() - _older.time), way = _y - _older.y;
    const Throw thrown{.from = _y, .speed = way / seconds * BOOST, .lowest = _border - overlap(), .highest = _border};
    _goal = ThrowPath(thrown).end();
    throwValue(this, &List::moveTo, thrown).then(this, &List::onStopped);
}

bool List::onWheel(double notches) {
    if (overlap() == 0) return false;
    if (_isHeld) return true;
    // While the wheel turns, notches add to the goal and not to the place reached so far: in a
    // view of 600, two quick ones of -1 from 0 aim at -200.
    const double from = std::exchange(_isTurning, true) ? _goal : _y;
    _goal = std::clamp(from + notches * NOTCH * view(), _border - overlap(), _border);
    stopTweens(this, &List::moveTo);
    showBarNow();
    tween(this, &List::moveTo, _y, _goal, NOTCH_SECONDS).then(this, &List::onStopped);
    return true;
}

void List::showBarNow() {
    // The callers return first when nothing overlaps, so the bar has been made by now.
    if (!std::exchange(_isBarShown, true)) tween(_bar, BAR_FADE).to({.alpha = 1});
}

void List::moveTo(double y) {
    _y = y;
    _holder->setY(y);
    showRows();
    showBar();
}

void List::onStopped() {
    _isBarShown = _isTurning = false;
    tween(_bar, BAR_FADE).to({.alpha = 0});
}

/// As long as the part of the rows that is seen; it shrinks while they are pulled past an end.
void List::showBar() {
    if (!_bar) return;
    // A view of 400 and rows of 1000 give a bar of 160 with a way of 240; scrolled 300 of 600, it
    // starts at 120. Scrolled to 660 it shrinks to 136, pulled down to -40 it shrinks to 140.
    const double length = view() / std::max(view(), _total) * view(), way = view() - length;
    const double top = overlap() > 0 ? scrolled() / overlap() * way : 0;
    const double shown = top > way ? length - (top - way) : top < 0 ? length + scrolled() / 2 : length;
    _bar->setVisible(overlap() > 0);
    _bar->setY(_border + std::max(0.0, top));
    if (shown > BAR_WIDTH) _bar->setSize({BAR_WIDTH, shown});
}

}  // namespace tilvora
