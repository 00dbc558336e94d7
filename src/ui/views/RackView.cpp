/*
 * Connects the rack to its controller and its model, and keeps track of auto mode. The model's
 * events each land in a virtual method, most of them empty here. Auto mode is set by startAutoMode
 * and cleared by endAutoMode or a passed turn, so an override of these must call the base.
 */
#include "ui/views/RackView.h"

#include "framework/Labels.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void RackView::setMVC() {
    controllers().rack.setView(*this);
    RackModel& rack = models().rack;
    rack.listen(RackModelEvent::GAME_START, this, &RackView::updateGameStart);
    rack.listen(RackModelEvent::GAME_END, this, &RackView::updateGameEnd);
    rack.listen(RackModelEvent::UPDATE_ALL, this, &RackView::updateAllProperties);
    rack.listen(RackModelEvent::GAME_BUTTONS_CHANGED, this, &RackView::updateGameButtons);
    rack.listen(RackModelEvent::PASS_TURN, this, &RackView::updatePassTurn);
    rack.listen(RackModelEvent::SET_TILES, this, &RackView::setTiles);
    rack.listen(RackModelEvent::TILES_ADDED, this, &RackView::updateTilesAdded);
    rack.listen(RackModelEvent::TILES_MOVE, this, &RackView::updateTilesMove);
    rack.listen(RackModelEvent::RESHUFFLE_BUYING_RESULT, this, &RackView::reshuffleBuyingResult);
    rack.listen(RackModelEvent::START_AUTO_MODE, this, &RackView::startAutoMode);
    rack.listen(RackModelEvent::END_AUTO_MODE, this, &RackView::endAutoMode);
}

void RackView::updatePassTurn(RackModelEvent::TurnPassed& turn) {
    // A turn passed in auto mode leaves the flag as it is; only endAutoMode or a turn without it
    // clears it.
    if (!turn.isAutoMode) _isAutoMode = false;
}

void RackView::startAutoMode(RackModelEvent::AutoMode& mode) {
    _isAutoMode = mode.success;
    if (!mode.success) track("_AutoMode_ERROR", LabelFrom::Ui);
}

}  // namespace tilvora
