/*
 * Turns a list of "User" elements into friend records, in the order of the list. Plain fields are
 * copied through the table, while the shown name and the online state need conversions of their
 * own.
 */
#include "framework/records/CommunityFriend.h"

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/records/Conventions.h"

namespace tilvora {

namespace {

constexpr Field<CommunityFriend> FIELDS[] = {
    {"MembershipID", &CommunityFriend::memID},
    {"UserID", &CommunityFriend::id},
    {"PageLocation", &CommunityFriend::pageLocation},
    {"AvatarURL", &CommunityFriend::avatarURL},
};

}  // namespace

std::vector<CommunityFriend> parseFriendsDataObject(const Xml& list) {
    std::vector<CommunityFriend> friends;
    for (const Xml& item : list.children("User")) {
        CommunityFriend one = readFields(item, FIELDS);
        // The name passes through shownName, as in the other records that show one to the player,
        // so it is not in the table.
        one.displayName = shownName(item.child("DisplayName").text());
        one.isOnline = isTrue(item.child("IsOnline"));
        friends.push_back(std::move(one));
    }
    return friends;
}

}  // namespace tilvora
