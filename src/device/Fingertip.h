#pragma once

#include <memory>
#include <string>

#include "device/Node.h"

namespace tilvora {

/// Millimetres, which are 44 points: no button is smaller for a finger, however small it is drawn.
constexpr double FINGERTIP = 6.9;

/// What is pressed at that place of the stage: what lies there, or a small button of which a fingertip covers a part.
NodePtr pressedAt(Point place, bool byMouse);

/// Whether the node can be pressed or taken along, as the mouse shows by a hand.
bool isHandy(NodePtr node);

/// What a finger means.
struct Aim {
    Aim(const NodePtr& node);
    /// By its names a player's button is the same when it was built anew; without a name it is not.
    bool isStill(const NodePtr& node) const;

    std::weak_ptr<Node> node;
    std::string path;
};

/// Whether the node is the other one, or stands in it. None stands nowhere.
bool isIn(const Node* node, const Node& other);

/// The node itself or the nearest around it that listens to its touches; none when nobody does.
NodePtr hearerOf(NodePtr node);

}  // namespace tilvora
