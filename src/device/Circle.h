#pragma once

#include <memory>
#include <vector>

#include "device/Geometry.h"
#include "device/Tween.h"

namespace tilvora {

class Node;

/// A way for nodes to follow, which itself can be moved, turned and scaled by tweens meanwhile:
///
///     _path.follow(coin, 360, 270, -1, 2.1).delay(0.1);
///     tween(&_path, &Circle::setScale, 1, 0.05, 1.2).ease(Ease::QuadIn);
class Circle : public Owner {
public:
    Circle(Point centre, double radius) : _centre(centre), _radius(radius) {}
    ~Circle() = default;

    void setX(double x);
    void setY(double y);
    void setScale(double scale);
    void setRotation(double degrees);

    /// From one angle to the other (degrees, clockwise from the right) with whole turns more; negative ones go the
    /// other way. The node turns with the way.
    Tween follow(const std::shared_ptr<Node>& node, double from, double to, int turns, double seconds);

private:
    struct Follower {
        std::weak_ptr<Node> node;
        double angle = 0;
        int direction = 1;
        bool hasBegun = false;  // before that the node stays where it is
    };
    void place(const Follower& follower) const;
    void placeAll() const;

    Point _centre;
    double _radius, _scale = 1, _rotation = 0;
    std::vector<std::shared_ptr<Follower>> _followers;
};

}  // namespace tilvora
