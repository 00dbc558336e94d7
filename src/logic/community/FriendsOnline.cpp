#include "logic/community/FriendsOnline.h"

#include <algorithm>
#include <utility>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/records/CommunityFriendship.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr double UP_TO_DATE = 10;  // seconds; the friend of an open question may have gone since

/// For friends, in the player's own room, and nobody has come.
bool isWaiting() {
    return ScreenState::inGame() && ScreenState::isPWFmode && models().table.numberOfPlayers() < 2;
}

}  // namespace

bool FriendsOnline::isFollowing() const {
    return !followID.empty() && followID != CommunityManager::instance().userID &&
           RoomTypesManager::instance().pwf_isActive;
}

void FriendsOnline::startFriendsCall() {
    if (!_befriended.empty()) return;
    const std::string& self = CommunityManager::instance().userID;
    constexpr size_t MOST = 10;  // in one visit: any web page can open links, as many as it likes
    const bool isEnough = _newFriends.size() >= MOST || _newFriends.contains(followID);
    if (followID.empty() || followID == self || isEnough) return load();
    _befriended = followID;
    // The other player is named as the one who asks, and this one has agreed: no consent is missing.
    rest().ask(RestCalls::REQUEST_FRIENDSHIP, {self}, this, &FriendsOnline::onBefriended,
               parseFriendshipToXML({.friendshipState = "Approved",
                                     .requestorID = toUint(followID),
                                     .requesteeID = toUint(self),
                                     .requestMessage = "pwf_2020_2"}));
}

void FriendsOnline::lookFromTable() {
    if (isWaiting()) startFriendsCall();
}

void FriendsOnline::onBefriended(RestReply& reply) {
    const std::string asked = std::exchange(_befriended, "");
    if (reply.document) _newFriends.insert(asked);
    if (asked != followID) return startFriendsCall();  // another link has come meanwhile
    reply.isUnsent ? onFriends(reply) : load();
}

void FriendsOnline::load() {
    rest().ask(RestCalls::FRIENDS_ONLINE, {CommunityManager::instance().userID}, this, &FriendsOnline::onFriends);
}

void FriendsOnline::onFriends(RestReply& reply) {
    constexpr int MOST_LOSSES = 4;
    constexpr double PAUSE = 3;  // seconds
    const bool isAtHome = ScreenState::atHome();
    if (ScreenState::isBG() || !(isAtHome || isWaiting())) return;  // the next visit home begins anew
    if (!_befriended.empty()) return;                               // the player of a link is not in this list yet
    const bool isFollowing = !followID.empty();
    if (reply.document) {
        _losses = 0;
        if (updateUserFriends(parseFriendsDataObject(reply.document))) return;
    } else if (isFollowing) {
        // The service need hear only once that the two are friends.
        const auto again = reply.isUnsent ? &FriendsOnline::startFriendsCall : &FriendsOnline::load;
        if (++_losses < MOST_LOSSES) return time().restart(PAUSE, this, again);
        _losses = 0;
        onFollowFriendNotFound("not_found1");
    } else if (_asked != 0) {
        // A device that wakes up has no network yet.
        return time().restart(PAUSE, this, &FriendsOnline::reviewQuestion);
    }
    if (!isAtHome) return;
    constexpr double EXPLAINED = 1.2;  // seconds; the player first reads why the friend can not be followed
    time().restart(isFollowing ? EXPLAINED : 0, this, &FriendsOnline::tellNobody);
}

void FriendsOnline::take(const std::vector<CommunityFriend>& friends) {
    _friends = friends;
    const auto hasGone = [&](double id) {
        const auto one = std::ranges::find(_friends, id, &CommunityFriend::id);
        return one == _friends.end() || !one->isReady();
    };
    constexpr int64_t NOT_NOW = 30 * 60 * 1000;  // ms
    const int64_t recent = wallClock() - NOT_NOW;
    std::erase_if(_declined, [&](const auto& one) { return hasGone(one.first) || one.second < recent; });
    if (_asked == 0 || !hasGone(_asked)) return;
    _asked = 0;
    GeneralModel::instance().showWindow("friendIsOnlinePWF");  // without a friend: closes it
}

bool FriendsOnline::isNews(const CommunityFriend& one) const {
    constexpr size_t ENOUGH = 2;  // players who decline so many have come for something else
    return one.isReady() && _declined.size() < ENOUGH && !_declined.contains(one.id);
}

bool FriendsOnline::announceNext() {
    for (const CommunityFriend& one : _friends) {
        if (isNews(one)) return announce(one);
    }
    return false;
}

void FriendsOnline::decline() {
    if (_asked != 0) _declined[std::exchange(_asked, 0)] = wallClock();
}

void FriendsOnline::reviewQuestion() {
    if (_asked == 0 || ScreenState::isBG()) return;
    if (!ScreenState::atHome() && !isWaiting()) return (void)(_asked = 0);  // somebody has come to the player's table
    load();
    time().restart(UP_TO_DATE, this, &FriendsOnline::reviewQuestion);
}

void FriendsOnline::leaveHome() {
    endStarted();
    _befriended.clear();
    _asked = 0;
    _losses = 0;
}

void FriendsOnline::beginVisit() {
    leaveHome();
    _declined.clear();
    std::erase_if(_newFriends, [&](const auto& one) { return one != followID; });
}

void FriendsOnline::forgetPlayer() {
    beginVisit();
    _newFriends.clear();
    _friends.clear();
}

bool FriendsOnline::updateUserFriends(const std::vector<CommunityFriend>& friends) {
    take(friends);
    if (followID == toText(_asked)) followID.clear();  // a link was opened twice
    if (!followID.empty()) return follow();
    if (_asked != 0) return true;  // the question stands
    // Of all who wait, the last in the list.
    const auto found =
        std::find_if(_friends.rbegin(), _friends.rend(), [&](const CommunityFriend& one) { return isNews(one); });
    return found != _friends.rend() && announce(*found);
}

bool FriendsOnline::follow() {
    if (followID == CommunityManager::instance().userID) {
        followID.clear();
        track("pwf_onFollowNotFound_self");
        GeneralModel::instance().showWindow("selfFollowMe", "UI_pwf_follow3");
        return false;
    }
    const auto found = std::ranges::find(_friends, followID, [](const CommunityFriend& one) { return toText(one.id); });
    if (found == _friends.end()) return onFollowFriendNotFound(_friends.empty() ? "not_found2" : "not_found3");
    if (found->isReady()) return announce(*found);
    const bool isPlaying = found->isOnline && equalsAnyCase(found->pageLocation, "game");
    return onFollowFriendNotFound(isPlaying ? "in_game" : "offline");
}

bool FriendsOnline::announce(const CommunityFriend& one) {
    ScreenState::inGame() ? ask(one) : send(FRIEND_WAITS, CommunityFriend(one));
    return true;
}

void FriendsOnline::ask(const CommunityFriend& one) {
    const bool isFollowed = followID == toText(one.id);  // else the friend of the link is still looked for
    track(isFollowed ? "pwf_friendIsOnlineFollow_true" : "pwf_friendIsOnline");
    if (isFollowed) followID.clear();
    _asked = one.id;
    time().restart(UP_TO_DATE, this, &FriendsOnline::reviewQuestion);
    GeneralModel::instance().showWindow("friendIsOnlinePWF",
                                        WindowInfo{.displayName = one.displayName, .memID = one.memID});
}

bool FriendsOnline::onFollowFriendNotFound(const std::string& reason) {
    followID.clear();
    track("pwf_onFollowNotFound_" + reason);
    GeneralModel::instance().showWindow("tooltip", "UI_pwf_follow2");
    return false;
}

}  // namespace tilvora
