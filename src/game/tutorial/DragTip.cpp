/*
 * Turns an alert window into a tip: the icon gives way to a header, and words, a tile and a hand
 * are added to the window's art. Each build() starts with the one it extends. What is added later
 * lies on top, so the hand comes after the tile.
 */
#include "game/tutorial/DragTip.h"

#include <algorithm>
#include <cmath>

#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/table/RackManager.h"

namespace tilvora {

void DragTip::build() {
    AlertWindow::build();
    art()->child("alert_icon")->setVisible(false);
    addHeader(text()->words());
}

double DragTip::addWords(const std::string& words) {
    const Rect box = body();
    const auto label = Label::make({.width = box.width,
                                    .height = 0.42 * box.height,
                                    .font = Font::FIGURES,
                                    .size = 72 * SizeManager::i().design_appScale(),
                                    .vertical = Vertical::Top,
                                    .shrinks = true,
                                    .readsMarkup = true},
                                   {words});
    label->setPosition({std::round(box.x), std::round(box.y + 0.06 * box.height)});
    art()->add(label);
    // Measured by the text, not by the label's height, so that what follows moves up under short
    // words. With a body at 100 that is 200 high, the label stands at 112; text reaching 50 down
    // in it gives 162.
    return label->y() + label->textBounds().bottom();
}

NodePtr DragTip::addHand() {
    const NodePtr hand = RackManager::i().makeHintPiece("stop_raster_hand1");
    if (!hand) return nullptr;
    hand->setTouchable(false);
    hand->setAlpha(0);
    art()->add(hand);
    // The hand is still invisible when the caller gets it and sets its position.
    tween(hand, 0.2).delay(0.4).to({.alpha = 1});
    return hand;
}

void BigTableDraggingTip::build() {
    DragTip::build();
    const double below = addWords("UI_TipBigTableDragging");
    const Point middle = body().centre();
    TileStock& stock = TilesContainer::i().stock;
    // Without the tiles' art the tip keeps its words, but shows neither tile nor hand.
    if (!stock.art.isReady()) return;
    const auto tile = stock.makeTile(tileOf(0, 7));
    tile->setTouchable(false);
    tile->setScale(1.5);
    const Size size{tile->width(), tile->height()};
    // A little above the middle, unless the words reach too far down. With the middle at 300, a
    // height of 100 and words down to 290, the top is 300 and not 280.
    const double top = std::max(middle.y - 0.2 * size.height, below + 0.1 * size.height);
    tile->setPosition({std::round(middle.x - size.width / 2), std::round(top)});
    art()->add(tile);
    if (const NodePtr hand = addHand())
        hand->setPosition({middle.x, tile->y() + size.height / 2 + 0.3 * hand->height()});
}

}  // namespace tilvora
