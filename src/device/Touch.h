#pragma once

#include "device/Node.h"

namespace tilvora {

enum class TouchPhase { Began, Moved, Ended, Cancelled };

/// One phase of the one touch. The node under the finger at "began" stays its target wherever the finger goes.
struct Touch {
    TouchPhase phase = TouchPhase::Began;
    NodePtr target;
    Point place;           // on the stage, whole pixels
    bool byMouse = false;  // a finger hides what it drags, a pointer does not
    double time = 0;       // seconds on the clock

    Point at(const Node& node) const { return node.fromStage(place); }
    /// Whether the target or one of its parents up to the stage has that name, or a part of it.
    bool isOn(std::string_view name) const;
    bool isOnPart(std::string_view partOfName) const;
    /// Whether it makes a double tap with a tap at that place and time.
    bool doubles(Point tap, double tapTime) const;

    bool began() const { return phase == TouchPhase::Began; }
    bool moved() const { return phase == TouchPhase::Moved; }
    bool ended() const { return phase == TouchPhase::Ended; }
    bool cancelled() const { return phase == TouchPhase::Cancelled; }
};

/// Whether the places are as near as a finger that taps at one place.
bool isOneTap(Point one, Point other);
/// Whether a finger that has come so far may only wander while it taps.
bool isStillTap(Point began, Point now);

}  // namespace tilvora
