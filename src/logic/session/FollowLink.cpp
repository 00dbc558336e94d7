#include "logic/session/FollowLink.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void FollowLink::initBranch() {
    services().deepLinks->start({this, &FollowLink::onLink});
}

void FollowLink::onLink(std::string& parameters) {
    const std::optional<Json> link = parseJson(parameters);
    if (!link) {
        track("pwf_branch_succ_err1_0");
        return (void)track("pwf_branch_succ_err1_noJson");
    }
    if (const std::string error = (*link)["error"].text(); !error.empty()) track("pwf_branch_fail_failed-" + error);
    const std::string id = (*link)["FollowMe"].text();
    if (!(*link)["+clicked_branch_link"].flag()) return;
    if (id != toText(toUint(id))) return;  // the service would take it for somebody else's number
    if (CommunityManager::instance().userID.empty()) newPlayersFriend = id;
    FriendsOnline::instance().followID = id;
    track("pwf_branch_succ_deepFollow1");
    // On any other screen the player hears of the friend once home is shown.
    if (ScreenState::inGame() && !models().game.isPrivateRoom())
        GeneralModel::instance().showWindow("tooltip", "UI_pwf_flow1");
    FriendsOnline::instance().lookFromTable();
    if (!ScreenState::atHome()) return;
    track("pwf_branch_succ_deepFollow2");
    HomePopups::instance().followFriend();
}

}  // namespace tilvora
