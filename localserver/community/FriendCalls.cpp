/*
 * Tells a player which friends are online and enters new friendships. Both handlers go through the
 * shared accounts, and both paths hold "@", so the server has made sure of a known player before
 * they dereference it.
 */
#include "localserver/community/FriendCalls.h"

#include "base/Loose.h"
#include "localserver/Accounts.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

// Any presence other than these two counts as being at home.
const char* placeOf(int presence) {
    return presence == Accounts::WAITS_FOR_FRIENDS ? "-3" : presence == 1 ? "game" : "home";
}

}  // namespace

std::vector<CallKind> FriendCalls::kinds() {
    const std::string users = "api/membership.ashx/users/";
    return {
        {"GET", users + "@/friendsonline", Headers::Token, [this](const Call& call) { return online(*call.player); }},
        {"POST", users + "@/friends", Headers::Service, [this](const Call& call) { return accept(call); }},
    };
}

std::string FriendCalls::online(const Account& player) const {
    Xml list("FriendList");
    for (const auto& [id, account] : _accounts.all()) {
        // Every account is looked at for each call, and only those that are both a friend and
        // online are listed, so the list may be empty.
        if (!Accounts::areFriends(player, account) || !_accounts.isOnline(id)) continue;
        list.add("User")
            .addText("UserID", toText(id))
            .addText("MembershipID", account.membershipID)
            .addText("DisplayName", account.displayName)
            .addText("IsOnline", "true")
            .addText("PageLocation", placeOf(_accounts.presence(id)))
            .addText("AvatarURL", account.avatar)
            .addText("GameSkill", toText(account.skill))
            .addText("playerRank", toText(account.rank))
            .addText("PlayerRankPercent", toText(account.rankPercent))
            .addText("joinDate", account.joined);
    }
    return list.write();
}

std::string FriendCalls::accept(const Call& call) {
    // The player who accepts comes from the checked path, and only the one who asked is read from
    // the body. The reply is that body again.
    _accounts.accept(call.player->id, toInt(call.body.child("Requestor").attribute("Id")));
    return call.body.write();
}

}  // namespace tilvora::localserver
