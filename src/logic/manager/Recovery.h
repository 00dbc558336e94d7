#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/channel/ChannelSupervisor.h"

namespace tilvora {

class LogicManager;

/// What goes wrong on the game channel, and how it goes on. Times are seconds, as the packaged configuration has them.
///
///     what                           who notices         after             then
///     a connection does not open     TCPConnector        9                 as if it had closed
///     it closes                      TCPConnector        at once           made again, see `nextServer`; else home,
///                                                                          and a game stays open
///     a router takes no key of ours  BasicLogicProtocol  at once           as if it had closed
///     the line dies without a word   the system          15 to 20        as if it had closed
///     ... and it does not notice     Recovery            up to 27        reconnect
///     a request has no answer        WaitSign            1.5               a sign for the player, with words after 4
///     ...                            TCPConnector        12                reconnect
///     a wish to leave has no answer  Leaving             4                 reconnect; in the background, home
///     the end of a turn, or another
///     rack, is asked for in vain     TurnReplies         7                 the table is looked at again
///     a turn or a countdown is over  BasicLogicProtocol  its time and 4    reconnect
///     a table view does not come     EnteringRoom        12                asked for 4 times, then reconnect
///     ... is refused                 EnteringRoom        1                 the same
///     the program stood still        Recovery            3                 the table is asked for: turns end earlier
///                                                                          than late news says
///     a room does not open           RoomWatch           21                home, with a word
///     the player does not come back  Activation          150               logged out; home at the return
///
/// Four reconnects in a row without a view of the table between them are allowed: the current router again, then the
/// others. After that the player is taken home, and reads why.
class Recovery : public Owner, public ChannelSupervisor {
public:
    static constexpr int RECOVERY_RETRIES = 4;

    explicit Recovery(LogicManager& logic) : _logic(logic) {}

    /// When the server does not know the session or the connection any more. Answers whether that was it.
    bool restoreSession(const ServerMessage& reply);
    void handleLoginError(const ServerMessage& reply);
    void handleJoinRoomError(const ServerMessage& reply);
    void handleRoomAccessError();
    /// Takes the player home, where they read why.
    void giveUp();
    void protocolCriticalError(ProtocolEvent& event);
    void onCriticalIncident();
    void protocolHandshakeComplete(ProtocolEvent& event);
    void sessionTimeout(ProtocolEvent& event);
    void handleAdminReconnect(const ServerMessage& message);
    void handleRoomAccess(const ServerMessage& reply);

    void initiateReconnect() override;
    bool admitReconnect() override;
    void leaveRouter() override;
    void changeServer(NextServer next) override;
    bool admitToRoom() override;
    void resetTries();
    /// The player sees the table again: nothing more is told of the reconnect.
    void endReloadNotice();
    void cancelReconnects();
    /// As long as one is shown.
    void watchTable();

    /// A refused move asked for the next view of the table.
    bool isViewAfterMoveError = false;

private:
    /// One of the few in a row. After the last one the player is taken home, and the answer is false.
    bool takeTry();
    void switchToOtherRouter();
    void onReloadNotice();
    void repeatReloadNotice();
    void watchForStandstills();
    void onBeat(double due);
    /// A game may begin or a turn come, and the line be dead: without an answer the connection is made anew.
    void checkLine();

    LogicManager& _logic;
    int _reconnectRetries = 0;
    bool _triedCurrRouterAlready = false;  // and no view of the table has followed
};

}  // namespace tilvora
