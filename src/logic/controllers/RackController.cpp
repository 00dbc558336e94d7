/*
 * Passes the rack's buttons and dropped tiles on to those who act on them. Tile moves and the end
 * of a turn go to the actions, sorting goes to the rack model, and automatic play starts directly
 * if it is free or through the paid help if it costs coins. Buttons arrive as events after
 * setView, whereas dropped tiles come in through play.
 */
#include "logic/controllers/RackController.h"

#include "logic/controllers/ControllerContainer.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void RackController::setView(EventSource& view) {
    view.listen(RackViewEvent::MELD_CLICKED, this, &RackController::onMeld);
    view.listen(RackViewEvent::GET_TILE_CLICKED, this, &RackController::onGetTile);
    view.listen(RackViewEvent::UNDO_CLICKED, this, &RackController::onUndo);
    view.listen(RackViewEvent::SORT_COLOR_CLICKED, this, &RackController::onSortColor);
    view.listen(RackViewEvent::SORT_NUMBER_CLICKED, this, &RackController::onSortNumber);
    view.listen(RackViewEvent::SINGLE_MOVE_CLICKED, this, &RackController::onSingleMove);
    view.listen(RackViewEvent::AUTO_MODE_CLICKED, this, &RackController::onAutoMode);
    view.listen(RackViewEvent::STOP_AUTO_MODE_CLICKED, this, &RackController::onStopAutoMode);
    view.listen(RackViewEvent::RESHUFFLE_CLICKED, this, &RackController::onReshuffle);
}

void RackController::play(const Move& move) {
    // Moves of another kind are not played here, but the buttons are refreshed for them too.
    if (move.kind() == RACK_TO_RACK || move.kind() == TABLE_TO_RACK) logic().actions.play(move);
    models().rack.updateGameButtons(RackModel::When::AtOnce);
}

void RackController::onMeld() {
    // Counted here and in onGetTile, the two ways to end a turn; undoing and sorting leave the
    // counter alone.
    ++models().rack.myTurnsCounter;
    logic().actions.meld();
}

void RackController::onGetTile() {
    ++models().rack.myTurnsCounter;
    logic().actions.getTileFromPool();
}

void RackController::onUndo() {
    logic().actions.undo();
}

void RackController::onSortColor(RackViewEvent::Sort& sort) {
    models().rack.sortByColor(sort.jokers);
}

void RackController::onSortNumber(RackViewEvent::Sort& sort) {
    models().rack.sortByNumber(sort.jokers);
}

void RackController::onSingleMove(RackViewEvent::AutoPlay& wish) {
    // A free wish skips the purchase. A paid one ends in the same call, made by PaidHelp after the
    // payment.
    if (wish.isFree) return logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::SingleMove);
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_SINGLE_MOVE});
}

void RackController::onAutoMode(RackViewEvent::AutoPlay& wish) {
    if (wish.isFree) return logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::Turns);
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
}

void RackController::onStopAutoMode() {
    logic().autoPlay.takeOver();
}

void RackController::onReshuffle() {
    // Checked before coins are spent; PaidHelp::help checks again, since the rack may change
    // during the payment.
    if (!models().rack.isAsDealt()) return;
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY});
}

}  // namespace tilvora
