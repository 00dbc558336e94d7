/*
 * Fits a design of 2560 x 1440 to the stage, lays a blue background under it and puts titled,
 * framed areas on top. onStage() has to run before addArea(), because it sets the factor _k by
 * which the design's measures are multiplied.
 */
#include "game/lookbook/LookbookPage.h"

#include <cmath>

#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/TextField.h"

namespace tilvora {

void LookbookPage::onStage() {
    constexpr double WIDTH = 2560, HEIGHT = 1440;
    // The smaller ratio wins, so that the whole design fits: a stage of 1280 x 960 gives min(0.5,
    // 0.667) = 0.5 and keeps a free strip below.
    _k = std::min(stage().width() / WIDTH, stage().height() / HEIGHT);
    add(std::make_shared<ColourBox>(
        Size{stage().width(), stage().height()},
        Painter::Corners{Colour{0x1B49A8}, Colour{0x1B49A8}, Colour{0x0C2766}, Colour{0x0C2766}}));
}

NodePtr LookbookPage::addArea(const std::string& title, const Rect& box) {
    constexpr double GAP = 20;
    auto area = std::make_shared<Node>();
    area->setName(title);
    area->setPosition({std::round((box.x + GAP) * _k), std::round((box.y + GAP) * _k)});
    area->add(std::make_shared<BorderBox>(Size{(box.width - 2 * GAP) * _k, (box.height - 2 * GAP) * _k},
                                          Colour{0x0A2158, 0.6},
                                          BorderBox::Border{std::max(1.0, 3 * _k), {0x8FC1FF, 0.55}}));
    const auto text = TextField::make(
        {.width = (box.width - 80) * _k, .height = 50 * _k, .font = Font::BUTTONS, .size = 34 * _k, .colour = 0xFFDCB5},
        title);
    text->setPosition({20 * _k, 8 * _k});
    area->add(text);
    add(area);
    return area;
}

}  // namespace tilvora
