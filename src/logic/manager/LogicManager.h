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
#include "logic/manager/WayBack.h"
#include "logic/model/GameRequests.h"

namespace tilvora {

class LogicProtocol;

enum class ApplicationMode {
    INIT,    // not logged in on this connection
    READY,   // logged in: the server's messages are applied
    LOGOUT,  // the player is leaving: the server's messages are dropped
};

/// Stands between the game server and the models. Each subject on the way through a game has a class of its own, which
/// takes its messages.
class LogicManager final : public Owner, public EventSource, public Single<LogicManager>, public GameRequests {
public:
    LogicManager();
    ~LogicManager() override;

    /// Called once at the start, before the interface is loaded.
    void init();
    /// The configuration is known: robots, history and the game channel begin.
    void requiredLoaded();

    EnteringRoom entry{*this};        // the way into a room
    WayBack wayBack{*this};           // to a game that was left open
    RoomWatch watch{*this};           // gives up a room that does not open
    Seating seating{*this};           // a seat at its table, and a place in the game
    Leaving leaving{*this};           // out of the game, the seat and the room
    GoingHome home{*this};            // logout, the way home, and the resets
    Goodbye goodbye{*this};           // tells the server that the player has left, until it has heard
    Recovery recovery{*this};         // errors and reconnects
    TableSnapshots snapshots{*this};  // the whole state of a table, and the start of a game
    Turns turns{*this};               // from one turn to the next, and the end of a game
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
    /// On this connection the server has not told the state of a table yet.
    bool isBeforeTable() const;
    /// No game runs that the player could see.
    bool nonGameState() const;
    bool isGoingHome() const override { return home.isGoingHome; }
    /// When the player comes back from the background, home is shown.
    bool needToNavigateHomeWhenActivated = false;
    bool isHomeToCome() const { return needToNavigateHomeWhenActivated && !ScreenState::atHome(); }
    /// A game that ended in the background; the player reads of it at the return.
    bool hasWonWhileAway = false;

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
