#include "game/tutorial/HintView.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "device/Button.h"
#include "device/Shapes.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double ARROW = 150;  // its length in the design

/// The dictionary marks the words that are larger and golden.
std::string wordsOf(const std::string& key, double size) {
    const std::string look = "<FONT SIZE='" + std::to_string(static_cast<int>(1.5 * size)) + "' COLOR='#FEC502'>";
    return replaceAll(replaceAll(text(key), "<fontSize1>", look), "<fontSize2>", "</FONT>");
}

}  // namespace

HintView::HintView(const NodePtr& target, const std::string& key, Callback<> understood) {
    setName("hint");
    const Rect box = target ? target->stageBounds() : Rect{};
    if (!key.empty()) explain(box, key, std::move(understood));
    if (target) point(box);
}

void HintView::point(const Rect& target) {
    const NodePtr arrow = RackManager::i().makeHintPiece("stop_raster_assist_arrow1");
    arrow->setTouchable(false);
    put(arrow, *this, {.right = target.x + 0.2 * arrow->width(), .middle = target.centre().y});
    arrow->setAlpha(0);
    tween(arrow, 1).to({.alpha = 1});
    _arrow = arrow;
    _arrowScale = arrow->scaleX();
    pulse();
}

/// There and back, in so few steps that a hint can stand for long without warming the device.
void HintView::pulse() {
    constexpr double BEAT = 1.4, STEP = 0.05;  // seconds
    const double part = std::fmod(_steps++ * STEP / BEAT, 2);
    const double scale = _arrowScale * (1 + 0.35 * eased(Ease::CubicInOut, part > 1 ? 2 - part : part));
    _arrow->setScaleX(scale);
    _arrow->setScaleY(scale);
    tweens().wait(this).delay(STEP).then(this, &HintView::pulse);
}

void HintView::explain(const Rect& target, const std::string& key, Callback<> understood) {
    const SizeManager& sizes = SizeManager::i();
    const double k = sizes.design_appScale(), width = sizes.stageWidth, height = sizes.stageHeight;
    const Colour dark{0, 0.9};
    const Rect round[] = {{0, 0, width, target.y},
                          {0, target.y, target.x, target.height},
                          {target.right(), target.y, width - target.right(), target.height},
                          {0, target.bottom(), width, height - target.bottom()}};
    for (const Rect& box : round) {
        const auto darkness = std::make_shared<ColourBox>(Size{box.width, box.height}, dark);
        darkness->setPosition({box.x, box.y});
        add(darkness);
    }

    const Rect& table = sizes.table;
    const NodePtr mascot = RackManager::i().art.make("stop_raster_assist_girl1");
    mascot->setTouchable(false);
    put(mascot, *this, {.left = table.x + 30 * k, .middle = table.centre().y});

    const NodePtr art = GameButtonsPanelStar::i().art.make("stop_raster_button_autoMeld_mc1");
    const auto button = std::make_shared<Button>(std::move(understood));
    button->setName("btnGotIt");
    button->add(art);
    centreIn(art, {});
    const auto caption = Label::make({.width = 0.8 * art->width(),
                                      .height = 0.7 * art->height(),
                                      .font = Font::FIGURES,
                                      .size = 100 * k,
                                      .align = Align::Centre,
                                      .shrinks = true},
                                     {"UI_GotIt"});
    button->add(caption);
    centreIn(caption, {});

    const double left = mascot->x() + mascot->width() + 60 * k;
    const double right = target.width > 0 ? std::min(table.right(), target.x - ARROW * k) : table.right();
    const double size = (sizes.device_W_H_rate() <= 1.4 ? 110 : 130) * k;
    const auto words = TextField::make({.width = right - left,
                                        .height = table.height - button->height() - 60 * k,
                                        .font = fontFor(Font::FIGURES),
                                        .size = size,
                                        .shrinks = true,
                                        .readsMarkup = true},
                                       wordsOf(key, size));
    words->setPosition({left, table.y});
    add(words);
    put(button, *this, {.left = left, .bottom = table.bottom() - 20 * k});
}

}  // namespace tilvora
