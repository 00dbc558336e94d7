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
    std::erase_if(_followers, [](const auto& follower) { return follower->node.expired(); });
    auto& follower = _followers.emplace_back(std::make_unique<Follower>());
    follower->circle = this;
    follower->node = node;
    const double end = to + 360.0 * turns;
    follower->direction = end < from ? -1 : 1;
    return tween(follower.get(), &Follower::setAngle, from, end, seconds);
}

void Circle::Follower::setAngle(double degrees) {
    angle = degrees;
    hasBegun = true;
    circle->place(*this);
}

void Circle::place(const Follower& follower) const {
    const NodePtr node = follower.node.lock();
    if (!node) return;
    const double degrees = follower.angle + _rotation, radians = degrees * std::numbers::pi / 180;
    const double away = _radius * _scale;
    node->setPosition({_centre.x + away * std::cos(radians), _centre.y + away * std::sin(radians)});
    node->setRotation(degrees + 90 * follower.direction);
}

void Circle::placeAll() const {
    for (const auto& follower : _followers) {
        if (follower->hasBegun) place(*follower);
    }
}

}  // namespace tilvora
