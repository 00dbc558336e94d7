#include <gmock/gmock.h>

#include "base/Files.h"
#include "logic/community/CommunityManager.h"
#include "logic/store/CampaignsDataManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

struct GiftsTest : testing::Test, TestClient {
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) { letters = *inbox.userReqArr; }
    void openInbox() {
        GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &GiftsTest::onInbox);
        letters.clear();
        wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
        desktop.clock().advance(1);
    }
    std::string have() const {
        const UserAccount& account = models().game.account;
        return toText(account.userBalance) + " coins, " + toText(account.activeBoosters) + " boosters";
    }
    std::vector<CommunityUserRequest> letters;
};

TEST_F(GiftsTest, AGiftOfOnePlayerArrivesAtAnother) {
    ASSERT_TRUE(goHome());
    const std::string ann = CommunityManager::instance().userID;
    end();
    files().removeStored("device-id");  // another guest
    ASSERT_TRUE(goHome());
    ASSERT_NE(CommunityManager::instance().userID, ann);
    wish(GeneralViewEvent::TYPE_UI_CREATE_USER_REQUEST, {{.rsvId = 98, .requestType = 2}, {ann}});
    const std::string bo = CommunityManager::instance().userID;
    desktop.clock().advance(1);
    end();
    files().store("device-id", servers.accounts.withID(toInt(ann))->userName.substr(0, 15));
    ASSERT_TRUE(goHome());
    openInbox();
    ASSERT_EQ(letters.size(), 4u);
    const auto gift = std::ranges::find(letters, toUint(bo), &CommunityUserRequest::friendUserId);
    ASSERT_NE(gift, letters.end());
    EXPECT_EQ(gift->friendFBUserID, bo);  // a gift back finds its way
    EXPECT_EQ(have(), "500 coins, 0 boosters");
    wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {*gift, "activated"});
    desktop.clock().advance(1);
    EXPECT_EQ(have(), "500 coins, 1 boosters");
    openInbox();
    EXPECT_EQ(letters.size(), 3u);
}

TEST_F(GiftsTest, AFriendWhoComesToATableIsAnnouncedWithinAMinute) {
    servers.community.mishap("userdailybonus", localserver::Mishap::refusal());  // its window would stand before
    ASSERT_TRUE(goHome());
    const int friendId = servers.accounts.open({.userName = "bo", .displayName = "Bo"}, "pw").id;
    const struct {
        int presence;
        const char* road;
    } cases[] = {{2, ""}, {-3, "friendIsOnlinePWF "}, {-3, ""}, {1, ""}, {-3, "friendIsOnlinePWF "}};
    desktop.clock().advance(5);
    for (const auto& c : cases) {
        servers.accounts.noteHere(friendId, c.presence);
        EXPECT_EQ(wait(60), c.road) << c.presence;
        if (*c.road) wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
    }
    // Two who come together: the second is announced when the player has answered for the first.
    servers.accounts.noteHere(friendId, 1);
    wait(60);
    for (const int one : {friendId, servers.accounts.open({.userName = "cem", .displayName = "Cem"}, "pw").id})
        servers.accounts.noteHere(one, -3);
    EXPECT_EQ(wait(120), "friendIsOnlinePWF ");
    wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
    EXPECT_EQ(wait(1), "friendIsOnlinePWF ");
    wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
    EXPECT_EQ(wait(60), "");
    // What comes too late for home is not said at a table.
    servers.accounts.noteHere(friendId, 1);
    wait(60);
    servers.accounts.noteHere(friendId, -3);
    servers.community.mishap("friendsonline", {.delay = 15});
    const int looks = callsTo("friendsonline");
    ASSERT_TRUE(waitFor(60, [&] { return callsTo("friendsonline") > looks; }));
    ASSERT_TRUE(enterRoom());
    EXPECT_THAT(wait(60), testing::Not(testing::HasSubstr("friendIsOnline")));
}

TEST_F(GiftsTest, AMissionCountsGamesAndIsCollectedOnce) {
    CampaignsDataManager* missions = nullptr;
    const auto state = [&] {
        openInbox();
        missions = &CampaignsDataManager::instance();
        return missions->getCampaignState(missions->userCampaigns().front());
    };
    ASSERT_TRUE(goHome());
    EXPECT_EQ(state(), CampaignsDataManager::STATE_FIRST);
    for (int games = 0; games < 3; ++games) {
        ASSERT_TRUE(enterRoom());
        ASSERT_TRUE(beginGame());
        if (games == 1) {
            // Before the service is asked, the device has counted.
            EXPECT_EQ(missions->getCounterFromCachByCampID(missions->userCampaigns().front().campaignID),
                      std::vector<int>{2});
        }
        ASSERT_TRUE(goHome());
    }
    ASSERT_EQ(state(), CampaignsDataManager::STATE_COLLECT);
    const int before = models().game.account.userBalance;
    const int mission = missions->userCampaigns().front().campaignID;
    for (int times = 0; times < 2; ++times) wish(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {mission});
    desktop.clock().advance(1);
    EXPECT_EQ(models().game.account.userBalance, before + 20);
    EXPECT_EQ(servers.accounts.all().begin()->second.balance, before + 20);
    EXPECT_EQ(state(), CampaignsDataManager::STATE_FIRST);
}

TEST_F(GiftsTest, CoinsCountOnceWhateverBringsThem) {
    const localserver::Mishap mishaps[] = {{.delay = 3}, {.cutAt = 0}, {.isSilent = true}};
    int coins = 500;
    for (const localserver::Mishap& mishap : mishaps) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(3);
        servers.community.mishap("collectdailybonus", mishap);
        wish(GeneralViewEvent::TYPE_DAILY_BONUS, {true});
        desktop.clock().advance(1);
        if (mishap.delay > 0) CommunityManager::instance().self.activateSelfUserProcess(true);
        desktop.clock().advance(30);
        EXPECT_EQ(have(), toText(coins += 25) + " coins, 0 boosters");
        end();
        desktop.clock().advance(25 * 60 * 60);
    }
}

TEST_F(GiftsTest, TimeSpentPlayingBringsGifts) {
    ASSERT_TRUE(goHome());
    using Wish = GeneralViewEvent::PlayTime;
    const struct {
        int seconds;
        localserver::Mishap mishap;
        const char *road, *have;
    } cases[] = {
        {299, {}, "tooltip:UI_CheckInternet ", "500 coins, 0 boosters"},
        {300, localserver::Mishap::refusal(), "tooltip:UI_CheckInternet ", "500 coins, 0 boosters"},
        {300, {}, "", "502 coins, 0 boosters"},
    };
    for (const auto& c : cases) {
        servers.community.mishap("TimerGift_Collect", c.mishap);
        // A finger is quick: the second press is none.
        for (int times = 0; times < 2; ++times) {
            wish(GeneralViewEvent::TYPE_UI_BONUS_COUNTDOWN,
                 Wish{.action = Wish::CollectCountdownBonus, .data = c.seconds, .collectingPrizeData = {.credits = 2}});
        }
        EXPECT_EQ(wait(0.4), c.road);
        EXPECT_EQ(have(), c.have);
        desktop.clock().advance(1);
    }
}

}  // namespace
}  // namespace tilvora
