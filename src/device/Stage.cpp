/*
 * Keeps the display tree in three layers under one hidden parent, and answers which node is at a
 * point or has a path. Changes gather in `_isChanged` and `_uncovered`. Nodes that end are held in
 * `_ended` until `turn`, which also announces the graphics the first time it runs. `stop` and
 * `start` halt and resume frames and tweens together.
 */
#include "device/Stage.h"

#include <cmath>
#include <ranges>

#include "base/App.h"
#include "base/Frames.h"
#include "base/Loose.h"
#include "device/Tween.h"

namespace tilvora {

namespace {

// Children are asked from last to first, since later ones lie on top, and before the node itself.
// The point is carried into the node's own coordinates, so a flat matrix, which has no inverse,
// must be turned away first. `without` takes its whole subtree out of the search.
NodePtr hitIn(const NodePtr& node, Point inParent, const Node* without = nullptr) {
    if (node.get() == without || !node->isVisible() || !node->isTouchable() || node->matrix().isFlat()) return nullptr;
    const Point own = node->matrix().inverted().apply(inParent);
    if (node->clip() && !node->clip()->contains(own)) return nullptr;
    for (const NodePtr& child : std::views::reverse(node->children())) {
        if (NodePtr found = hitIn(child, own, without)) return found;
    }
    return node->isHit(own) ? node : nullptr;
}

/// The first node below whose names match the path, one level or more between them.
NodePtr findIn(const NodePtr& node, std::string_view path) {
    // Without a slash the whole path is one name. For "board/tile_7" a child "board" is searched
    // for "tile_7"; if it has none, the next child of that name gets its chance. Deeper levels are
    // tried after the direct children have failed.
    const size_t slash = path.find('/');
    for (const NodePtr& child : node->children()) {
        if (child->name() != path.substr(0, slash)) continue;
        NodePtr found = slash == std::string_view::npos ? child : findIn(child, path.substr(slash + 1));
        if (found) return found;
    }
    for (const NodePtr& child : node->children()) {
        if (NodePtr found = findIn(child, path)) return found;
    }
    return nullptr;
}

void describeNode(const Node& node, int depth, std::string& text) {
    const Rect box = node.boundsInParent();
    text += std::string(static_cast<size_t>(depth) * 2, ' ') + (node.name().empty() ? "-" : node.name());
    text += " " + toText(roundToHundredths(box.x)) + "," + toText(roundToHundredths(box.y));
    text += " " + toText(roundToHundredths(box.width)) + "x" + toText(roundToHundredths(box.height));
    if (!node.isVisible()) text += " hidden";
    if (!node.isTouchable()) text += " untouchable";
    if (node.alpha() < 1) text += " alpha " + toText(roundToHundredths(node.alpha()));
    text += '\n';
    for (const NodePtr& child : node.children()) describeNode(*child, depth + 1, text);
}

}  // namespace

// A window of 1080 by 1920 gives 1080 by 608, rounded from 607.5. A square one is used whole.
Size pictureIn(Size window) {
    if (window.height <= window.width) return window;
    return {window.width, std::round(window.width * 9 / 16)};
}

Stage::Stage(Size size)
    : _size(size),
      _all(std::make_shared<Node>()),
      _ground(std::make_shared<Node>()),
      _root(std::make_shared<Node>()),
      _top(std::make_shared<Node>()) {
    _ground->setName("ground");
    _root->setName("root");
    _top->setName("top");
    _all->enterStage();
    // The order matters: `hitIn` asks the last layer first, so `_top` comes before `_root`, and
    // `_root` before `_ground`.
    for (const NodePtr& layer : {_ground, _root, _top}) _all->add(layer);
    loop().join(Phase::End, this);
}

// Leaves the loop first, so that no turn meets a tree half taken down. Freeing nodes may put more
// into `_ended`, so the list is swapped out until it stays empty.
Stage::~Stage() {
    loop().leave(this);
    _all->destroy();
    while (!_ended.empty()) std::vector<NodePtr>().swap(_ended);
}

void Stage::setSize(Size size) {
    if (size.width == _size.width && size.height == _size.height) return;
    _size = size;
    uncover(box());
    send(STAGE_RESIZED);
}

NodePtr Stage::hit(Point place) const {
    return hitIn(_all, place);
}

NodePtr Stage::hitWithout(const Node& node, Point place) const {
    return hitIn(_all, place, &node);
}

NodePtr Stage::find(std::string_view path) const {
    return findIn(_all, path);
}

std::string Stage::describe() const {
    std::string text;
    if (!_ground->children().empty()) describeNode(*_ground, 0, text);
    describeNode(*_root, 0, text);
    describeNode(*_top, 0, text);
    return text;
}

void Stage::stop() {
    _isRunning = false;
    frames().stop();
    tweens().pauseAll();
}

void Stage::start() {
    if (_isRunning) return;
    _isRunning = true;
    _isChanged = true;
    frames().start();
    tweens().resumeAll();
}

void Stage::uncover(const Rect& box) {
    _uncovered = _uncovered.united(box);
    _isChanged = true;
}

void Stage::tellReady() {
    if (std::exchange(_wasToldReady, true)) return;
    app().setActive(true);  // the activation that follows the launch
    send(GRAPHICS_READY);
}

void Stage::turn() {
    tellReady();
    // What is freed may let go of more.
    const std::vector<NodePtr> ended = std::move(_ended);
    _ended.clear();
}

}  // namespace tilvora
