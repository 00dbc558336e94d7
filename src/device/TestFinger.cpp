#include "device/TestFinger.h"

#include <stdexcept>

#include "base/Loop.h"
#include "device/Stage.h"
#include "device/Touches.h"

namespace tilvora {

Point TestFinger::centreOf(std::string_view path) {
    const NodePtr node = stage().find(path);
    if (!node) throw std::invalid_argument("Nothing on the stage is called " + std::string(path));
    return node->stageBounds().centre();
}

void TestFinger::press(Point place) {
    _place = place;
    touch().down(place, isMouse);
    loop().turn();
}

void TestFinger::moveTo(Point place) {
    _place = place;
    touch().move(place);
    loop().turn();
}

void TestFinger::release() {
    touch().up(_place);
    loop().turn();
}

void TestFinger::release(Point place) {
    moveTo(place);
    release();
}

void TestFinger::tap(Point place) {
    press(place);
    release();
}

void TestFinger::drag(Point from, Point to, int steps) {
    press(from);
    for (int i = 1; i <= steps; ++i) {
        const double part = static_cast<double>(i) / steps;
        moveTo({from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part});
    }
    release();
}

}  // namespace tilvora
