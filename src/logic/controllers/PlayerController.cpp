/*
 * Answers a tap on a seat's panel: an empty seat is passed to the table controller for joining, a
 * taken one updates its info popup.
 */
#include "logic/controllers/PlayerController.h"

#include "logic/controllers/ControllerContainer.h"
#include "logic/controllers/PlayerViewEvent.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void PlayerController::setStarView(EventSource& panel) {
    panel.listen(PlayerViewEvent::INFO_CLICKED, this, &PlayerController::infoClicked);
}

void PlayerController::infoClicked() {
    // Looked up at each tap, so no pointer to a model is kept.
    PlayerModel* seat = models().table.getPlayerModelByID(_id);
    if (!seat) return;
    if (seat->playerID.empty()) {
        controllers().table.joinTableTriggered(seat->seatNumber());
    } else {
        seat->updateInfoPopup();
    }
}

}  // namespace tilvora
