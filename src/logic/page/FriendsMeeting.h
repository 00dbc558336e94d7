#pragma once

#include <set>
#include <string>

#include "base/Owner.h"

namespace tilvora {

class ActivityManager;
struct RestReply;

/// A friend whom the player has followed into a room hears of it, and the pages of both tell that they have met.
class FriendsMeeting : public Owner {
public:
    explicit FriendsMeeting(ActivityManager& activity) : _activity(activity) {}
    void begin();

private:
    void onFollowed(std::string& membershipID);
    void tellFriend(const std::string& membershipID);
    void onMeeting(std::string& membershipID);
    void onFriend(RestReply& reply);

    ActivityManager& _activity;
    std::set<std::string> _met;  // by membership: each is told once
};

}  // namespace tilvora
