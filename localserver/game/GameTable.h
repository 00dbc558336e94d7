#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>

#include "base/Owner.h"
#include "localserver/game/Game.h"

namespace tilvora::localserver {

/// How the games here go. Tests make them short and sure.
struct HouseRules {
    int countdown = 8;      // seconds before a game, once two have joined
    int turnSeconds = 0;    // 0: as the room wants it
    double robotPause = 2;  // seconds that a robot thinks
    int robots = 0;         // who sit down by themselves when somebody is alone
    uint64_t seed = 0;      // of the deals; 0 is another one each time
};

/// What a table asks of the house.
class TableHost {
public:
    virtual ~TableHost() = default;
    /// To everybody who looks at the table; `write` makes the message for each.
    virtual void tellAll(int roomID, const std::function<MethodObject(const std::string& viewerID)>& write) = 0;
    virtual void onGameStarted(int roomID, const std::vector<std::string>& memberships) = 0;
    virtual void onGameEnded(int roomID, const std::string& winner, const std::vector<std::string>& memberships) = 0;
    /// The membership of one more robot.
    virtual std::string robot(int number) = 0;
};

/// A room's table: its four seats, and the games that are played there, with their clock.
class GameTable : public Owner {
public:
    static constexpr int SEATS = 4;
    struct Seat {
        std::string playerID, membership;
        bool isRobot = false;
        bool hasJoined = false;  // the next game
    };

    GameTable(int roomID, int seats, int turnSeconds, TableHost& host, const HouseRules& rules);

    /// Of a running game; none otherwise.
    const std::optional<Game>& game() const { return _game; }
    int takenSeats() const;
    int seatOf(std::string_view playerID) const;  // 0: none
    bool isFree() const { return !_game && takenSeats() < _seatCount; }

    MethodObject view(std::string_view viewerID) const;

    /// False when somebody sits there.
    bool sit(const Seat& who, int seat);
    void joinGame(const std::string& playerID);
    /// With the seat; `methodName` is what the others hear.
    void leave(const std::string& playerID, std::string_view methodName, bool keepsSeat = false);

    void moveTile(const std::string& playerID, const std::string& moves);
    void getTile(const std::string& playerID);
    void meld(const std::string& playerID, const MethodObject& request);
    void reshuffle(const std::string& playerID);
    /// The messages that play this player's turn.
    std::vector<MethodObject> findNextTurn(const std::string& playerID) const;

private:
    using Write = std::function<void(MethodObject&, const std::string& viewerID)>;
    enum class After { NextTurn, Result };
    void finishTurn(std::string_view methodName, const Write& write, After after);
    void refuseMeld(const std::string& playerID, TurnFault fault);
    void startTurn();
    void onTurnTime();
    void playRobot();
    void countDown();
    void startGame();
    void endGame(const std::string& winner);
    void seatRobots();
    bool isTurnOf(const std::string& playerID) const { return _game && _game->current().id == playerID; }
    int secondsLeft() const;

    int _roomID, _seatCount, _turnSeconds;
    TableHost& _host;
    HouseRules _rules;
    Random _random;
    std::array<std::optional<Seat>, SEATS> _seats;
    std::optional<Game> _game;
    int _games = 0;
    double _deadline = 0;  // of the countdown or the turn, on the platform's clock; 0: none runs
    double _restUntil = 0;
};

MethodObject answer(std::string_view methodName);

}  // namespace tilvora::localserver
