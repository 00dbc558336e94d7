#include "device/render/Densities.h"

#include <cmath>

#include "device/Node.h"
#include "device/Tween.h"

namespace tilvora {

namespace {

constexpr double MOST = 1.5;  // how many times larger or smaller a picture may be shown
constexpr size_t MANY = 2000;

bool isNear(double a, double b) {
    return std::abs(a - b) <= 1e-6 * b;  // rounding differs in turned nodes
}

/// How many times larger the node will be when it and all that it stands in have come to rest.
double growthOf(const Node& node) {
    double growth = tweens().growthOf(node);
    for (NodePtr outer = node.parent(); outer; outer = outer->parent()) growth *= tweens().growthOf(*outer);
    return growth;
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
        const bool isNew = known.frame == 0, isSteady = isNear(known.exact, exact);
        const bool isTooFar = exact > known.density * MOST || exact < known.density / MOST;
        if ((isNew || isSteady || isTooFar) && !isNear(known.density, exact)) {
            const double growth = growthOf(node);
            const bool staysNear = growth <= MOST && growth >= 1 / MOST;
            // The same size as before need not be rest: two frames can show the same moment of a movement.
            if (isNew || isTooFar || isNear(growth, 1)) known.density = staysNear ? exact * growth : exact;
        }
        known.exact = exact;
        known.frame = _frame;
    }
    // What still grows is drawn again anyway.
    _isMoving |= !isNear(known.density, exact) && isNear(growthOf(node), 1);
    return known.density;
}

}  // namespace tilvora
