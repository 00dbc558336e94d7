#include "ui/pieces/CoinFlight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "device/FlatPicture.h"
#include "device/Painter.h"
#include "device/Tween.h"

namespace tilvora {

namespace {

constexpr double LARGEST = 1.1;  // of where it ends: it comes from nearer by
constexpr double ASIDE = 0.24;   // of the way's length
constexpr double FLASH = 0.25;   // seconds
constexpr uint32_t LIGHT = 0xFFC93C;

Point between(const Point& a, const Point& b, double part) {
    return {std::lerp(a.x, b.x, part), std::lerp(a.y, b.y, part)};
}

}  // namespace

CoinFlight::CoinFlight(const Way& way, int coins, double landing) : _way(way), _coins(coins), _landing(landing) {
    setTouchable(false);
}

void CoinFlight::onStage() {
    _coin = Texture::of(bitmapOf(symbol("obj_Credit").scaleToHeight(LARGEST * _way.goal.height)));
    const double end = ARRIVAL + _landing + FLASH;
    tween(this, &CoinFlight::setTime, 0, end, end).ease(Ease::Linear).then(this, &Node::destroy);
}

void CoinFlight::setTime(double seconds) {
    _seconds = seconds;
    contentChanged();
}

Point CoinFlight::sideOf(int number) const {
    if (_way.by) return *_way.by;
    const Point goal = _way.goal.centre(), middle = between(_way.from, goal, 0.5);
    const double angle = number * std::numbers::phi * 2 * std::numbers::pi;  // never near the one before
    const double aside = ASIDE * std::hypot(goal.x - _way.from.x, goal.y - _way.from.y);
    return {middle.x + aside * std::cos(angle), middle.y + aside * std::sin(angle)};
}

CoinFlight::Coin CoinFlight::coin(int number) const {
    const double start = _coins > 1 ? _landing * number / (_coins - 1) : 0, flown = _seconds - start;
    const Point goal = _way.goal.centre();
    if (flown <= 0 || flown >= ARRIVAL + FLASH) return {};
    if (flown >= ARRIVAL) {
        const double left = 1 - (flown - ARRIVAL) / FLASH;
        return {.place = goal, .size = (2 - left) * _way.goal.height, .flash = left};
    }
    const double passed = flown / ARRIVAL, run = eased(Ease::QuadIn, passed);
    const Point side = sideOf(number);
    return {.place = between(between(_way.from, side, run), between(side, goal, run), run),
            .size = std::min(1.0, 6 * passed) * std::lerp(LARGEST, 1, passed) * _way.goal.height,
            .turn = std::max(0.2, std::abs(std::cos(2 * std::numbers::pi * passed)))};
}

Rect CoinFlight::paintBox() const {
    Rect box;
    for (int i = 0; i < _coins; ++i) {
        const Coin one = coin(i);
        box = box.united({one.place.x - one.size / 2, one.place.y - one.size / 2, one.size, one.size});
    }
    return box;
}

void CoinFlight::paint(Painter& painter) const {
    for (int i = 0; i < _coins; ++i) {
        const Coin one = coin(i);
        const Colour look = one.flash > 0 ? Colour{LIGHT, one.flash} : Colour{};
        painter.spark(_coin, {one.turn, 0, 0, 1, one.place.x, one.place.y},
                      {-one.size / 2, -one.size / 2, one.size, one.size}, look, one.flash > 0);
    }
}

}  // namespace tilvora
