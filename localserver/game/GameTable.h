#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Random.h"
#include "framework/protocol/Refusal.h"
#include "localserver/RoomTypes.h"
#include "localserver/Rooms.h"
#include "localserver/game/Countdown.h"
#include "localserver/game/Game.h"
#include "localserver/game/HouseRules.h"
#include "localserver/game/TableRobots.h"
#include "localserver/game/TableSeats.h"
#include "localserver/game/TableTurns.h"

namespace tilvora::localserver {

/// What a table asks of the server.
class TableHost {
public:
    virtual ~TableHost() = default;
    /// To everybody who looks at the table; `write` makes the message for each of them.
    virtual void tellAll(int roomID, const std::function<ServerMessage(const std::string& viewerID)>& write) = 0;
    /// How the new game is played; robotStrength as for levelFor().
    struct Terms {
        int robotStrength = 0, turnSeconds = 0;
    };
    // People's memberships. Robots pay nothing and win nothing: their places are "".
    virtual Terms onGameStarted(int roomID, const std::vector<std::string>& players, int robots) = 0;
    virtual void onGameEnded(int roomID, const std::vector<std::string>& places) = 0;
    virtual void onGameLeft(int roomID, const std::string& player) = 0;
    /// Whether that player is still there, since without a connection they may have left, and has the coins for a game.
    virtual bool canPlay(int roomID, const std::string& playerID) = 0;
    /// A robot plays for the first time since that player has paid for it.
    virtual void onRobotPlays(int roomID, const std::string& buyer) = 0;
    /// The membership of one more robot.
    virtual std::string robot(int number) = 0;
    /// Whether more than one person is online, so that another one may come.
    virtual bool isCompanyHere() = 0;
    /// For the console: what a player just did.
    virtual void note(int roomID, const std::string& membership, const std::string& deed) = 0;
};

/// A good answer; its news are filled in.
inline ServerMessage answer(std::string_view methodName) {
    return {.methodName = std::string(methodName)};
}
inline ServerMessage refusalOf(std::string_view methodName, Refusal code) {
    return {.methodName = std::string(methodName), .isRefused = true, .refusal = {.code = code}};
}

/// A room's table: who sits down, joins and leaves. Behind it stand the countdown, the turns and the robots.
class GameTable {
public:
    GameTable(int roomID, const Rooms& rooms, TableHost& host, const HouseRules& rules);

    ServerMessage view(std::string_view viewerID) const;
    Refusal sit(const Seat& who, int number);
    Refusal joinGame(const std::string& playerID);
    /// Out of the game, off the seat or out of the room, as `methodName` says; everybody hears it under that name.
    void leave(const std::string& playerID, std::string_view methodName);

    /// The room as its owner wants it now.
    const HostedRoom& room() const;
    const RoomType& type() const { return roomType(room().category); }
    int seatLimit() const { return std::min(room().mostPlayers, TableSeats::COUNT); }
    /// A person who comes now can sit down before the next game.
    bool isOpen() const { return !game && seats.kept() + robots.expected() < seatLimit(); }
    /// Seated or on the way to a seat.
    int people() const { return seats.people() + robots.expected(); }

    // For the rooms behind it.
    /// Takes players who are gone or can't pay out of the game that is about to begin.
    void forgetAbsent();
    void startGame();
    void endGame();
    void tellAll(const std::function<ServerMessage(const std::string& viewerID)>& write) {
        _host.tellAll(_roomID, write);
    }
    void tellAll(const ServerMessage& message) {
        tellAll([&](const std::string&) { return message; });
    }
    /// The seat's player is out of the running game. Answers whether it was their turn.
    bool takeOut(const Seat& seat);
    void note(const std::string& playerID, const std::string& deed);
    TableHost& host() { return _host; }
    const HouseRules& rules() const { return _rules; }
    int turnSeconds() const { return _turnSeconds; }

    Random random;
    TableSeats seats;
    std::optional<Game> game;  // the running one
    Countdown countdown{*this};
    TableTurns turns{*this};
    TableRobots robots{*this};

private:
    int _roomID;
    const Rooms& _rooms;
    TableHost& _host;
    HouseRules _rules;
    int _games = 0;
    int _turnSeconds = 0;  // of the running game; from the next one on there may be others
};

}  // namespace tilvora::localserver
