/*
 * Plays a finger for tests: finds nodes by path, checks that a person could press them, and sends
 * touches. `reachable` turns a path into a point or throws with the reason, while `pressable` and
 * `choices` list the buttons open to a press. The touch methods run a loop turn after what they
 * send, so the program has reacted before the next step. `_place` remembers the last point for a
 * release without one.
 */
#include "device/TestFinger.h"

#include <stdexcept>

#include "base/Loop.h"
#include "base/TextTools.h"
#include "device/Button.h"
#include "device/Fingertip.h"
#include "device/Stage.h"
#include "device/Touches.h"

namespace tilvora {

namespace {

// A null node skips the loop and gets the same words as one without a name up to the root.
std::string nameOf(const NodePtr& node) {
    for (NodePtr named = node; named; named = named->parent()) {
        if (!named->name().empty()) return named->name();
    }
    return "something without a name";
}

/// Why nobody would press the node there; empty when it can be seen, and does something.
std::string whyHidden(const NodePtr& node, Point place) {
    // Goes from the node outwards, since a hidden, flat, disabled or clipping parent affects what
    // stands in it. The nearest cause is the one reported.
    for (NodePtr each = node; each; each = each->parent()) {
        const std::string whose = each == node ? "It is " : nameOf(each) + " around it is ";
        if (!each->isVisible()) return whose + "hidden";
        if (each->matrix().isFlat()) return whose + "scaled to nothing";
        const auto* button = dynamic_cast<const Button*>(each.get());
        if (button && button->look() == Button::Disabled) return whose + "disabled";
        if (each->clip() && !each->clip()->contains(each->fromStage(place)))
            return "It is outside the clip of " + nameOf(each);
    }
    return stage().box().contains(place) ? "" : "It is outside the stage";
}

// Climbs until a node is untouchable; reaching past the root means that touches are let through
// nowhere.
bool letsThrough(NodePtr node) {
    while (node && node->isTouchable()) node = node->parent();
    return node != nullptr;
}

NodePtr findOnStage(std::string_view path) {
    const NodePtr node = stage().find(path);
    if (!node) throw std::invalid_argument("Nothing on the stage is called " + std::string(path));
    return node;
}

/// A short path that leads to the button; "" when there is none. Where its art has a name of its own, that is how
/// people know it: "practice" rather than "menu_item_0".
std::string pathTo(const NodePtr& button) {
    const std::vector<NodePtr>& parts = button->children();
    const bool isArtNamed =
        parts.size() == 1 && !parts[0]->name().empty() && !contains(parts[0]->name(), "stop_raster");
    std::string path = isArtNamed ? parts[0]->name() : button->name();
    // Reads `path` by reference, so it tests the path as it has grown so far. If "close" finds the
    // button of another window first, the loop puts outer names in front, as in "help/close",
    // until the search lands in this button.
    const auto leadsThere = [&] { return isIn(stage().find(path).get(), *button); };
    for (NodePtr outer = button->parent(); outer && !leadsThere(); outer = outer->parent()) {
        if (!outer->name().empty()) path = outer->name() + "/" + path;
    }
    return leadsThere() ? path : "";
}

void addPressable(const Node& node, std::vector<NodePtr>& buttons) {
    for (const NodePtr& child : node.children()) {
        // A hidden or untouchable node takes its whole subtree out, as it does in `hitIn`.
        if (!child->isVisible() || !child->isTouchable()) continue;
        const auto* button = dynamic_cast<const Button*>(child.get());
        const Point place = child->stageBounds().centre();
        // The centre decides: a button covered there is left out, even if its edges are free.
        if (button && button->look() != Button::Disabled && stage().box().contains(place) &&
            isIn(stage().hit(place).get(), *child))
            buttons.push_back(child);
        // Goes on below buttons too, so one inside another is found as well.
        addPressable(*child, buttons);
    }
}

}  // namespace

Point TestFinger::centreOf(std::string_view path) {
    return findOnStage(path)->stageBounds().centre();
}

Point TestFinger::reachable(std::string_view path) {
    const NodePtr node = findOnStage(path);
    const Point place = node->stageBounds().centre();
    std::string why = whyHidden(node, place);
    // A hit inside the node or around it will do; one in another branch means that something lies
    // above.
    const NodePtr hit = stage().hit(place);
    // A text that lets touches through is pressed when they reach what it stands in.
    if (why.empty() && (!hit || (!isIn(hit.get(), *node) && !isIn(node.get(), *hit))))
        why = letsThrough(node) ? "Touches go through it" : "It is covered by " + nameOf(hit);
    if (!why.empty()) throw std::invalid_argument("Nobody can press " + std::string(path) + ": " + why);
    return place;
}

std::vector<NodePtr> TestFinger::pressable() {
    std::vector<NodePtr> buttons;
    for (const NodePtr& layer : {stage().root(), stage().top()}) addPressable(*layer, buttons);
    return buttons;
}

std::set<std::string> TestFinger::choices() {
    std::set<std::string> paths;
    for (const NodePtr& button : pressable()) paths.insert(pathTo(button));
    // `pathTo` answers "" for a button that no path leads to.
    paths.erase("");
    return paths;
}

Point TestFinger::seen(std::string_view path) {
    touch().haveLooked();
    return reachable(path);
}

void TestFinger::press(Point place) {
    _place = place;
    touch().down(place, isMouse);
    loop().turn();
}

void TestFinger::moveTo(Point place) {
    _place = place;
    touch().move(place);
    loop().turn();
}

void TestFinger::release() {
    touch().up(_place);
    loop().turn();
}

// Moves there first, with a turn of its own, so the move is handled before the finger lifts.
void TestFinger::release(Point place) {
    moveTo(place);
    release();
}

void TestFinger::tap(Point place) {
    press(place);
    release();
}

void TestFinger::drag(Point from, Point to, int steps) {
    press(from);
    for (int i = 1; i <= steps; ++i) {
        // In 4 steps from 0 to 100 the finger stops at 25, 50, 75 and 100, so it is at the end
        // before it lifts. With 0 steps it lifts where it pressed. The cast keeps the division
        // from dropping the fraction.
        const double part = static_cast<double>(i) / steps;
        moveTo({from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part});
    }
    release();
}

}  // namespace tilvora
