/*
 * Feeds a list of friends to FriendsOnline and checks which window the player gets, depending on
 * whom they wanted to follow.
 */
#include "base/Xml.h"
#include "logic/community/FriendsOnline.h"

#include <gtest/gtest.h>

#include "device/Desktop.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {
namespace {

TEST(FriendsOnlineTest, WhoWaitsIsAnnounced) {
    struct Listener : Owner {
        std::string told;
        void onWindow(GeneralModelEvent::WindowUpdate& window) {
            told = window.windowType + ":" + window.windowInfo.text + window.windowInfo.displayName;
        }
    } listener;
    // Stands before the first use of the single instances, which are taken down at the end while
    // it and the listener still exist.
    const ScriptedDesktop desktop;
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, &listener, &Listener::onWindow);
    CommunityManager::instance().userID = "12";
    HomePopups::instance();  // lets them ask
    // Ann and Bo are both online, though the service writes it once as TRUE and once as true.
    const std::vector<CommunityFriend> friends = parseFriendsDataObject(
        *parseXml("<FriendList><User><UserID>1</UserID><DisplayName>Ann</DisplayName><IsOnline>TRUE</IsOnline>"
                  "<PageLocation>-3</PageLocation></User><User><UserID>21</UserID><DisplayName>Bo</DisplayName>"
                  "<IsOnline>true</IsOnline><PageLocation>Game</PageLocation></User></FriendList>"));
    const struct {
        const char *follow, *told;
        // Whether a waiting friend was announced. It is false when the player only gets an answer
        // to the wish to follow someone.
        bool isTold;
    } cases[] = {{"", "friendIsOnlinePWF:Ann", true},
                 {"1", "friendIsOnlinePWF:Ann", true},
                 {"21", "tooltip:UI_pwf_follow2", false},
                 {"2", "tooltip:UI_pwf_follow2", false},  // not 12 and not 21
                 {"12", "selfFollowMe:UI_pwf_follow3", false}};
    for (const auto& c : cases) {
        FriendsOnline& online = FriendsOnline::instance();
        // Set anew in each case, because updateUserFriends empties it whatever the outcome.
        online.followID = c.follow;
        EXPECT_EQ(online.updateUserFriends(friends), c.isTold) << c.follow;
        EXPECT_EQ(listener.told, c.told) << c.follow;
        EXPECT_EQ(online.followID, "");
    }
    FriendsOnline& online = FriendsOnline::instance();
    online.followID = "21";
    // Announcing Ann must not use up the wish to follow Bo.
    online.ask(friends.front());  // the question has waited since before the link
    EXPECT_EQ(online.followID, "21") << "Bo is still looked for";
    Singles::takeDown();
}

}  // namespace
}  // namespace tilvora
