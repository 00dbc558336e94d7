#pragma once

#include <set>
#include <string>

#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// Somebody whom the player has followed into a room hears of it, and the pages of both publish that friends have met.
class FriendsMeeting : public Owner {
public:
    void begin();

private:
    void forgetPlayer();
    void onFollowed(std::string& membershipID);
    void tellFriend(const std::string& membershipID);
    void onProfile(RestReply& reply);
    void onMeeting(std::string& membershipID);
    void onFriends(const std::string& membershipID, RestReply& reply);

    std::set<std::string> _met;  // by membership; each counts once
};

}  // namespace tilvora
