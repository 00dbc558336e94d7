/*
 * Connects to the game server to learn whether a game still runs, and sends the player back into
 * it or on to home. The check sets the stage, starts a time limit and connects. A reply with an
 * open game leads to a request for that game; a reply without one, or silence, ends in
 * onGamingCheckComplete(). Both ways out pass through cancel(), which stops the time limit.
 */
#include "logic/manager/OpenSessionProbe.h"

#include "base/Time.h"
#include "framework/Labels.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void OpenSessionProbe::checkOpenGamingSession() {
    _openSessionRoomId = "-1";
    // In the background nothing is asked: the stage stays Interrupted, and wasInterrupted()
    // reports it later.
    _stage = ScreenState::isBG() ? Stage::Interrupted : Stage::Asking;
    if (!isRunning()) return;
    _logic.goodbye.makeWay();
    time().restart(TIME_LIMIT, this, &OpenSessionProbe::onNoAnswer);
    TCPConnector::instance().connect(Way::ToGame);
}

void OpenSessionProbe::cancel() {
    _stage = Stage::None;
    time().cancel(this, &OpenSessionProbe::onNoAnswer);
}

bool OpenSessionProbe::interrupt() {
    // An interrupted probe still counts as under way, so a second call resets again and also
    // answers true.
    if (!isUnderWay()) return false;
    _logic.home.onlyReset();
    _logic.protocol().disconnect();
    _stage = Stage::Interrupted;
    return true;
}

void OpenSessionProbe::handleGamingSessionsCheck(const ServerMessage& reply) {
    models().game.updateNewSession(std::string(GameStatus::LOGIN), reply.session.token, reply.playerID);
    _logic.protocol().setSessionTimeout(reply.session.minutes);
    // The time limit is not stopped here: it goes on while the game is asked for.
    if (const auto open = _logic.wayBack.openGameOf(reply.session)) {
        _openSessionRoomId = open->roomID;
        return _logic.wayBack.askForGame(*open);
    }
    track("Logic_checkOpenSessionHandle_2");
    _logic.home.logout();
    onGamingCheckComplete();
    GeneralModel::instance().showWindow("tooltip", "UI_Notif_game_over_lose");
}

void OpenSessionProbe::leadBack() {
    cancel();
    // Set after cancel(), which puts the stage back to None.
    _stage = Stage::LeadingBack;
    _logic.protocol().disconnect();  // the way into the room makes its own connection
    _logic.mode = ApplicationMode::INIT;
    track("Logic_checkOpenSessionHandle_1");
    ui().prepareDMTOnOpenSession();  // which enters the room
}

void OpenSessionProbe::onNoAnswer() {
    onGamingCheckComplete();
    GeneralModel::instance().showWindow("tooltip", "UI_GameRunsOn");
}

void OpenSessionProbe::onGamingCheckComplete() {
    // Comes before the event, so that its listeners find the probe no longer under way.
    cancel();
    _logic.protocol().disconnect();
    _logic.mode = ApplicationMode::INIT;
    _logic.send(LogicManagerEvent::GAME_SESSION_CHECKED);
    _logic.turns.awaitEnd();  // the game may have been won since the coins were told
    CommunityManager::instance().self.activateSelfUserProcess(true);
}

}  // namespace tilvora
