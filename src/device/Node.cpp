#include "device/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <utility>

#include "device/Stage.h"

namespace tilvora {

Node::Node() = default;

Node::~Node() {
    for (const NodePtr& child : _children) {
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
    if (filter == _filter) return;
    _filter = filter;
    lookChanged();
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
    const double sign = _scaleX < 0 ? -1 : 1;
    setScaleX(1);
    if (const double natural = this->width(); natural > 0) setScaleX(sign * width / natural);
}

void Node::setHeight(double height) {
    const double sign = _scaleY < 0 ? -1 : 1;
    setScaleY(1);
    if (const double natural = this->height(); natural > 0) setScaleY(sign * height / natural);
}

void Node::snap() {
    setPosition({std::round(_x), std::round(_y)});
    setWidth(std::floor(width()));
    setHeight(std::floor(height()));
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
    for (const Node* node = this; node; node = node->_parent) {
        if (node == child.get()) throw std::logic_error("A node cannot stand inside itself");
    }
    const NodePtr keeper = child;  // the argument may be its old parent's own entry
    const bool wasOnStage = keeper->_isOnStage;
    if (keeper->_parent) keeper->_parent->letGo(*keeper);
    take(keeper, static_cast<size_t>(std::clamp(index, 0, static_cast<int>(_children.size()))));
    if (_isOnStage && !wasOnStage) keeper->enterStage();
    if (!_isOnStage && wasOnStage) keeper->leaveStage();
}

void Node::take(const NodePtr& child, size_t index) {
    _children.insert(_children.begin() + static_cast<std::ptrdiff_t>(index), child);
    if (!_order.empty()) _order.push_back(child.get());
    child->_parent = this;
    child->_drawn.box = {};
    child->lookChanged();
    boundsChanged();
}

void Node::letGo(Node& child) {
    if (child._isOnStage && Stage::exists()) stage().uncover(stageMatrix().apply(child._drawn.box));
    std::erase(_order, &child);
    child._parent = nullptr;
    std::erase_if(_children, [&](const NodePtr& other) { return other.get() == &child; });
    boundsChanged();
}

NodePtr Node::child(std::string_view name) const {
    const auto found = std::ranges::find_if(_children, [&](const NodePtr& child) { return child->_name == name; });
    return found == _children.end() ? nullptr : *found;
}

int Node::index() const {
    if (!_parent) return -1;
    const auto isThis = [this](const NodePtr& child) { return child.get() == this; };
    return static_cast<int>(std::ranges::find_if(_parent->_children, isThis) - _parent->_children.begin());
}

void Node::raise(const NodePtr& child) {
    const auto found = std::ranges::find(_children, child);
    if (found == _children.end()) return;
    if (_order.empty()) {
        for (const NodePtr& each : _children) _order.push_back(each.get());
    }
    std::rotate(found, found + 1, _children.end());
    child->lookChanged();
}

void Node::swap(const NodePtr& a, const NodePtr& b) {
    const auto first = std::ranges::find(_children, a), second = std::ranges::find(_children, b);
    if (first == _children.end() || second == _children.end()) return;
    std::iter_swap(first, second);
    a->lookChanged();
    b->lookChanged();
}

void Node::restoreOrder() {
    if (_order.empty()) return;
    const auto place = [this](const NodePtr& child) { return std::ranges::find(_order, child.get()) - _order.begin(); };
    std::ranges::stable_sort(_children, {}, place);
    _order.clear();
    lookChanged();
}

void Node::clear() {
    for (const NodePtr& child : std::vector(_children)) child->destroy();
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

void Node::end() {
    _isDestroyed = true;
    _isOnStage = false;
    endOwnership();
    onDestroyed();
    for (const NodePtr& child : std::vector(_children)) child->end();
}

void Node::enterStage() {
    _isOnStage = true;
    if (!std::exchange(_wasOnStage, true)) onStage();
    for (const NodePtr& child : std::vector(_children)) {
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
        if (_rotation == 0) {
            _matrix = {_scaleX, 0, 0, _scaleY, _x, _y};
        } else {
            const double angle = _rotation * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
            _matrix = {cosine * _scaleX, sine * _scaleX, -sine * _scaleY, cosine * _scaleY, _x, _y};
        }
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
    if ((matrix.b == 0 && matrix.c == 0) || _children.empty()) return matrix.apply(ownBounds());
    // Turned: the box of a box would be too large, so each piece is turned by itself.
    Rect bounds = matrix.apply(contentBox());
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
    for (Node* node = this; node && !node->_areBoundsStale; node = node->_parent) node->_areBoundsStale = true;
}

void Node::markStale() {
    _drawn.isStale = true;
    for (Node* node = _parent; node && !node->_drawn.isStaleBelow; node = node->_parent)
        node->_drawn.isStaleBelow = true;
    if (_isOnStage) stage().changed();
}

}  // namespace tilvora
