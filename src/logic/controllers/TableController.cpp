/*
 * Passes table actions on to the game logic, choosing the receiver by move kind or by whether the
 * player already sits.
 */
#include "logic/controllers/TableController.h"

#include "logic/controllers/ControllerContainer.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void TableController::play(const Move& move) {
    if (move.kind() == RACK_TO_TABLE || move.kind() == TABLE_TO_TABLE) logic().actions.play(move);
    // Runs for other move kinds too, and after the play.
    models().rack.updateGameButtons(RackModel::When::AtOnce);
}

void TableController::joinTableTriggered(int seat) {
    if (!models().table.isSelfPlayer()) return logic().seating.joinTable(seat);
    controllers().help.autoChooseRobot(seat);
}

}  // namespace tilvora
