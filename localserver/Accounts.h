#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "base/LocalStore.h"

namespace tilvora::localserver {

/// A player as both servers know one.
struct Account {
    int32_t id = 0;
    std::string userName, displayName, gender, birthday, avatar, country, joined;
    std::string membershipID, hash;  // what the player shows to the game server
    int32_t balance = 500;
    int32_t skill = 1, rank = 10, rankPercent = 20, score = 0;
    int32_t gamesPlayed = 0, gamesWon = 0;
    int32_t shortestTurn = 30, longestTurn = 120;  // seconds that the player likes
    int32_t roomID = 0, practiceRoomID = 0;        // the player's own
    std::string passwordDigest;
};

/// Where a player stands after a game.
struct Standing {
    int32_t skill = 1, rankPercent = 0;
};

/// The one answer to who a player is. Accounts are values: change a copy and save it.
class Accounts {
public:
    Accounts();

    /// Null when there is none. The pointers hold until the account is removed.
    const Account* withID(int id) const;
    const Account* named(std::string_view userName) const;
    const Account* member(std::string_view membershipID) const;

    /// A new one with ids, coins and rights of its own; the name must be free.
    const Account& open(Account account, std::string_view password);
    void save(const Account& account);
    void remove(int id);
    bool isPassword(const Account& account, std::string_view password) const;

    /// Players say now and then that they are there; who is silent for long is not.
    void noteHere(int id);
    bool isOnline(int id) const;

    static constexpr size_t PLACES = 4;
    /// What ending a game in each place would bring, from the first to the last.
    static std::array<Standing, PLACES> forecast(const Account& account);

private:
    LocalStore _store{"players"};
    std::map<int, Account> _accounts;
    std::map<int, double> _seen;
};

}  // namespace tilvora::localserver
