#include "device/Fingertip.h"

#include <algorithm>
#include <cmath>

#include "base/Device.h"
#include "device/Button.h"
#include "device/Stage.h"

namespace tilvora {

namespace {

/// Empty when the node has no name.
std::string pathTo(const NodePtr& named) {
    std::string path;
    if (!named || named->name().empty()) return path;
    for (NodePtr node = named; node; node = node->parent()) path += node->name() + "/";
    return path;
}

/// Looks for the nearest small button. One inside another may take touches that would be the other's.
class Search {
public:
    Search(Point place, NodePtr exact)
        : _place(place), _reach(device().pixelsFor(FINGERTIP) / stage().scale()), _found(std::move(exact)) {
        for (NodePtr node = _found; node && !_within; node = node->parent()) {
            if (node->hasHandCursor()) _within = node;
        }
    }

    NodePtr result() {
        for (const NodePtr& layer : {stage().root(), stage().top()}) look(*layer);
        return _found;
    }

private:
    void look(const Node& node) {
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible() || !child->isTouchable()) continue;
            const auto* button = dynamic_cast<const Button*>(child.get());
            if (button && button->look() != Button::Disabled) measure(*child);
            look(*child);
        }
    }
    void measure(const Node& button) {
        const Rect box = button.stageBounds();
        // It grows to each side by all that it lacks: another button may take the room at one of them.
        const double x = std::clamp(_reach - box.width, 0.0, _reach / 2),
                     y = std::clamp(_reach - box.height, 0.0, _reach / 2);
        const Rect reach{box.x - x, box.y - y, box.width + 2 * x, box.height + 2 * y};
        if (&button == _within.get() || (_within && !isIn(&button, *_within)) || !reach.contains(_place)) return;
        // A little inside, where the button is really hit.
        const Rect seen{box.x + 0.1 * box.width, box.y + 0.1 * box.height, 0.8 * box.width, 0.8 * box.height};
        const Point nearest{std::clamp(_place.x, seen.x, seen.right()), std::clamp(_place.y, seen.y, seen.bottom())};
        const double distance = std::hypot(nearest.x - _place.x, nearest.y - _place.y);
        if (distance >= _distance) return;
        const NodePtr hit = stage().hit(nearest);
        if (!isIn(hit.get(), button)) return;  // something covers it
        _distance = distance;
        _found = hit;
    }

    Point _place;
    double _reach;  // on the stage
    NodePtr _found;
    NodePtr _within;  // what is pressed where exactly the finger is
    double _distance = INFINITY;
};

}  // namespace

NodePtr pressedAt(Point place, bool byMouse) {
    NodePtr exact = stage().hit(place);
    return byMouse ? exact : Search(place, std::move(exact)).result();
}

Aim::Aim(const NodePtr& itsNode) : node(itsNode), path(pathTo(itsNode)) {}

bool Aim::isStill(const NodePtr& other) const {
    return other == node.lock() || (!path.empty() && pathTo(other) == path);
}

bool isHandy(NodePtr node) {
    while (node && !node->hasHandCursor()) node = node->parent();
    const auto* button = dynamic_cast<const Button*>(node.get());
    return node && !(button && button->look() == Button::Disabled);
}

bool isIn(const Node* node, const Node& other) {
    while (node && node != &other) node = node->parent().get();
    return node;
}

NodePtr hearerOf(NodePtr node) {
    while (node && !node->hears()) node = node->parent();
    return node;
}

}  // namespace tilvora
