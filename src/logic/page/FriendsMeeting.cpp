#include "logic/page/FriendsMeeting.h"

#include "base/Time.h"
#include "framework/records/CommunityUser.h"
#include "logic/community/RESTProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/page/ActivityManager.h"

namespace tilvora {

void FriendsMeeting::begin() {
    logic().listen(LogicManagerEvent::FRIEND_FOLLOWED, this, &FriendsMeeting::onFollowed);
    logic().listen(LogicManagerEvent::FRIENDS_MEETING, this, &FriendsMeeting::onMeeting);
}

void FriendsMeeting::onFollowed(std::string& membershipID) {
    constexpr double TABLE_STANDS = 1;  // second
    time().restart(TABLE_STANDS, this, &FriendsMeeting::tellFriend, membershipID);
    onMeeting(membershipID);
}

void FriendsMeeting::tellFriend(const std::string& membershipID) {
    logic().echoes.publishFriendsMeetingEcho(membershipID);
}

/// What friends are called is the service's word: the page publishes it, and anybody in the room can send a message.
void FriendsMeeting::onMeeting(std::string& membershipID) {
    if (_met.insert(membershipID).second)
        rest().ask(RestCalls::USER_DATA, {membershipID}, this, &FriendsMeeting::onFriend);
}

void FriendsMeeting::onFriend(RestReply& reply) {
    if (reply.document) _activity.postFriendsMeeting(parseUserData(reply.document).displayName);
}

}  // namespace tilvora
