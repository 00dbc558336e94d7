/*
 * Turns the share of time passed into the share of movement done, one formula for each Ease.
 */
#include "device/Easing.h"

#include <cmath>
#include <numbers>

namespace tilvora {

namespace {

constexpr double PI = std::numbers::pi;

double elasticOut(double t) {
    constexpr double PERIOD = 0.3;
    // The ends are returned as they are: at 1 the formula would still give about 1.0005.
    return t <= 0 || t >= 1 ? t : std::exp2(-10 * t) * std::sin((t - PERIOD / 4) * 2 * PI / PERIOD) + 1;
}

}  // namespace

double eased(Ease ease, double t) {
    const double left = 1 - t;
    switch (ease) {
        case Ease::Linear: return t;
        case Ease::SineIn: return 1 - std::cos(t * PI / 2);
        case Ease::SineOut: return std::sin(t * PI / 2);
        case Ease::SineInOut: return (1 - std::cos(t * PI)) / 2;
        case Ease::QuadIn: return t * t;
        case Ease::QuadOut: return 1 - left * left;
        case Ease::CubicOut: return 1 - left * left * left;
        case Ease::CubicInOut: return t < 0.5 ? 4 * t * t * t : 1 - 4 * left * left * left;
        case Ease::QuintOut: return 1 - left * left * left * left * left;
        case Ease::BackOut: return 1 - left * left * (2.70158 * left - 1.70158);  // a tenth beyond
        case Ease::ElasticOut: return elasticOut(t);
        // The first half is the curve backwards at half size, the second the curve forwards. Both
        // meet at 0.5, where elasticOut(0) is 0.
        case Ease::ElasticInOut: return t < 0.5 ? (1 - elasticOut(1 - 2 * t)) / 2 : (1 + elasticOut(2 * t - 1)) / 2;
    }
    return t;
}

}  // namespace tilvora
