#pragma once

#include <string>

#include "base/GrowingPause.h"
#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Tells the game server that the player has left, until it has heard. A seat that it believes to be taken is counted
/// into the next game, and the player pays for it. What is lost with a connection is said on the next one; at home, and
/// after a logout, a connection is made for it. A game that has begun by then is paid, and goes on: the player reads
/// that they can come back to it. Only one that they have given up is left.
class Goodbye : public Owner {
public:
    explicit Goodbye(LogicManager& logic) : _logic(logic) {}

    /// The player leaves that session: says so on the open connection.
    void say(const std::string& token);
    /// The connection is lost: it is said on the next one.
    void saveUp(const std::string& token);
    /// Nothing else needs the channel: a connection is made for the goodbye.
    void sayAlone();
    /// A way into a room begins: the goodbye uses that connection.
    void makeWay();

    /// The session that the player has left, "" when the server knows.
    const std::string& token() const { return _token; }
    /// Says it again, for example because a login still lists that session.
    void repeat();
    /// A login has listed the sessions that are still open.
    void onLogin(const ServerMessage::Session& sessions);
    /// Ends another session of the player, in which no game runs.
    void end(const std::string& token);

    /// Called after each handshake. True when the connection serves only the goodbye.
    bool onConnected();
    /// True when the rest of the client need not hear the reply.
    bool takes(const ServerMessage& reply);
    /// The connection was made for the goodbye.
    bool isAlone() const { return _isAlone; }

private:
    /// Nobody else listens on the channel.
    bool hasChannel() const;
    void trySayingIt();
    void onHeard();
    /// The table has answered that a game has begun there, which is paid.
    void onGameFound();

    LogicManager& _logic;
    std::string _token;
    std::string _membershipID;  // whose session it is
    bool _isSure = false;       // that game is given up, or none runs there: the table need not be asked
    bool _isAlone = false;
    int _repeats = 0;            // without an answer, on this connection
    GrowingPause _pause{5, 15};  // seconds; a slow connection needs most of the first
    double _begunAt = 0;
};

}  // namespace tilvora
