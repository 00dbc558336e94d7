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
    std::string lastGames;                         // "won 1767225600000,lost 1767229200000": when each one ended
    int32_t shortestTurn = 30, longestTurn = 120;  // seconds that the player likes
    int32_t roomID = 0, practiceRoomID = 0;        // the player's own
    int32_t boosters = 0, lottery = 0;
    std::string friends;  // their ids, each followed by a comma

    double nextBonus = 0;                     // when a daily bonus is due, in milliseconds since 1970
    int32_t ladderGift = 1, ladderTime = 0;   // the next gift for playing, and the seconds that count for it
    std::map<std::string, int32_t> counters;  // "WinRoom_1": games won in rooms of category 1
    std::string passwordDigest;

    int32_t betterPackage = 0;  // offered after a payment that was broken off, in this run; 0 for none
    int32_t stake = 0;          // coins that were paid for the running game
    bool isBoosted = false;     // and a booster
    int32_t robots = 0;         // that play in it, when it costs something,
    int32_t robotStrength = 0;  // and how well

    int counted(const std::string& name) const {
        const auto found = counters.find(name);
        return found == counters.end() ? 0 : found->second;
    }
    /// Has the coins for an ordinary game, or plays one.
    bool canPlay() const;
    /// Players of the social network are told apart by the ending of their names.
    bool isGuest() const { return !userName.ends_with(SOCIAL_ENDING); }
    static constexpr std::string_view SOCIAL_ENDING = "_fb";
};

/// A moment as the service writes it: "2026-01-31T09:00:00".
std::string isoText(int64_t milliseconds);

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

    const std::map<int, Account>& all() const { return _accounts; }

    /// Whether `one` takes `other` for a friend.
    static bool areFriends(const Account& one, const Account& other);
    void accept(int one, int other);
    /// Each becomes a friend of the other.
    void befriend(int one, int other) {
        accept(one, other);
        accept(other, one);
    }

    /// Each device of a player says now and then where they are; one that is silent for long is off.
    void noteHere(int id, int presence, const std::string& device = "");
    bool isOnline(int id) const { return presence(id) != 0; }
    static constexpr int WAITS_FOR_FRIENDS = -3;
    /// 2 at home, 1 in a game, or WAITS_FOR_FRIENDS at a table where they may join; 0 when away. A table counts before
    /// home, where another device may have been left.
    int presence(int id) const;

    /// The player begins a game that costs something: its time counts for the ladder of gifts.
    void startPlaying(int id);
    void stopPlaying(int id);
    /// Seconds since the last gift, with the running game.
    int playTime(const Account& account) const;
    void restartPlayTime(Account& account);

    /// Those that ended in the last 24 hours.
    struct LastDay {
        int played = 0, won = 0;
    };
    static LastDay lastDay(const Account& account);
    static void noteGame(Account& account, bool isWon);

    static constexpr size_t PLACES = 4;
    /// What ending a game in each place would bring, from the first to the last. None loses anything: the results show
    /// no way back within a level.
    static std::array<Standing, PLACES> forecast(const Account& account);
    static Standing afterLeaving(const Account& account);

private:
    LocalStore _store{"players"};
    std::map<int, Account> _accounts;
    struct Seen {
        double at = 0;
        int presence = 0;
        bool isOld() const;
    };
    std::map<int, std::map<std::string, Seen>> _seen;  // each device of each player
    std::map<int, double> _playing;                    // since when, on the platform's clock
};

}  // namespace tilvora::localserver
