/*
 * Converts players between the service's XML and CommunityUser. Reading a profile, registering and
 * changing preferences have separate tables, since their element names and their choice of members
 * differ. A profile needs two more steps after the table, for the shown name and the join date.
 * The writers send just the members their table lists.
 */
#include "framework/records/CommunityUser.h"

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/records/Conventions.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUser> PLAYER_INFO[] = {
    {"UserID", &CommunityUser::id},
    {"PlayerRank", &CommunityUser::rank},
    {"PlayerRankPercent", &CommunityUser::rankPercent},
    {"PlayerSkill", &CommunityUser::gameSkill},
    {"UserBalance", &CommunityUser::userBalance},
    {"ActivatedBoosters", &CommunityUser::activatedBoosters},
    {"ActivatedLottery", &CommunityUser::activatedLottery},
    {"Username", &CommunityUser::userName},
    {"DisplayName", &CommunityUser::displayName},
    {"AvatarUrl", &CommunityUser::avatarURL},
    {"Location", &CommunityUser::location},
    {"Gender", &CommunityUser::gender},
    {"CountryCode", &CommunityUser::countryCode},
    {"MembershipID", &CommunityUser::memID},
    {"RoomID", &CommunityUser::roomId},
    {"TotalGamesPlayed", &CommunityUser::totalGames},
    {"TotalGamesWon", &CommunityUser::totalWin},
    {"PlayNowMinPref", &CommunityUser::playNowMinPref},
    {"PlayNowMaxPref", &CommunityUser::playNowMaxPref},
    {"MD5", &CommunityUser::userMD5},
    {"ListGamesPlayed", &CommunityUser::lastPlayed},
    {"ListGamesWon", &CommunityUser::lastWon},
    {"IsVip", &CommunityUser::isVIP},
    {"IsPaid", &CommunityUser::isPaid},
};

// Names differ from those of a profile: the id is "Id" instead of "UserID", and the picture
// "AvatarURL" instead of "AvatarUrl". "Location" takes the countryCode here, whereas in a profile
// it fills location. The last three go into a nested "Settings" element.
constexpr Field<CommunityUser> REGISTRATION[] = {
    {"Username", &CommunityUser::userName},
    {"DisplayName", &CommunityUser::displayName},
    {"Gender", &CommunityUser::gender},
    {"Birthday", &CommunityUser::birthDay},
    {"Id", &CommunityUser::id},
    {"AvatarURL", &CommunityUser::avatarURL},
    {"Location", &CommunityUser::countryCode},
    {"Settings/Email", &CommunityUser::email},
    {"Settings/Password", &CommunityUser::password},
    {"Settings/TimeZone", &CommunityUser::timeZone},
};

// Kept to the two turn times, so that saving them sends no other part of the profile.
constexpr Field<CommunityUser> PREFERENCES[] = {
    {"PlayNowMaxPref", &CommunityUser::playNowMaxPref},
    {"PlayNowMinPref", &CommunityUser::playNowMinPref},
};

}  // namespace

CommunityUser parseUserData(const Xml& playerInfo) {
    CommunityUser user = readFields(playerInfo, PLAYER_INFO);
    user.displayName = shownName(user.displayName);
    // Read apart from the table, because the text has to become an optional Date.
    user.joinDate = dayOf(playerInfo.child("JoinDate").text());
    return user;
}

std::vector<FutureSkill> parsePlayersSkills(const Xml& list) {
    std::vector<FutureSkill> skills;
    for (const Xml& item : list.children("PlayerSkillRank")) {
        // The values are matched to FutureSkill by position. Both are strings, so a swap would
        // compile without a word and exchange skill and rank.
        skills.push_back({item.child("NewSkill").text(), item.child("NewRank").text()});
    }
    return skills;
}

Xml parseUserToXML(const CommunityUser& user) {
    Xml xml("User");
    writeFields(xml, user, REGISTRATION);
    return xml;
}

// The root has the name of the profile, but of the user only the liked turn times are written.
Xml parseUserInfoToXML(const CommunityUser& user) {
    Xml xml("PlayerInfo");
    writeFields(xml, user, PREFERENCES);
    return xml;
}

}  // namespace tilvora
