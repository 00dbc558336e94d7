#include "logic/page/FriendsMeeting.h"

#include <algorithm>

#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/records/CommunityFriend.h"
#include "framework/records/CommunityUser.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/page/ActivityManager.h"

namespace tilvora {

namespace {

void publish(const std::string& friendName) {
    track("coffee_friendWaiting2");
    ActivityManager::instance().postFriendsMeeting(friendName);
}

}  // namespace

void FriendsMeeting::begin() {
    logic().listen(LogicManagerEvent::FRIEND_FOLLOWED, this, &FriendsMeeting::onFollowed);
    logic().listen(LogicManagerEvent::FRIENDS_MEETING, this, &FriendsMeeting::onMeeting);
    CommunityManager::instance().listen(CommunityManager::PLAYER_LEFT, this, &FriendsMeeting::forgetPlayer);
}

/// What is still on its way would be told of the next player.
void FriendsMeeting::forgetPlayer() {
    endStarted();
    _met.clear();
    begin();
}

void FriendsMeeting::onFollowed(std::string& membershipID) {
    constexpr double TABLE_STANDS = 1;  // second
    time().restart(TABLE_STANDS, this, &FriendsMeeting::tellFriend, membershipID);
    if (_met.insert(membershipID).second)
        rest().ask(RestCalls::USER_DATA, {membershipID}, this, &FriendsMeeting::onProfile);
}

void FriendsMeeting::tellFriend(const std::string& membershipID) {
    logic().echoes.publishFriendsMeetingEcho(membershipID);
}

void FriendsMeeting::onProfile(RestReply& reply) {
    if (reply.document) publish(parseUserData(reply.document).displayName);
}

/// Anybody in the room can say that, and under any name: what counts is whom the service knows as a friend.
void FriendsMeeting::onMeeting(std::string& membershipID) {
    constexpr size_t MOST = 50;  // in one login; each is a question to the service
    if (_met.size() < MOST && _met.insert(membershipID).second)
        rest().ask(RestCalls::FRIENDS_ONLINE, {CommunityManager::instance().userID},
                   {this, &FriendsMeeting::onFriends, membershipID});
}

void FriendsMeeting::onFriends(const std::string& membershipID, RestReply& reply) {
    const std::vector<CommunityFriend> friends = parseFriendsDataObject(reply.document);
    const auto found = std::ranges::find(friends, membershipID, &CommunityFriend::memID);
    if (found != friends.end()) publish(found->displayName);
}

}  // namespace tilvora
