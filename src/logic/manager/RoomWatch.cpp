/*
 * Runs one timer for the way into a room. watchForStuck() starts it and notStuck() cancels it. If
 * it runs out in the foreground, giveUpRoom() picks where the player lands.
 */
#include "logic/manager/RoomWatch.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"

namespace tilvora {

namespace {
constexpr double STUCK_ROOM = 21;  // seconds; the slowest way into a room takes less
}

void RoomWatch::watchForStuck() {
    time().restart(STUCK_ROOM, this, &RoomWatch::onStuckOnInitLoadingRoom);
}

void RoomWatch::notStuck() {
    time().cancel(this);
}

bool RoomWatch::isOnTheWay() const {
    return time().isArmed(this, &RoomWatch::onStuckOnInitLoadingRoom);
}

void RoomWatch::onStuckOnInitLoadingRoom() {
    track("StuckLoadingRoom_" + toText(ScreenState::isBackground));
    // In the background the timeout is only tracked, and the player stays where they are.
    if (!ScreenState::isBackground) giveUpRoom("UI_CheckInternet");
}

void RoomWatch::giveUpRoom(const char* reason) {
    // Other code can give up the room while the timer still runs. Left armed, it would do so a
    // second time.
    notStuck();
    if (ScreenState::inGame()) {
        _logic.home.askToLeave();
    } else if (_logic.probe.isUnderWay() || ScreenState::wasLastInGamePresenceInTheLast()) {
        return _logic.home.navigateToReferencePage();  // the game stays open, and the player reads that
    } else {
        _logic.home.logoutAndReset();
    }
    GeneralModel::instance().showWindow("tooltip", reason);
}

}  // namespace tilvora
