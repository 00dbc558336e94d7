#include "logic/community/FriendsOnline.h"

#include <algorithm>

#include "base/TextTools.h"
#include "framework/Labels.h"
#include "logic/community/CommunityManager.h"
#include "logic/general/GeneralModel.h"

namespace tilvora {

void FriendsOnline::load() {
    rest().ask(RestCalls::FRIENDS_ONLINE, {CommunityManager::instance().userID}, this, &FriendsOnline::onFriends);
}

void FriendsOnline::onFriends(RestReply& reply) {
    if (reply.document) updateUserFriends(parseFriendsDataObject(reply.document));
}

bool FriendsOnline::updateUserFriends(const std::vector<CommunityFriend>& friends) {
    _friends = friends;
    if (!followID.empty()) return follow();
    // The last of those who wait.
    const auto found = std::find_if(_friends.rbegin(), _friends.rend(), std::mem_fn(&CommunityFriend::isReady));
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
    const bool isFollowed = !followID.empty();
    track(isFollowed ? "pwf_friendIsOnlineFollow_true" : "pwf_friendIsOnline");
    followID.clear();
    GeneralModel::instance().showWindow("friendIsOnlinePWF", WindowInfo{.displayName = one.displayName,
                                                                        .memID = one.memID,
                                                                        .avatarURL = one.avatarURL,
                                                                        .isFollowMeFlow = isFollowed});
    return true;
}

bool FriendsOnline::onFollowFriendNotFound(const std::string& reason) {
    followID.clear();
    track("pwf_onFollowNotFound_" + reason);
    GeneralModel::instance().showWindow("tooltip", "UI_pwf_follow2");
    return false;
}

}  // namespace tilvora
