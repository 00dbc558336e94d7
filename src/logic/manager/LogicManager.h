#pragma once

#include <string>

#include "base/Single.h"
#include "framework/ScreenState.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/interface/WaitSign.h"
#include "logic/manager/AutoPlay.h"
#include "logic/manager/Echoes.h"
#include "logic/manager/EnteringRoom.h"
#include "logic/manager/GoingHome.h"
#include "logic/manager/Goodbye.h"
#include "logic/manager/Leaving.h"
#include "logic/manager/LogicManagerEvent.h"
#include "logic/manager/LonelyPlayer.h"
#include "logic/manager/OpenSessionProbe.h"
#include "logic/manager/PlayerActions.h"
#include "logic/manager/Recovery.h"
#include "logic/manager/RoomWatch.h"
#include "logic/manager/Seating.h"
#include "logic/manager/TableSnapshots.h"
#include "logic/manager/TurnReplies.h"
#include "logic/manager/Turns.h"
#include "logic/model/GameRequests.h"

namespace tilvora {

class LogicProtocol;

enum class ApplicationMode {
    INIT,    // not logged in on this connection
    READY,   // logged in: the server's messages are applied
    LOGOUT,  // the player is leaving: they are not
};

/// Between the game server and the models. Each subject of the way through a game has a room of its own here.
class LogicManager final : public Owner, public EventSource, public Single<LogicManager>, public GameRequests {
public:
    LogicManager();
    ~LogicManager() override;

    /// Called once, when the models' views can be bound.
    void init();
    /// The configuration is known: robots, history and the game channel begin.
    void requiredLoaded();

    EnteringRoom entry{*this};        // into a room
    RoomWatch watch{*this};           // ... which may not open
    Seating seating{*this};           // at its table, and into a game
    Leaving leaving{*this};           // out of them
    GoingHome home{*this};            // logout, the way home, and the resets
    Goodbye goodbye{*this};           // until the server has heard it
    Recovery recovery{*this};         // errors and reconnects
    TableSnapshots snapshots{*this};  // the whole state of a table, and a game's start
    Turns turns{*this};               // one turn to the next, and a game's end
    TurnReplies replies{*this};       // what happens in a turn
    PlayerActions actions{*this};
    AutoPlay autoPlay{*this};
    Echoes echoes{*this};
    LonelyPlayer lonely{*this};
    OpenSessionProbe probe{*this};

    /// Who plays, by the community login.
    std::string membershipID, userMD5;

    // Where the player stands with the game server. On each connection `mode` begins anew, and so does the game's
    // status.
    ApplicationMode mode = ApplicationMode::INIT;
    bool nonReadyState() const { return mode != ApplicationMode::READY; }
    bool isLeaving() const { return mode == ApplicationMode::LOGOUT; }
    bool isLoginDue() const;
    /// The server knows the player on this connection: rooms and tables can be asked for.
    bool isInSession() const;
    /// No table has been seen on this connection.
    bool isBeforeTable() const;
    /// No game runs that the player could see.
    bool nonGameState() const;
    bool isGoingHome() const override { return home.isGoingHome; }
    /// Home is shown at the next return to the front, unless it is there.
    bool needToNavigateHomeWhenActivated = false;
    bool isHomeToCome() const {
        return needToNavigateHomeWhenActivated && ScreenState::currentScreen() != ScreenState::SCREEN_HOME;
    }
    /// By a game that ended in the background; the player reads of it at the return.
    int coinsWonWhileAway = 0;

    LogicProtocol& protocol() const;

    void handleServerEvent(const ServerMessage& reply);

    // For the models.
    void initiateReconnect() override { recovery.initiateReconnect(); }
    void getTableView() override { entry.getTableView(); }
    void goToRoom(int roomID) override;
    void giveUpRoom(const char* reason) override { watch.giveUpRoom(reason); }
    void joinTable(int seat) override;
    void onScreen(const std::string& screen) override;
    void setFeedbackCount(int seconds) override;
    void navigateToReferencePage() override { home.navigateToReferencePage(); }
    void onRoomDataLoaded() override;
    void onOutOfCredits(const CommunityUserProduct& product, WhenShort then) override;
    void keepAlive() override;
    void saveSelfUserInfo() override;
    void loadPlayerProfileDataByPM(PlayerModel& player) override;

private:
    void protocolMessageReceived(ProtocolEvent& event);
    void handleServerError(const ServerMessage& reply);
    void onFirstUser();
    void onAnswerAwaited();

    WaitSign _waitSign;
};

inline LogicManager& logic() {
    return LogicManager::instance();
}

}  // namespace tilvora
