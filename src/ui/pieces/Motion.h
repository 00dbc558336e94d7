#pragma once

#include "device/Node.h"
#include "device/Tween.h"

namespace tilvora {

/// Shrinks at once and comes back: the answer to a finger. A `Button` does it by itself.
Tween press(const NodePtr& node);

/// From nine tenths to the size that it has now, a little beyond and back.
Tween appear(const NodePtr& node);

/// A menu comes down from under its button.
Tween unfold(const NodePtr& node);

/// Faster than it came. The node stays where it is, transparent; `then` is the place to take it away.
Tween leave(const NodePtr& node);

}  // namespace tilvora
