#include "logic/manager/LonelyPlayer.h"

#include "base/Time.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void LonelyPlayer::checkLonelyPlayer() {
    const PlayerModel* self = models().table.selfPlayer();
    const bool isAlone = self && !self->playerInGame && self->playerIsActive && models().table.numberOfPlayers() <= 1;
    if (!isAlone) {
        time().cancel(this, &LonelyPlayer::onAloneForLong);
    } else if (!time().isArmed(this, &LonelyPlayer::onAloneForLong)) {
        time().after(BasicResourceManager::instance().configuration().showLonelyPopupAfter, this,
                     &LonelyPlayer::onAloneForLong);
    }
}

void LonelyPlayer::onAloneForLong() {
    if (ScreenState::inGame()) models().game.showPlayOtherRoomPopup(true);
}

void LonelyPlayer::addPracticeRobots() {
    int seat = 3;
    for (const std::string& robot : BasicResourceManager::instance().configuration().robotsGUIList) {
        if (seat < 2) break;
        _logic.echoes.activateRobot(robot, seat--);
    }
}

}  // namespace tilvora
