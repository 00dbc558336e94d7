/*
 * Sizes and draws the tabs at the right edge of home. All measures derive from the stage's height
 * and the screen's ratio, so drawArt, the constructor and tabWidth agree without shared state. The
 * art must be drawn for a symbol before a tab is made from it.
 */
#include "game/home/SideTab.h"

#include <algorithm>
#include <cmath>

#include "framework/SizeManager.h"
#include "game/home/HomeBar.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double WIDTH = 184, HEIGHT = 194;  // in the design

/// Of the design's width: as much as there is room for beside the tiles.
double stretch() {
    const double ratio = SizeManager::i().device_W_H_rate();
    return ratio <= 1.5 ? 0.92 : ratio >= 1.75 ? 1.22 : 1.1;
}

double tabHeight() {
    const SizeManager& sizes = SizeManager::i();
    // On a stage 1000 high this is 135, or 159.3 on a long screen, where tabWidth then gives about
    // 184.
    return (sizes.device_W_H_rate() >= 1.75 ? 1.18 : 1) * 0.135 * sizes.stageHeight;
}

std::shared_ptr<Label> makeWords() {
    const double width = SideTab::tabWidth(), height = tabHeight();
    return Label::make({.width = std::floor(0.9 * width),
                        .height = std::floor(height * 0.285),
                        .font = Font::FIGURES,
                        .size = std::floor(0.2 * height),
                        .align = Align::Centre,
                        .wraps = false,
                        .shrinks = true},
                       {});
}

}  // namespace

double SideTab::tabWidth() {
    return stretch() * tabHeight() * WIDTH / HEIGHT;
}

void SideTab::drawArt(ArtPiece& art, const char* symbol) {
    const double scale = scaleToHeight(symbol, tabHeight()), margin = SizeManager::i().black_offset / scale;
    Symbol tab = art.add(symbol, symbol, scale);
    Symbol ground = tab.child("ground"), sign = tab.child("sign");
    const Point middle = sign.box().centre();
    ground.setWidth(stretch() * ground.width() + margin);
    // Puts the ground's right edge at the margin beyond the origin: an edge at 5 with a margin of
    // 20 moves by 15. It is read after the widening, which may have moved it.
    ground.setX(ground.place().x - ground.box().right() + margin);
    // The sign shrinks on a narrow tab but is not enlarged on a wide one.
    sign.scale(std::min(1.0, stretch()));
    const Point moved = sign.box().centre();
    // Scaling can shift the centre, so it is measured again. The sign ends at its old height, with
    // its distance from the origin stretched like the ground.
    sign.setPlace({sign.place().x + stretch() * middle.x - moved.x, sign.place().y + middle.y - moved.y});
}

SideTab::SideTab(ArtPiece& art, const char* symbol, Callback<> press)
    : Button(std::move(press), {.pressed = HomeBar::touched()}), words(makeWords()) {
    add(art.make(symbol));
    // Negative, because the tab extends to the left of its origin.
    put(words, *this, {.centre = -0.49 * tabWidth(), .middle = 0.75 * tabHeight()});
}

}  // namespace tilvora
