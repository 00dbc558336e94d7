#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/channel/ChannelSupervisor.h"

namespace tilvora {

class LogicManager;

/// What can go wrong between this client and the game server, who notices it, and what follows. Times are in seconds,
/// as the packaged configuration has them. "Asks for the table" means its whole state, as the server has it.
///
///     what goes wrong                   who notices         after     what follows
///
///     a connection does not open        TCPConnector        9         as if it had closed
///     it closes                         TCPConnector        at once   it is made again, see `nextServer`
///     ... and no server answers         TCPConnector        15 to 30  goes home, and asks where the servers are now;
///                                                                     a game that runs stays open
///     it is dead, but has not closed    the system          15 to 20  as if it had closed
///     ... and the system misses that    Recovery            up to 27  reconnects
///     a router refuses our key          BasicLogicProtocol  at once   as if it had closed, but the next one is tried
///     ... or the player                 Login               at once   the same, with what the community service says
///                                                                     of the player by now
///
///     a request has no answer           WaitSign            1.5       shows a sign, with words after 4
///     ...                               TCPConnector        12        reconnects
///     ... to enter a room               TCPConnector        15        the same
///     ... to leave game, seat or room   Leaving             4         reconnects; in the background goes home
///     ... for a seat or the next game   Seating             15        asks for the table, then for the place again
///     ... for a turn's end, new tiles   TurnReplies         7         asks for the table
///     ... for the table                 EnteringRoom        12        asks again; after 4 times reconnects
///     the table is refused              EnteringRoom        1         the same
///     a logout has no answer            GoingHome           2         goes home; `Goodbye` repeats it there
///
///     a turn or a countdown is over,
///     and the server says nothing       BasicLogicProtocol  4         reconnects
///     the program stood still           Recovery            3         asks for the table: a turn's time went on
///     a room does not open              RoomWatch           21        goes home, where the player reads why
///     a start can't find out whether
///     a game is still open              OpenSessionProbe    17        opens home all the same
///
///     the player comes back to a game
///     from the background               Activation          at once   asks for the table
///     ... and it does not come          Recovery            1         reconnects
///     the player stays away             Activation          150       logs out, unless their game is on a dead line;
///                                                                     home is shown at the return
///     the player is asked whether they
///     are still there, and says nothing Recovery            120       goes home; others get the seat
///
/// To reconnect is to make a new connection, first to the same router, then to the others. After four in a row that
/// have not brought the table the player is taken home, and reads why. Only what fails by itself counts: a return to
/// the game or a press on "Reload" takes none of the four.
class Recovery : public Owner, public ChannelSupervisor {
public:
    static constexpr int RECOVERY_RETRIES = 4;

    explicit Recovery(LogicManager& logic) : _logic(logic) {}

    /// Makes a new connection when the server no longer knows the session or the old connection. False for other
    /// refusals.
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
    /// The next connection goes to the router that the server directory has chosen.
    void useRouter();
    void handleRoomAccess(const ServerMessage& reply);

    void initiateReconnect() override;
    /// A second after a return to the table, which was asked for then.
    void onReturn();
    /// The player wishes the table anew.
    void reload();
    bool admitReconnect() override;
    void leaveRouter() override;
    void changeServer(NextServer next) override;
    bool admitToRoom() override;
    void resetTries();
    /// The player sees the table again: nothing more is told of the reconnect.
    void endReloadNotice();
    void cancelReconnects();
    /// As long as a table is shown: notices dead connections, and a program that stood still.
    void watchTable();

    /// The table's state was asked for because a move was refused.
    bool isViewAfterMoveError = false;

private:
    /// A followed friend is in no room, or in one that is closed to the player. In others a game with strangers would
    /// cost coins, so the player goes home and reads that there.
    void onFriendGone();
    /// Counts a reconnect. When no more are allowed in a row the player is taken home, and the answer is false.
    bool takeTry();
    /// For the player, which takes no try. A connection that is being made goes on: it succeeds or fails by itself.
    void renewConnection();
    /// Tells of it. False when the player is leaving.
    bool beginReconnect();
    void reconnectHere();
    void switchToOtherRouter();
    void onReloadNotice();
    void repeatReloadNotice();
    void watchForStandstills();
    void onBeat(double due);
    /// The connection may be dead while a game begins or a turn comes. Without an answer it is made anew.
    void checkConnection();
    void endIdleSession();

    LogicManager& _logic;
    int _reconnectRetries = 0;
    bool _triedCurrRouterAlready = false;  // and no state of a table has followed
};

}  // namespace tilvora
