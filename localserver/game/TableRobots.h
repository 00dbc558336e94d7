#pragma once

#include <set>
#include <string>

#include "base/Owner.h"
#include "framework/protocol/Refusal.h"
#include "localserver/robots/Robot.h"

namespace tilvora::localserver {

class GameTable;

/// The server's robots at one table. They come when a person waits alone in a public room, make room for people
/// unless somebody has paid for them, and lay their tiles one after another.
class TableRobots : public Owner {
public:
    explicit TableRobots(GameTable& table) : _table(table) {}

    /// A person has entered the room and will look for a seat. Until then no game begins, and a robot gives up its seat
    /// when there is none.
    void expect(const std::string& playerID);
    /// The person sits, or has gone again.
    void arrived(const std::string& playerID) { _expected.erase(playerID); }
    /// As many of them as can find a seat; others only watch.
    int expected() const;

    /// Sends for robots or lets them go, after a change at the table.
    void review();
    /// A player asked for the robot of that number, and may have paid for it: `buyer` is their membership then.
    Refusal seat(int robot, int number, const std::string& buyer = "");
    void onGameStarted(int strength) { _strength = strength; }
    void onGameEnded();

    void playTurn();
    void stopTurn();
    /// What to do in the running turn, also when it is a person's.
    RobotTurn think(const RobotLevel& level);
    /// How well they play at this table.
    RobotLevel level() const;

private:
    void onLate(const std::string& playerID);
    void makeRoom();
    /// Whether somebody waits alone in a room where robots come unasked.
    bool areWanted() const;
    void come();
    void rejoin();
    void goOn();
    void onStep();

    GameTable& _table;
    int _strength = 0;                // of the robots in the running game
    std::set<std::string> _expected;  // people on their way to a seat, and those who wait for a game's end
    RobotTurn _turn{.table = Matrix::table()};
    size_t _done = 0;  // steps of it
};

}  // namespace tilvora::localserver
