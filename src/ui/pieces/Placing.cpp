/*
 * Moves nodes by the box they cover instead of by their origin. Everything ends in place(), which
 * works in the parent's coordinates, so put and standOver add the node to its parent first.
 */
#include "ui/pieces/Placing.h"

#include "base/Loose.h"

namespace tilvora {

void place(const NodePtr& node, const Place& place) {
    const Rect box = node->boundsInParent();
    // at - low is the distance from the box's near edge to the origin. With x 10, a box from -40
    // to 60 and right 300, x becomes 250 and the box ends at 300. An axis without a value keeps
    // its coordinate, unrounded.
    const auto moved = [](double at, double low, double size, const auto& first, const auto& middle, const auto& last) {
        if (first) return roundUpHalves(*first + at - low);
        if (middle) return roundUpHalves(*middle - size / 2 + at - low);
        return last ? roundUpHalves(*last - size + at - low) : at;
    };
    node->setPosition({moved(node->x(), box.x, box.width, place.left, place.centre, place.right),
                       moved(node->y(), box.y, box.height, place.top, place.middle, place.bottom)});
}

void put(const NodePtr& node, Node& parent, const Place& where) {
    parent.add(node);
    place(node, where);
}

void centreIn(const NodePtr& node, const Rect& box) {
    place(node, {.centre = box.centre().x, .middle = box.centre().y});
}

void lineUp(const std::vector<NodePtr>& nodes, double gap) {
    if (nodes.empty()) return;
    const Rect first = nodes.front()->boundsInParent();
    double right = first.x;
    for (const NodePtr& node : nodes) {
        place(node, {.left = right, .middle = first.centre().y});
        right += node->width() + gap;
    }
}

void standOver(const NodePtr& node, const NodePtr& anchor) {
    const NodePtr parent = anchor->parent();
    if (!parent) return;
    parent->add(node);  // it may have stood there already
    // The index is read after the first add, when the node is already among the anchor's siblings.
    parent->add(node, anchor->index() + 1);
    centreIn(node, anchor->boundsInParent());
    anchor->setVisible(false);
}

}  // namespace tilvora
