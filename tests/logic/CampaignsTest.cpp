/*
 * Feeds lists of campaigns to the campaign manager as the service would send them, and checks
 * which are listed, how games are counted, when a campaign ends and which adverts a player gets. A
 * list passes through take(), which parses it and hands it over; listed() then reads back titles
 * and counters. The manager is shared and keeps what it learns from one list to the next, so
 * several tables and sequences here depend on their order. What the service tells may lag behind
 * the device, and the tests fix which of the two wins.
 */
#include <gtest/gtest.h>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/Xml.h"
#include "framework/RoomTypesManager.h"
#include "logic/model/CampaignsDataManager.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

/// One campaign of the service; `conditions` and `counters` are elements like "<WinRoom_14>1</WinRoom_14>".
std::string campaign(const std::string& title, const std::string& conditions = "", const std::string& counters = "",
                     int minutes = 60, const std::string& more = "<FirstSeenDate>1</FirstSeenDate>") {
    // Numbers run from 1 to 9, then 0, then start again, across all tests. Up to ten campaigns
    // made in a row therefore have different numbers, but later ones meet numbers that were used
    // before.
    static int id = 0;
    return "<Campaign CampaignID=\"" + std::to_string(++id % 10) + "\"><Title>" + title + "</Title><MinToExpire>" +
           std::to_string(minutes) + "</MinToExpire>" + more + "<ConditionsList><ShowEveryXDays>0</ShowEveryXDays>" +
           conditions + "</ConditionsList><PlayRoom>" + counters + "</PlayRoom></Campaign>";
}

struct CampaignsTest : ModelTest {
    CampaignsTest() {
        // With "all" no campaign is left out for its number; otherwise only the numbers in a list
        // like "12,34" are let through.
        serve("all");
        missions().init("ann", "1");
    }
    static CampaignsDataManager& missions() { return CampaignsDataManager::instance(); }
    static void serve(const std::string& campaigns) {
        Xml content("content");
        content.add("general").addText("activeCampaigns", campaigns);
        RoomTypesManager::instance().setRoomTypesXML(content);
    }
    static void take(const std::string& campaigns) {
        missions().setCampaigns(
            parseUserCampaignsObject(*parseXml("<CampaignsData>" + campaigns + "</CampaignsData>")));
    }
    /// "PlayRoom 1 of 3": what is listed, with the games that this device knows of.
    static std::string listed() {
        std::string list;
        for (const auto& one : missions().userCampaigns()) {
            list += one.title;
            const std::vector<int> games = missions().getCounterFromCachByCampID(one.campaignID);
            // Counters and rooms are matched by position, so both must keep the same order. A
            // campaign without counters shows only its title.
            for (size_t i = 0; i < games.size(); ++i)
                list += " " + std::to_string(games[i]) + " of " + std::to_string(one.rooms[i].target);
            list += "|";
        }
        return list;
    }
};

TEST_F(CampaignsTest, OnlyWhatCanBePlayedHereIsListed) {
    const std::string seen = "<FirstSeenDate>1</FirstSeenDate>", hour = "<MinToExpireSpecialCampaign>60";
    const auto bought = [](int amount) {
        return "<UserData><PurchasesAmount_2>" + std::to_string(amount) + "</PurchasesAmount_2></UserData>";
    };
    // Room 9 can't be played here, and it takes the whole campaign with it although room 1 could
    // be. At 0 minutes a mission with 1 of 2 games is gone, while one with 2 of 2 stays. In
    // "playRoomPlusOne" the games of all rooms are added, 2 + 3 = 5, and it needs both its first
    // day and its own time limit. The gift that asks for 1 purchase is listed after 1, even at 0
    // minutes, but not after 2.
    const struct {
        std::string campaign, listed;
    } cases[] = {
        {campaign("WinRoom", "<WinRoom_14>1</WinRoom_14><WinRoom_8>2</WinRoom_8>"), "WinRoom 0 of 1 0 of 2|"},
        {campaign("WinRoom", "<WinRoom_15>1</WinRoom_15>"), ""},
        {campaign("WinRoom", "<WinRoom_1>1</WinRoom_1><WinRoom_9>2</WinRoom_9>"), ""},
        {campaign("PlayRoom", "<PlayRoom_1>2</PlayRoom_1>", "<PlayRoom_1>1</PlayRoom_1>", 0), ""},
        {campaign("PlayRoom", "<PlayRoom_1>2</PlayRoom_1>", "<PlayRoom_1>2</PlayRoom_1>", 0), "PlayRoom|"},
        {campaign("playRoomPlusOne", "", "<PlayRoom_1>2</PlayRoom_1><PlayRoom_7>3</PlayRoom_7>", 60,
                  seen + hour + "</MinToExpireSpecialCampaign>"),
         "PlayRoom 5 of 2|"},
        {campaign("playRoomPlusOne", "", "", 60, hour + "</MinToExpireSpecialCampaign>"), ""},
        {campaign("playRoomPlusOne", "", ""), ""},
        {campaign("timer_purchase_gift1", "<PurchasesAmount_2>1</PurchasesAmount_2>", "", 0, bought(1)),
         "timer_purchase_gift1|"},
        {campaign("timer_purchase_gift1", "<PurchasesAmount_2>1</PurchasesAmount_2>", "", 60, bought(2)), ""},
        {campaign("Summer"), "Summer|"},  // neither a mission nor a gift: it can be read
        {campaign("Summer", "", "", 0), ""},
        {campaign("PlayRoom"), ""},  // nothing to play
    };
    for (const auto& c : cases) {
        take(c.campaign);
        EXPECT_EQ(listed(), c.listed) << c.campaign;
    }
    // The condition looks like that of a mission, but the title is of no known kind, so it must
    // not yield a room.
    take(campaign("Summer", "<Summer_1>7</Summer_1>"));
    EXPECT_TRUE(missions().userCampaigns().front().rooms.empty());
    for (const char* served : {"12,34", "12", ""}) {
        serve(served);
        take("<Campaign CampaignID=\"34\"><Title>timer_purchase_gift</Title></Campaign>");
        EXPECT_EQ(listed(), served == std::string("12,34") ? "timer_purchase_gift|" : "");
    }
}

TEST_F(CampaignsTest, TheDeviceMayBeAheadOfTheService) {
    // The number stays 7 in each list, so every call updates the same mission, with its target of
    // 3 wins.
    const auto mission = [](int counted) {
        return "<Campaign CampaignID=\"7\"><Title>WinRoom</Title><MinToExpire>60</MinToExpire><ConditionsList>"
               "<WinRoom_1>3</WinRoom_1></ConditionsList><WinRoom><WinRoom_1>" +
               std::to_string(counted) + "</WinRoom_1></WinRoom></Campaign>";
    };
    const auto win = [](int games) {
        for (; games > 0; --games) missions().setGamesCounterByCatId(1, CampaignsDataManager::WIN_ROOM);
    };
    take(mission(0));
    missions().setGamesCounterByCatId(1);                                  // played, not won
    missions().setGamesCounterByCatId(8, CampaignsDataManager::WIN_ROOM);  // elsewhere
    EXPECT_EQ(listed(), "WinRoom 0 of 3|");
    // Claiming changes the state: each message is given out once, so a second call in a row
    // returns an empty text.
    const auto told = [] {
        CampaignsDataManager& all = missions();
        return std::string(all.claimMiddleState(1) ? "half" : "") + (all.claimFinalState(1) ? "end" : "");
    };
    win(1);
    EXPECT_EQ(told(), "");
    win(1);
    // The service has caught up with the 2 wins on the device. 1 of 3 was less than half and told
    // nothing; 2 of 3 is more.
    take(mission(2));
    EXPECT_EQ(told(), "half");
    take(mission(2));
    EXPECT_EQ(told(), "");  // the player knows
    win(1);
    EXPECT_EQ(told(), "end");
    EXPECT_EQ(told(), "");
    // The device counts 3 wins but the service has told of only 2, so the prize can't be collected
    // yet. Below, once the service tells 3 itself, the state becomes STATE_COLLECT.
    EXPECT_EQ(missions().getCampaignState(missions().userCampaigns()[0]), CampaignsDataManager::STATE_STAND_BY);
    take(mission(2));
    EXPECT_EQ(listed(), "WinRoom 3 of 3|");

    // Another player counts for themselves, also one who has the name of a deleted account; otherwise nothing changes.
    missions().init("ann", "1");
    EXPECT_EQ(listed(), "WinRoom 3 of 3|");
    missions().init("bo", "1");
    take(mission(0));
    EXPECT_EQ(listed(), "WinRoom 0 of 3|");
    missions().init("ann", "1");
    // The 3 wins were kept while bo was playing, and they outweigh the 1 that the service tells.
    take(mission(1));
    EXPECT_EQ(listed(), "WinRoom 3 of 3|");
    missions().init("ann", "2");
    take(mission(0));
    EXPECT_EQ(listed(), "WinRoom 0 of 3|");
    take(mission(3));
    // A win beyond the target leaves the prize ready to collect.
    win(1);
    EXPECT_EQ(missions().getCampaignState(missions().userCampaigns()[0]), CampaignsDataManager::STATE_COLLECT);

    // The mission had 60 minutes, so after 61 the old one is over. Its successor has the same
    // number and must start at 0 instead of taking over the old count.
    platform.clock().advance(61 * 60);
    take(mission(0));  // once more, under the same number
    EXPECT_EQ(listed(), "WinRoom 0 of 3|");
}

/// The service tells whole minutes: a countdown must not jump back whenever the inbox is opened.
TEST_F(CampaignsTest, AnEndMovesWithTheServiceByMinutes) {
    const auto endWith = [](int minutes) {
        take("<Campaign CampaignID=\"7\"><MinToExpire>" + std::to_string(minutes) +
             "</MinToExpire><Title>PlayRoom</Title><ConditionsList><PlayRoom_1>3</PlayRoom_1></ConditionsList></"
             "Campaign>");
        return missions().endOf(missions().userCampaigns().front());
    };
    // After 40 seconds a fresh sum would put the end 40 seconds later, and after 70 seconds 59
    // minutes would put it 10 seconds later. Both are mere rounding, so the first end stays. A
    // jump to 90 minutes is a real change and is accepted.
    const double end = endWith(60);
    platform.clock().advance(40);
    EXPECT_EQ(endWith(60), end);
    platform.clock().advance(30);
    EXPECT_EQ(endWith(59), end);
    EXPECT_GT(endWith(90), end);
    EXPECT_EQ(endWith(10 * 365 * 24 * 60), 0) << "what has no end shows no countdown";
}

TEST_F(CampaignsTest, AdvertsAreForPlayersWhoDoNotPay) {
    const std::string reward = campaign("Reward_1"), later = campaign("Reward_days_30"),
                      inter = campaign("Interstitial");
    const auto chosen = [&] {
        return std::string(missions().rewardCampaign() ? "reward " : "") +
               (missions().interstitialCampaign() ? "interstitial" : "");
    };
    // Rows build on each other and can't be reordered: the empty list has to clear the reward of
    // the row before it, and the last row depends on the payment just before. "Reward_days_30"
    // needs a player who joined at least 30 days ago, so 5 days fail and 40 pass.
    const struct {
        std::string campaigns;
        int joinedDaysAgo;
        bool isPaid;
        const char* chosen;
    } cases[] = {
        {reward + inter, 5, false, "reward interstitial"},
        {later, 5, false, ""},
        {later, 40, false, "reward "},
        {"", 40, false, ""},  // an empty list takes back what the last one brought
        {reward + inter, 5, true, ""},
        {reward + inter, 5, false, "interstitial"},  // somebody has paid on this device
    };
    for (const auto& c : cases) {
        Date joined = localDate(wallClock());
        // The day may drop to zero or below, as when 40 is taken from the 10th, so whatever reads
        // joinDate has to cope with days outside the month.
        joined.day -= c.joinedDaysAgo;
        game().account.selfUser = CommunityUser{.joinDate = joined, .isPaid = c.isPaid};
        take(c.campaigns);
        EXPECT_EQ(chosen(), c.chosen) << c.campaigns << c.isPaid;
    }
}

}  // namespace
}  // namespace tilvora
