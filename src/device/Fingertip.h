#pragma once

#include "device/Node.h"

namespace tilvora {

/// Millimetres, which are 44 points: no button is smaller for a finger, however small it is drawn.
constexpr double FINGERTIP = 6.9;

/// What is pressed at that place of the stage: what lies there, or a small button of which a fingertip covers a part.
NodePtr pressedAt(Point place, bool byMouse);

/// The node itself or the nearest around it that listens to its touches; none when nobody does.
NodePtr hearerOf(NodePtr node);

}  // namespace tilvora
