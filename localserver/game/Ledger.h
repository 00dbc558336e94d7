#pragma once

#include <optional>
#include <string>
#include <vector>

namespace tilvora::localserver {

class Accounts;
struct RoomType;

/// What games cost and bring: coins, skill and rank. Players are told by their memberships.
class Ledger {
public:
    /// Gives back what was paid for games that ended with the server.
    explicit Ledger(Accounts& accounts);

    /// Answers how well the robots play in it.
    int onGameStarted(const RoomType& type, const std::vector<std::string>& players, int robots);
    /// From the winner to the last; "" is a robot.
    void onGameEnded(const RoomType& type, const std::vector<std::string>& places);
    /// Leaving a running game takes some of the way to the next level.
    void onGameLeft(const RoomType& type, const std::string& player);

    /// Robots that the player has bought for rooms of that kind, and that have not played yet.
    int robots(const RoomType& type, const std::string& player) const;
    void onRobotPlays(const RoomType& type, const std::string& player);

    /// Against robots: rises with games that are won, and falls with those that are lost. Each kind of rooms has its
    /// own: cheap games that somebody loses on purpose make it no easier to win the expensive ones.
    int strength(const RoomType& type, const std::string& player) const;

private:
    void settle(const RoomType& type, const std::string& player, std::optional<size_t> place);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
