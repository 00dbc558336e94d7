#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;
class LogicProtocol;

/// Out of the game, off the seat, out of the room: the player's own steps, and those of others.
class Leaving : public Owner {
public:
    explicit Leaving(LogicManager& logic) : _logic(logic) {}

    void leaveGame();
    void leaveTable();
    /// The next room follows by itself: see `NextRoom`.
    void leaveRoom();

    /// On a new connection: goes on with leaving the room. False when the player has not asked for that.
    bool goOn();
    /// Tells the server, also again, what the player wants to leave. When a game has begun meanwhile they would lose
    /// it: call `forget` instead.
    void tell();
    /// The player has asked for another room, and the server has not answered yet: messages about this room say nothing
    /// about the next.
    bool isRoomLeft() const;
    /// The player has stood up, and the server has not answered yet.
    bool isTableLeft() const;
    /// The player stays after all.
    void forget() { _wish = nullptr; }
    /// The player has missed too many turns: they are taken home, and read why.
    void throwOut();

    void handleLeaveGame(const ServerMessage& reply);
    void handleLeaveTable(const ServerMessage& reply);
    void handleLeaveRoom(const ServerMessage& reply);
    void handleTableRefused();
    void handleRoomRefused();

private:
    using Request = void (LogicProtocol::*)(const std::string& token);
    /// Asks the server, and soon makes a new connection if this one stays silent: the player should be out before the
    /// next game is paid. If it may have begun already, the server is asked about that first.
    void ask(Request request);
    void sayWish();
    void onNoAnswer();
    void enterNextRoom();

    LogicManager& _logic;
    Request _wish = nullptr;  // not answered yet
    std::string _token;       // of the session in which it was made
};

}  // namespace tilvora
