/*
 * Keeps a tree of nodes with their places, looks and lifetimes, and notes what the next frame must
 * compute or draw anew. Parents own their children, which point back with a plain pointer that is
 * cleared when they part. Setters mark what they change as stale; matrices and boxes are computed
 * when asked for, and marks climb towards the root. Entering the stage, leaving it and the end
 * pass down to the children. Loops that run a node's own code go over a copy of the list, since
 * that code may change the tree.
 */
#include "device/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <utility>

#include "base/Errors.h"
#include "device/Stage.h"

namespace tilvora {

namespace {

constexpr double DEGREE = std::numbers::pi / 180;

Affine placed(Point place, double scaleX, double scaleY, double rotation) {
    if (rotation == 0) return {scaleX, 0, 0, scaleY, place.x, place.y};
    const double cosine = std::cos(rotation * DEGREE), sine = std::sin(rotation * DEGREE);
    return {cosine * scaleX, sine * scaleX, -sine * scaleY, cosine * scaleY, place.x, place.y};
}

}  // namespace

Node::Node() = default;

Node::~Node() {
    for (const NodePtr& child : _children) {
        // Someone else may still hold the child, and its plain pointer to this node would dangle.
        child->_parent = nullptr;
        if (child->_isOnStage) child->leaveStage();
    }
}

// Place and look

void Node::setX(double x) {
    setPosition({x, _y});
}

void Node::setY(double y) {
    setPosition({_x, y});
}

void Node::setPosition(Point place) {
    if (place == Point{_x, _y}) return;
    _x = place.x;
    _y = place.y;
    placeChanged();
}

void Node::setScale(double scale) {
    if (scale == _scaleX && scale == _scaleY) return;
    _scaleX = _scaleY = scale;
    placeChanged();
}

void Node::setScaleX(double scale) {
    if (scale == _scaleX) return;
    _scaleX = scale;
    placeChanged();
}

void Node::setScaleY(double scale) {
    if (scale == _scaleY) return;
    _scaleY = scale;
    placeChanged();
}

void Node::setRotation(double degrees) {
    if (degrees == _rotation) return;
    _rotation = degrees;
    placeChanged();
}

void Node::setLookScale(double scale) {
    if (scale == _lookScale) return;
    _lookScale = scale;
    placeChanged();
}

void Node::setAlpha(double alpha) {
    alpha = std::clamp(alpha, 0.0, 1.0);
    if (alpha == _alpha) return;
    _alpha = alpha;
    lookChanged();
}

void Node::setVisible(bool isVisible) {
    if (isVisible == _isVisible) return;
    _isVisible = isVisible;
    lookChanged();
}

void Node::setTouchable(bool isTouchable) {
    _isTouchable = isTouchable;
}

void Node::setFilter(const Filter& filter) {
    if (_looks) _looks->own = filter;
    // What is shown is the node's own filter combined with the look's; the own one is kept apart,
    // so that taking the look away brings it back.
    const Filter shown = _looks ? Filter(filter).with(_looks->look) : filter;
    if (shown == _filter) return;
    _filter = shown;
    lookChanged();
}

void Node::setLookFilter(const Filter& filter) {
    if (!_looks && filter.isNone()) return;
    if (!_looks) _looks = std::make_unique<Filters>(_filter);
    _looks->look = filter;
    // A copy, because `setFilter` writes to `_looks->own` while it reads its argument.
    setFilter(Filter(_looks->own));
}

void Node::setClip(std::optional<Rect> clip) {
    if (clip == _clip) return;
    _clip = clip;
    lookChanged();
}

double Node::width() const {
    return boundsInParent().width;
}

double Node::height() const {
    return boundsInParent().height;
}

void Node::setWidth(double width) {
    // The width at a scale of 1. If it is 50, a width of 100 gives a scale of 2, or -2 for a
    // mirrored node; if it is 0, the scale stays. The look scale is left out.
    const double natural = boundsThrough(placed({}, 1, _scaleY, _rotation)).width;
    if (natural > 0) setScaleX((_scaleX < 0 ? -1 : 1) * width / natural);
}

void Node::setHeight(double height) {
    const double natural = boundsThrough(placed({}, _scaleX, 1, _rotation)).height;
    if (natural > 0) setScaleY((_scaleY < 0 ? -1 : 1) * height / natural);
}

void Node::centreOnStage() {
    const Point centre = stage().box().centre();
    setPosition(_parent ? _parent->fromStage(centre) : centre);
}

// Children

void Node::add(const NodePtr& child) {
    add(child, static_cast<int>(_children.size()));
}

void Node::add(const NodePtr& child, int index) {
    if (!child || _isDestroyed || child->_isDestroyed) return;
    // An ancestor is refused too: it would close the tree to a ring, and the walks to the root
    // would run for ever.
    for (const Node* node = this; node; node = node->_parent) {
        if (node == child.get()) throw std::logic_error("A node cannot stand inside itself");
    }
    const NodePtr keeper = child;  // the argument may be its old parent's own entry
    const bool wasOnStage = keeper->_isOnStage;
    if (keeper->_parent) keeper->_parent->letGo(*keeper);
    // The index counts the list without the child: `add(a, 2)` on a, b, c first leaves b, c and
    // then gives b, c, a.
    take(keeper, static_cast<size_t>(std::clamp(index, 0, static_cast<int>(_children.size()))));
    if (_isOnStage && !wasOnStage) keeper->enterStage();
    if (!_isOnStage && wasOnStage) keeper->leaveStage();
}

void Node::addInPlace(const NodePtr& child) {
    // Taken before the move, since `add` replaces the old parent; a child without one counts as
    // placed in stage coordinates.
    const Affine before = child->_parent ? child->_parent->stageMatrix() : Affine{};
    add(child);
    if (child->_parent != this) return;
    const Affine change = stageMatrix().inverted() * before;
    if (change == Affine{}) return;
    // The determinant is negative when the change mirrors. The flip then goes into scaleY, and the
    // child's own rotation changes its sense.
    const double mirrored = change.a * change.d < change.b * change.c ? -1 : 1;
    child->setPosition(change.apply(Point{child->_x, child->_y}));
    child->setScaleX(child->_scaleX * std::hypot(change.a, change.b));
    child->setScaleY(child->_scaleY * std::hypot(change.c, change.d) * mirrored);
    child->setRotation(child->_rotation * mirrored + std::atan2(change.b, change.a) / DEGREE);
}

void Node::take(const NodePtr& child, size_t index) {
    _children.insert(_children.begin() + static_cast<std::ptrdiff_t>(index), child);
    child->_parent = this;
    child->_drawn.box = {};
    child->lookChanged();
    boundsChanged();
}

void Node::letGo(Node& child) {
    // Must come while the child still counts as on stage. What is uncovered is the box where it
    // was last drawn, not where it stands now.
    if (child._isOnStage && Stage::exists()) stage().uncover(seenOnStage(child._drawn.box));
    child._parent = nullptr;
    std::erase_if(_children, [&](const NodePtr& other) { return other.get() == &child; });
    boundsChanged();
    markStaleBelow();
}

/// What the clips around it leave of a box in own coordinates.
Rect Node::seenOnStage(Rect box) const {
    for (const Node* node = this; node; node = node->_parent)
        box = node->matrix().apply(node->_clip ? box.intersected(*node->_clip) : box);
    return box;
}

NodePtr Node::child(std::string_view name) const {
    if (NodePtr found = findChild(name)) return found;
    errors().report({.name = "missing part", .text = _name + " has no " + std::string(name)});
    // A fresh node outside the tree, so that callers need not ask for null; what they set on it is
    // not shown.
    return std::make_shared<Node>();
}

NodePtr Node::findChild(std::string_view name) const {
    const auto found = std::ranges::find_if(_children, [&](const NodePtr& child) { return child->_name == name; });
    return found == _children.end() ? nullptr : *found;
}

int Node::index() const {
    if (!_parent) return -1;
    const auto isThis = [this](const NodePtr& child) { return child.get() == this; };
    return static_cast<int>(std::ranges::find_if(_parent->_children, isThis) - _parent->_children.begin());
}

// The indices from the root down: {0, 1} is the second child of the root's first, and the root
// itself has none.
std::vector<int> Node::placeInTree() const {
    if (!_parent) return {};
    std::vector<int> place = _parent->placeInTree();
    place.push_back(index());
    return place;
}

void Node::raise(const NodePtr& child) {
    const auto found = std::ranges::find(_children, child);
    if (found == _children.end() || child == _children.back()) return;
    std::rotate(found, found + 1, _children.end());
    // Reached by its new position, since `child` may be an entry of this very list and now name
    // another node.
    _children.back()->lookChanged();
}

void Node::clear() {
    // A copy, because each `destroy` takes its node out of the list.
    for (const NodePtr& child : std::vector(_children)) child->destroy();
}

void Node::detachAllBut(std::string_view name) {
    for (const NodePtr& child : std::vector(_children)) {
        if (child->_name != name) child->detach();
    }
}

// Lifetime

void Node::detach() {
    if (!_parent) return;
    const NodePtr keeper = shared_from_this();
    if (Stage::exists()) stage().freeLater(keeper);  // its own event may be running
    const bool wasOnStage = _isOnStage;
    _parent->letGo(*this);
    if (wasOnStage) leaveStage();
}

void Node::destroy() {
    if (_isDestroyed) return;
    const NodePtr keeper = weak_from_this().lock();
    detach();
    if (keeper && Stage::exists()) stage().freeLater(keeper);
    end();
}

// Ends the whole subtree without taking it apart: this loop leaves the children in the list with
// their parent. The flag is set first, so that a call that comes back here returns at once.
void Node::end() {
    if (std::exchange(_isDestroyed, true)) return;  // a sibling's end may have ended it
    _isOnStage = false;
    endOwnership();
    onDestroyed();
    for (const NodePtr& child : std::vector(_children)) child->end();
}

void Node::enterStage() {
    _isOnStage = true;
    if (!std::exchange(_wasOnStage, true)) onStage();
    for (const NodePtr& child : std::vector(_children)) {
        // The code run so far may have taken this node off the stage, moved the child elsewhere,
        // or put in a child that `add` already let enter.
        if (_isOnStage && child->_parent == this && !child->_isOnStage) child->enterStage();
    }
}

void Node::leaveStage() {
    _isOnStage = false;
    for (const NodePtr& child : _children) child->leaveStage();
}

// Boxes and points

const Affine& Node::matrix() const {
    if (_isMatrixStale) {
        _isMatrixStale = false;
        _matrix = placed({_x, _y}, _scaleX * _lookScale, _scaleY * _lookScale, _rotation);
    }
    return _matrix;
}

Affine Node::stageMatrix() const {
    Affine result = matrix();
    for (const Node* node = _parent; node; node = node->_parent) result = node->matrix() * result;
    return result;
}

Rect Node::ownBounds() const {
    if (_areBoundsStale) {
        _areBoundsStale = false;
        _ownBounds = contentBox();
        for (const NodePtr& child : _children) _ownBounds = _ownBounds.united(child->boundsThrough(child->matrix()));
    }
    return _ownBounds;
}

Rect Node::boundsThrough(const Affine& matrix) const {
    const Rect own = ownBounds();  // always asked for, so that the boxes below are up to date too
    if ((matrix.b == 0 && matrix.c == 0) || _children.empty()) return matrix.apply(own);
    // Turned: the box of a box would be too large, so each piece is turned by itself.
    Rect bounds = matrix.apply(contentBox());
    // A square of 10 turned by 45 in a parent turned by -45 has a box of 14.1 there, which turned
    // again would give 20 instead of 10.
    for (const NodePtr& child : _children) bounds = bounds.united(child->boundsThrough(matrix * child->matrix()));
    return bounds;
}

Rect Node::boundsInParent() const {
    return boundsThrough(matrix());
}

Rect Node::stageBounds() const {
    return boundsThrough(stageMatrix());
}

Rect Node::bounds(const Node& inCoordinatesOf) const {
    if (&inCoordinatesOf == _parent) return boundsInParent();
    return boundsThrough(inCoordinatesOf.stageMatrix().inverted() * stageMatrix());
}

Point Node::toStage(Point own) const {
    return stageMatrix().apply(own);
}

Point Node::fromStage(Point onStage) const {
    return stageMatrix().inverted().apply(onStage);
}

Point convert(Point point, const Node& from, const Node& to) {
    return to.fromStage(from.toStage(point));
}

// What the next frame must know

void Node::placeChanged() {
    _isMatrixStale = true;
    // The node's own box is in its own coordinates and does not change; the parent's may.
    if (_parent) _parent->boundsChanged();
    markStale();
}

void Node::contentChanged() {
    _drawn.isContentStale = true;
    boundsChanged();
    markStale();
}

void Node::lookChanged() {
    markStale();
}

void Node::boundsChanged() {
    // Stops at the first stale node, because those around it are stale already. `boundsThrough`
    // keeps this true by refreshing the boxes below along with its own.
    for (Node* node = this; node && !node->_areBoundsStale; node = node->_parent) node->_areBoundsStale = true;
}

void Node::markStale() {
    _drawn.isStale = true;
    if (_parent) _parent->markStaleBelow();
    if (_isOnStage) stage().changed();
}

void Node::markStaleBelow() {
    // Stops early by the same rule: whoever clears these marks must not leave a marked node below
    // an unmarked one.
    for (Node* node = this; node && !node->_drawn.isStaleBelow; node = node->_parent) node->_drawn.isStaleBelow = true;
}

}  // namespace tilvora
