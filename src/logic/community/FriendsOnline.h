#pragma once

#include <set>
#include <string>
#include <vector>

#include "base/Events.h"
#include "base/Single.h"
#include "framework/records/CommunityFriend.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

/// The friends who are online. Those who wait at a table are announced, once each, one after the other. A link can name
/// one to follow.
class FriendsOnline : public Owner, public EventSource, public Single<FriendsOnline> {
public:
    FriendsOnline() : Single("FriendsOnline") {}

    /// Announces a friend who waits, or tells that there is none. A player whom a link names becomes a friend first.
    void startFriendsCall();
    static constexpr EventType<> NOBODY_WAITS{"nobodyWaits"};
    void load();
    void forgetPlayer();
    /// Answers whether the player was told of one.
    bool updateUserFriends(const std::vector<CommunityFriend>& friends);
    /// The player has answered: another friend who waits has their turn. False when there is none.
    bool announceNext();
    /// Home closes, and the question with it: answers that are still to come are dropped.
    void leaveHome();
    /// A screen opens: in each visit home a friend who waits is announced once.
    void beginVisit();

    std::string followID;  // the player whom a link names, by user id; "" without a link
    /// That player may be followed, and it is not known yet whether they wait.
    bool isFollowing() const;
    /// The player is asked whether they want to join a friend.
    bool isAsking() const { return _isAsking; }
    const std::vector<CommunityFriend>& friends() const { return _friends; }

private:
    void befriend(const std::string& userID);
    void onFriends(RestReply& reply);
    void tellNobody() { send(NOBODY_WAITS); }
    void take(const std::vector<CommunityFriend>& friends);
    bool isNews(const CommunityFriend& one) const { return one.isReady() && !_announced.contains(one.id); }
    bool follow();
    bool announce(const CommunityFriend& one);
    bool onFollowFriendNotFound(const std::string& reason);

    std::vector<CommunityFriend> _friends;
    std::set<double> _announced;  // in this visit, those who still wait
    int _losses = 0;              // of lists in a row, on the way to a friend
    bool _isBefriending = false;
    bool _isAsking = false;
};

}  // namespace tilvora
