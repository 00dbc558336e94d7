#pragma once

#include <optional>
#include <vector>

#include "device/Node.h"

namespace tilvora {

/// Where the edges or the middle of a node's box go, in its parent's coordinates.
struct Place {
    std::optional<double> left, centre, right;  // one of these
    std::optional<double> top, middle, bottom;  // and one of these
};

/// Wherever the node's origin lies, its box stands there, on whole pixels.
///
///     put(button, row, {.right = width - 32 * k, .middle = height / 2});
void place(const NodePtr& node, const Place& place);
/// Adds it there.
void put(const NodePtr& node, Node& parent, const Place& place);
void centreIn(const NodePtr& node, const Rect& box);

/// Side by side from the left edge of the first, on its middle line.
void lineUp(const std::vector<NodePtr>& nodes, double gap);

/// Takes the place of an anchor in drawn art: centred on its box, right above it, and the anchor is hidden.
void standOver(const NodePtr& node, const NodePtr& anchor);

}  // namespace tilvora
