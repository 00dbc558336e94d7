/*
 * Each function sets the start values it needs at once and returns the tween to the end values, so
 * the caller can chain what follows. The scale a node has at the call is the measure, except in
 * unfold, which ends at scaleY 1.
 */
#include "ui/pieces/Motion.h"

namespace tilvora {

Tween press(const NodePtr& node) {
    const double x = node->scaleX(), y = node->scaleY();
    node->setScaleX(0.95 * x);
    node->setScaleY(0.95 * y);
    return tween(node, 0.12).to({.scaleX = x, .scaleY = y});
}

Tween appear(const NodePtr& node) {
    const double x = node->scaleX(), y = node->scaleY();
    node->setScaleX(0.9 * x);
    node->setScaleY(0.9 * y);
    return tween(node, 0.25).to({.scaleX = x, .scaleY = y}).ease(Ease::BackOut);
}

Tween unfold(const NodePtr& node) {
    node->setScaleY(0.85);
    node->setAlpha(0);
    return tween(node, 0.15).to({.scaleY = 1, .alpha = 1}).ease(Ease::CubicOut);
}

Tween leave(const NodePtr& node) {
    return tween(node, 0.15).to({.scaleX = 0.9 * node->scaleX(), .scaleY = 0.9 * node->scaleY(), .alpha = 0});
}

}  // namespace tilvora
