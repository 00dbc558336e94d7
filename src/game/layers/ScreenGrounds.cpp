#include "game/layers/ScreenGrounds.h"

#include "device/Picture.h"
#include "device/Stage.h"

namespace tilvora {

namespace {

using Stops = std::vector<RadialGradient::Stop>;

constexpr double SMALL = 0.25;  // it is soft enough to be drawn small and enlarged

/// The light reaches that far above and below the middle, in heights of the stage, and farther to the sides when it is
/// wide.
Texture draw(const Stops& stops, double reach = 0.9, double wideness = 1) {
    const double width = SMALL * stage().width() / wideness, height = SMALL * stage().height();
    const RadialGradient gradient{{width / 2, height / 2}, reach * height, stops};
    const auto paint = [=] { return tilvora::draw(gradient, static_cast<int>(width), static_cast<int>(height)); };
    return Texture::of(paint(), paint);
}

std::shared_ptr<Image> fill(const Texture& texture) {
    constexpr double EDGE = 1 / SMALL;  // enlarged, the outermost points fade: they stay outside
    const Size size{stage().width() + 2 * EDGE, stage().height() + 2 * EDGE};
    return std::make_shared<Image>(texture, Point{EDGE, EDGE}, size);
}

/// That part of the way to white or black.
uint32_t towards(uint32_t goal, uint32_t rgb, double part) {
    uint32_t mixed = 0;
    for (const int shift : {16, 8, 0}) {
        const double from = rgb >> shift & 0xFF, to = goal >> shift & 0xFF;
        mixed |= static_cast<uint32_t>(from + (to - from) * part) << shift;
    }
    return mixed;
}

}  // namespace

std::shared_ptr<Image> ScreenGrounds::blue() {
    if (!_blue) _blue = draw({{0, {0x00A2FF}}, {1, {0x0335A6}}});
    return fill(_blue);
}

std::shared_ptr<Image> ScreenGrounds::coloured(uint32_t rgb) {
    return fill(draw({{0, {towards(0xFFFFFF, rgb, 0.3)}}, {1, {towards(0, rgb, 0.3)}}}));
}

std::shared_ptr<Image> ScreenGrounds::orange() {
    return fill(draw({{0, {0xFFEA00}}, {0.25, {0xFFD400}}, {0.5, {0xFFA200}}, {0.75, {0xFF7F00}}, {1, {0xFF5E00}}}));
}

std::shared_ptr<Image> ScreenGrounds::dark() {
    return fill(draw({{0, {0x148FCC}}, {1, {0x052433}}}));
}

std::shared_ptr<Image> ScreenGrounds::spotlight() {
    return fill(draw({{0, {0x2F7BF0}}, {0.45, {0x163A86}}, {0.72, {0x081637}}, {1, {0}}}, 0.38, 2.2));
}

}  // namespace tilvora
