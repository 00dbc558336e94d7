/*
 * Places nodes on a circle by angle. Tweens change either a follower's angle or the circle itself,
 * and both ways end in the same placing, so they can run together.
 */
#include "device/Circle.h"

#include <cmath>
#include <numbers>

#include "device/Node.h"

namespace tilvora {

void Circle::setX(double x) {
    _centre.x = x;
    placeAll();
}

void Circle::setY(double y) {
    _centre.y = y;
    placeAll();
}

void Circle::setScale(double scale) {
    _scale = scale;
    placeAll();
}

void Circle::setRotation(double degrees) {
    _rotation = degrees;
    placeAll();
}

Tween Circle::follow(const NodePtr& node, double from, double to, int turns, double seconds) {
    std::erase_if(_followers, [](const auto& other) { return other->node.expired(); });
    // From 360 to 270 with -1 turns the end is -90: the node goes back by 450 degrees, with
    // direction -1.
    const double end = to + 360.0 * turns;
    const auto follower = std::make_shared<Follower>(Follower{.node = node, .direction = end < from ? -1 : 1});
    _followers.push_back(follower);
    // The circle's list holds the followers; once it is gone the lock fails and `this` is not
    // touched.
    const auto set = [this, follower = std::weak_ptr(follower)](double degrees) {
        const auto it = follower.lock();
        if (!it) return;  // the circle has ended
        it->angle = degrees;
        it->hasBegun = true;
        place(*it);
    };
    return tweens().move(node.get(), Operation(&Circle::follow), set, from, end, seconds);
}

void Circle::place(const Follower& follower) const {
    const NodePtr node = follower.node.lock();
    if (!node) return;
    const double degrees = follower.angle + _rotation, radians = degrees * std::numbers::pi / 180;
    const double away = _radius * _scale;
    node->setPosition({_centre.x + away * std::cos(radians), _centre.y + away * std::sin(radians)});
    // Along the way, not outwards: at 0 degrees a node going forward is turned by 90, one going
    // back by -90.
    node->setRotation(degrees + 90 * follower.direction);
}

void Circle::placeAll() const {
    for (const auto& follower : _followers) {
        if (follower->hasBegun) place(*follower);
    }
}

}  // namespace tilvora
