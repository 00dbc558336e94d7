#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/Events.h"
#include "base/Single.h"
#include "framework/records/CommunityFriend.h"

namespace tilvora {

struct RestReply;

/// The friends who are online. Those who wait at a table are announced one after the other, until the player has
/// declined two. A link can name one to follow.
class FriendsOnline : public Owner, public EventSource, public Single<FriendsOnline> {
public:
    FriendsOnline() : Single("FriendsOnline") {}

    /// Tells of a friend who waits, or that there is none. A player whom a link names becomes a friend first.
    void startFriendsCall();
    /// The same for players who wait for friends in their own room, where one who does so, too, would never come.
    void lookFromTable();
    static constexpr EventType<CommunityFriend> FRIEND_WAITS{"friendWaits"};
    static constexpr EventType<> NOBODY_WAITS{"nobodyWaits"};
    /// Asks the player whether they want to join that friend.
    void ask(const CommunityFriend& one);
    /// The player does not want to join the friend who was asked about last, nor to hear of them for half an hour.
    void decline();
    /// Every 10 s and after an absence: a question that is still open closes when its friend no longer waits.
    void reviewQuestion();
    void forgetPlayer();
    /// The service's new list. Answers whether the player hears of a friend who waits.
    bool updateUserFriends(const std::vector<CommunityFriend>& friends);
    /// The player has answered: another friend who waits has their turn. False when there is none.
    bool announceNext();
    /// Home closes, and the question with it: answers that are still to come are dropped.
    void leaveHome();
    /// Home opens: friends who were declined in the visit before are announced again.
    void beginVisit();

    std::string followID;  // the player whom a link names, by user id; "" without a link
    /// A link names a player who can be followed, and the question about them is still to come.
    bool isFollowing() const;
    const std::vector<CommunityFriend>& friends() const { return _friends; }

private:
    void onBefriended(RestReply& reply);
    void load();
    void onFriends(RestReply& reply);
    void tellNobody() { send(NOBODY_WAITS); }
    void take(const std::vector<CommunityFriend>& friends);
    bool isNews(const CommunityFriend& one) const;
    bool follow();
    bool announce(const CommunityFriend& one);
    bool onFollowFriendNotFound(const std::string& reason);

    std::vector<CommunityFriend> _friends;
    std::map<double, int64_t> _declined;  // in this visit, those who still wait, and when that was
    int _losses = 0;                      // answers lost in a row while the friend of a link is looked for
    std::string _befriended;              // the player of a link, who becomes a friend just now; or ""
    std::set<std::string> _newFriends;    // by links, in this visit
    double _asked = 0;                    // the friend whom the open question is about; or 0
};

}  // namespace tilvora
