/*
 * Shows on a row's button how far its answer has come, and takes single parts out of pieces of
 * art.
 */
#include "game/inbox/Answer.h"

#include "device/Tween.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

void addButton(ListRow& row, RowArt& art, const std::shared_ptr<Button>& button, Answer answer) {
    constexpr double DIM = 0.2;
    row.add(button);
    if (answer == Answer::None) return;
    button->setTouchable(false);
    button->setAlpha(DIM);
    if (answer == Answer::Awaited) return;
    const NodePtr tick = art.piece("done");
    const Rect box = button->boundsInParent();
    put(tick, row, {.right = box.right(), .middle = box.centre().y});
    tween(button, 0.5).to({.alpha = 0});
    // The place from `put` is kept as the goal; the tick then starts 40 units to the left and
    // springs back to it.
    const double place = tick->x();
    tick->setX(place - 40 * art.unit());
    tween(tick, 0.8).to({.x = place}).ease(Ease::ElasticOut);
}

NodePtr partOf(RowArt& art, const std::string& alias, const std::string& part) {
    const NodePtr all = art.piece(alias), one = all->child(part);
    // Taken off its parent, the part can join a row without the rest of the piece.
    one->detach();
    return one;
}

}  // namespace tilvora
