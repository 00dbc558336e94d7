/*
 * Watches for a player who sits alone without a game, and runs one timer that brings robots in the
 * practice room and another that leads to the offer of a different room. Repeated checks leave a
 * running timer as it is, so they cannot postpone it; company or a game cancels both.
 */
#include "logic/manager/LonelyPlayer.h"

#include <utility>

#include "base/Time.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr double ROBOTS_ON_THEIR_WAY = 3;  // seconds; after that they have left, or were never asked
}

void LonelyPlayer::checkLonelyPlayer() {
    const PlayerModel* self = models().table.selfPlayer();
    const bool isAlone = self && !self->playerInGame && self->playerIsActive && models().table.numberOfPlayers() <= 1;
    // The flag is cleared even when the player is no longer alone, so an outdated offer cannot
    // show up at a later check.
    const bool isOfferDue = std::exchange(_isOfferDue, false);
    if (!isAlone) return time().cancel(this);
    if (isOfferDue) return models().game.showPlayOtherRoomPopup(true);
    const bool isPractice = models().game.room.catID == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
    if (isPractice && !time().isArmed(this, &LonelyPlayer::addPracticeRobots)) {
        time().after(ROBOTS_ON_THEIR_WAY, this, &LonelyPlayer::addPracticeRobots);
    }
    if (!time().isArmed(this, &LonelyPlayer::onAloneForLong)) {
        time().after(configuration().showLonelyPopupAfter, this, &LonelyPlayer::onAloneForLong);
    }
}

void LonelyPlayer::onAloneForLong() {
    _isOfferDue = ScreenState::inGame() && !ScreenState::isBG();
    if (_isOfferDue) _logic.getTableView();
}

void LonelyPlayer::addPracticeRobots() {
    int seat = 3;
    for (const std::string& robot : configuration().robotsGUIList) {
        // Seats 3 and 2 are filled, then the loop stops at 1: two robots at most, however long the
        // list.
        if (seat < 2) break;
        _logic.echoes.activateRobot(robot, seat--);
    }
}

}  // namespace tilvora
