#include "device/render/Densities.h"

#include <cmath>

namespace tilvora {

namespace {

constexpr double MOST = 1.5;  // how many times larger or smaller a picture may be shown
constexpr size_t MANY = 2000;

bool isNear(double a, double b) {
    return std::abs(a - b) <= 1e-6 * b;  // turned nodes round a little differently
}

}  // namespace

void Densities::startFrame() {
    ++_frame;
    _isMoving = false;
    if (_known.size() > MANY) _known.clear();  // most of them have gone
}

double Densities::of(const Node& node, double exact) {
    Known& known = _known[&node];
    if (known.frame != _frame) {
        const bool isAtRest = known.frame == 0 || isNear(known.exact, exact);
        const bool isTooFar = exact > known.density * MOST || exact < known.density / MOST;
        if ((isAtRest || isTooFar) && !isNear(known.density, exact)) known.density = exact;
        known.exact = exact;
        known.frame = _frame;
    }
    _isMoving |= !isNear(known.density, exact);
    return known.density;
}

}  // namespace tilvora
