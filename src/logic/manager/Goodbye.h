#pragma once

#include <string>
#include <vector>

#include "base/GrowingPause.h"
#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Tells the game server that the player has left, until it has heard. A seat that it believes to be taken is counted
/// into the next game, and the player pays for it. What is lost with a connection is said on the next one; at home, and
/// after a logout, a connection is made for it.
class Goodbye : public Owner {
public:
    explicit Goodbye(LogicManager& logic) : _logic(logic) {}

    void say(const std::string& token);
    /// Nothing else needs the channel: a connection is made for the goodbye.
    void sayAlone();
    /// The connection of who had joined the next game was lost, and only the server knows whether it has begun: then
    /// the player can come back to it, and reads that.
    void sayUnlessPlaying(const std::string& token);
    /// A way into a room begins: the goodbye goes along.
    void makeWay();

    /// The session that the player has left, "" when the server knows.
    const std::string& token() const { return _token; }
    /// A login still lists that session.
    void repeat();
    /// These have games that run.
    void onLogin(const std::vector<std::string>& openTokens);

    /// Called after each handshake. True when the connection serves only the goodbye.
    bool onConnected();
    /// True when the rest of the client need not hear the reply.
    bool takes(const ServerMessage& reply);
    /// The connection was made for the goodbye.
    bool isAlone() const { return _isAlone; }

private:
    bool mayPlay() const { return !_playing.membershipID.empty(); }
    void trySayingIt();
    void onHeard();

    LogicManager& _logic;
    std::string _token;
    struct Player {
        std::string membershipID, userMD5;
    } _playing;  // who may be in a game of that session
    bool _isAlone = false;
    int _repeats = 0;  // without an answer, on this connection
    GrowingPause _pause{5};
    double _givenUpAt = 0;
};

}  // namespace tilvora
