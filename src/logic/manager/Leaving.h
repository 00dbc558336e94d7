#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;
class LogicProtocol;

/// Out of the game, off the seat, out of the room: our own steps, and those of the others.
class Leaving : public Owner {
public:
    explicit Leaving(LogicManager& logic) : _logic(logic) {}

    void leaveGame();
    void leaveTable();
    /// The next room follows by itself: see `NextRoom`.
    void leaveRoom();

    /// On a new connection: true when the way leads out of the room.
    bool goOn();
    /// Tells the server, also again, what the player has wished for. They would lose a game that has begun meanwhile:
    /// `forget` the wish then.
    void tell();
    /// The player has wished for another room, and the server has not answered yet: news of this one is not for the
    /// next.
    bool isRoomLeft() const;
    /// The player has stood up, and the server has not answered yet.
    bool isTableLeft() const;
    /// The player stays after all.
    void forget() { _wish = nullptr; }
    /// The player has missed too many turns: home, with a word.
    void throwOut();

    void handleLeaveGame(const ServerMessage& reply);
    void handleLeaveTable(const ServerMessage& reply);
    void handleLeaveRoom(const ServerMessage& reply);
    void handleTableRefused();
    void handleRoomRefused();

private:
    using Request = void (LogicProtocol::*)(const std::string& token);
    /// Before the next game is paid: a silent line gives way to another one soon. Where it may have begun, the wish
    /// waits for that news.
    void ask(Request request);
    void onNoAnswer();
    void enterNextRoom();

    LogicManager& _logic;
    Request _wish = nullptr;  // not answered yet
    std::string _token;       // with which it was made
};

}  // namespace tilvora
