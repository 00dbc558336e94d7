#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Calendar.h"

namespace tilvora {

class Xml;

/// A player as the community service knows one: the self user, the others at the table, and who registers.
struct CommunityUser {
    double id = 0;  // not-a-number for a guest whose device has no number
    int32_t rank = 0, rankPercent = 0, gameSkill = 0;
    int32_t userBalance = 0;  // coins
    int32_t activatedBoosters = 0, activatedLottery = 0;
    std::string userName, displayName;
    std::optional<Date> joinDate;
    std::string avatarURL, location;
    std::string birthDay;  // of a registration only, in the service's own form
    std::string gender;    // "Male" or "Female"
    std::string countryCode;
    std::string memID;   // the membership: who the player is on the game channel
    int32_t roomId = 0;  // the player's own room; 0 or less: none yet
    int32_t totalGames = 0, totalWin = 0;
    int32_t playNowMinPref = 0, playNowMaxPref = 0;  // turn times that the player likes, in seconds
    int32_t lastPlayed = 0, lastWon = 0;             // games of the last 24 hours
    std::string userMD5;                             // shown to the game server at the login
    bool isVIP = false, isPaid = false;
    /// A game has ended, which the next profile will have counted.
    void countGame(bool isWon) {
        ++totalGames, ++lastPlayed;
        totalWin += isWon, lastWon += isWon;
    }
    const char* userType() const { return isVIP ? "V" : isPaid ? "B" : "N"; }

    // Of a registration only; name, password and mail address are ciphers by then.
    std::string email, password, timeZone;
};

/// What a finishing place in the running game would bring.
struct FutureSkill {
    std::string newSkill, newRank;
};

CommunityUser parseUserData(const Xml& playerInfo);
std::vector<FutureSkill> parsePlayersSkills(const Xml& list);
/// The bodies of a registration and of a change of the liked turn times.
Xml parseUserToXML(const CommunityUser& user);
Xml parseUserInfoToXML(const CommunityUser& user);

}  // namespace tilvora
