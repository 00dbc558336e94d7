#pragma once

#include <map>
#include <string>

namespace tilvora {

class GameModel;

/// The robot players, who are accounts of their own, known by their memberships.
class Robots {
public:
    struct Robot {
        std::string displayName;
        int skill = 0;
        bool joined = false;  // sits at our table
    };

    explicit Robots(GameModel& game) : _game(game) {}

    /// Takes the robots that the configuration names.
    void initRobotsList();
    const std::map<std::string, Robot>& all() const { return _robots; }
    bool isRobot(const std::string& membershipID) const { return _robots.contains(membershipID); }
    /// Whether that robot sits at our table. Others are left out.
    void note(const std::string& membershipID, bool joined);

private:
    GameModel& _game;
    std::map<std::string, Robot> _robots;
};

}  // namespace tilvora
