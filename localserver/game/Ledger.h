#pragma once

#include <set>
#include <string>
#include <vector>

namespace tilvora::localserver {

class Accounts;
struct RoomType;

/// What games cost and bring: coins, skill and rank. Players are told by their memberships.
class Ledger {
public:
    explicit Ledger(Accounts& accounts) : _accounts(accounts) {}

    void onGameStarted(const RoomType& type, const std::vector<std::string>& players);
    /// From the winner to the last; "" is a robot.
    void onGameEnded(const RoomType& type, const std::vector<std::string>& places);
    /// Leaving a running game counts as the last of four places.
    void onGameLeft(const std::string& player);

private:
    void settle(const std::string& player, size_t place, int coins);

    Accounts& _accounts;
    std::set<std::string> _boosted;  // who play with a booster
};

}  // namespace tilvora::localserver
