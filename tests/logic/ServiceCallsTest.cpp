/*
 * Checks the talk between the game and its community service at both ends: the address and body of
 * single requests, and what the account, the room and the settings hold after answers that are
 * foreign, late, lost or closed to players. Mishaps are planned in the local server before the
 * call they are meant for, then the call is set off and the clock runs on. Where the account on
 * the server matters, it is compared with the one that the game shows.
 */
#include <gmock/gmock.h>

#include "base/ScriptedServices.h"
#include "framework/Build.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/store/PurchasingManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

// The test is itself the client, so goHome, wait and servers are used without a prefix, and each
// test begins with a new client and new servers.
struct ServiceCallsTest : testing::Test, TestClient {};

TEST_F(ServiceCallsTest, SayWhatTheServiceWantsToKnow) {
    const Build::As build("and");
    ScriptedServices phone;
    ASSERT_TRUE(goHome());
    desktop.clock().advance(3);
    CommunityManager& community = CommunityManager::instance();
    using Trigger = DeviceRegistration::Trigger;
    const struct {
        std::function<void()> ask;
        std::string call, body;
    } cases[] = {
        {[&] { community.registration.updatePushNotification("AppNotifications_22", ""); },
         "POST /api/membership.ashx/UpdateAppNotification",
         "<externalAppUserID>1001</externalAppUserID>\n<externalAppCode>tl</externalAppCode>\n"
         "<scenarioTypeID>22</scenarioTypeID>"},
        {[&] {
             // The number is cleared again before the clock moves, so the request has to take it
             // during the call. With it the body says 7 and fb, without it 1001 and tl as in the
             // row before. The rows that follow rely on its being empty again.
             phone.network.id = "7";
             community.registration.updatePushNotification("AppNotifications_39", "5");
             phone.network.id = "";
         },
         "POST /api/membership.ashx/UpdateAppNotification",
         "<externalAppUserID>7</externalAppUserID>\n<externalAppCode>fb</externalAppCode>"},
        {[&] { community.registration.saveMobileTrigger(Trigger::PaymentsClosed); },
         "POST /api/membership.ashx/MobileSaveTrigger/1001/10", "source=CloseDialog&amp;balance=500&amp;hasMoney=true"},
        {[&] { community.inbox.createUserRequest({.rsvId = 98, .requestType = 1}, "7,8"); },
         "POST /api/membership.ashx/userrequestscreate",
         "<UserID>1001</UserID>\n<RequestType>1</RequestType>\n<Status>opened</Status>\n<RSV_ID>98</RSV_ID>\n"
         "<FBFriendsList>7,8</FBFriendsList>"},
        {[&] { community.inbox.createUserRequest_pwf("12"); }, "POST /api/membership.ashx/userrequestscreatebyuserid",
         "<UserID>7950</UserID>\n<RequestType>10</RequestType>\n<Status>given</Status>\n<RSV_ID>153</RSV_ID>\n"
         "<FriendUserID>12</FriendUserID>\n<Amount>19</Amount>"},
        {[&] { community.bonuses.callTimerBonusData(93); }, "POST /api/membership.ashx/TimerGift_SetData",
         "<UserID>1001</UserID>\n<PlayTime>93</PlayTime>"},
        {[&] { community.registration.mobileInit(); }, "POST /api/membership.ashx/mobileinit", "<os>android</os>"},
        {[&] { PurchasingManager::instance().offers.getMobileOfferBanner(Offers::Wanted::Any); },
         "GET /api/membership.ashx/popupuseroffer/1001/mb/US/home/android", ""},
        {[&] {
             // followID has to be set before the call starts, since it becomes the Requestor. The
             // player, 1001, is the Requestee.
             FriendsOnline::instance().followID = "12";
             FriendsOnline::instance().startFriendsCall();
         },
         "POST /api/membership.ashx/users/1001/friends",
         "<FriendshipState>Approved</FriendshipState>\n<Requestor Id=\"12\" />\n<Requestee Id=\"1001\" />\n"
         "<RequestMessage>pwf_2020_2</RequestMessage>"},
    };
    for (const auto& c : cases) {
        c.ask();
        desktop.clock().advance(1);
        const std::deque<HttpRequest>& heard = servers.community.heard();
        // Searched from the newest request back, because two rows share the address of
        // UpdateAppNotification and the second must not find the request of the first.
        const auto call = std::find_if(heard.rbegin(), heard.rend(), [&](const HttpRequest& one) {
            return one.method + " " + one.address == c.call;
        });
        ASSERT_NE(call, heard.rend()) << c.call;
        // Other fields may stand around the expected ones, but lines that are listed together must
        // follow each other in just this order.
        EXPECT_THAT(call->body, HasSubstr(c.body));
    }
    // A purchase that was broken off twice is no news, and one of an unknown product neither.
    const int before = callsTo("MobileSaveTrigger");
    for (const char* product : {"package_001_PaymentCanceled_1", "package_999"})
        community.registration.saveMobileTrigger(Trigger::PurchaseCanceled, product);
    desktop.clock().advance(0.2);
    EXPECT_EQ(callsTo("MobileSaveTrigger"), before);
}

TEST_F(ServiceCallsTest, WhatIsAboutOthersChangesNothing) {
    ASSERT_TRUE(goHome());
    wait(20);
    const int coins = models().game.account.userBalance;
    // The first profile names nobody and the second player 7, while 1001 is logged in. Neither may
    // touch the coins, not even by setting them to zero.
    for (const char* profile : {"<PlayerInfo/>", "<PlayerInfo><UserID>7</UserID></PlayerInfo>"}) {
        servers.community.mishap("playerInfo/1001", {.body = profile});
        CommunityManager::instance().checkBalance();
        wait(1);
        EXPECT_EQ(models().game.account.userBalance, coins) << profile;
    }
    // An empty room must not replace the known one: the number would become 0 and a turn would
    // have no time.
    servers.community.mishap("rooms.ashx/rooms/", {.body = "<Room/>"});
    ASSERT_TRUE(enterRoom());
    EXPECT_NE(models().game.room.roomID, "0");
    EXPECT_GT(models().game.turnTime, 0);
}

TEST_F(ServiceCallsTest, AnOldAnswerTakesNothingBack) {
    ASSERT_TRUE(goHome());
    wait(20);
    CommunityManager& community = CommunityManager::instance();
    const UserAccount& known = models().game.account;
    // Every row changes coins, boosters or the length of a turn while a profile that was asked for
    // earlier is still on its way.
    const std::function<void()> changes[] = {
        [&] { PurchasingManager::instance().coinPurchases.buyProduct({.productId = 71, .price = 3}); },
        [&] { community.campaigns.getCollectCampaign(6842); },  // boosters
        [&] { wish(GeneralViewEvent::TYPE_UI_SETTINGS_UPDATE, {{{"round_time", std::string("30-60")}}}); },
        [&] {
            servers.community.mishap("FbConnect", {.cutAt = 0});  // paid, and only the answer is lost
            community.bonuses.collectFbConnectBonus();
        },
        [&] {
            community.self.activateUserBalanceProcess(false);
            community.checkBalance();  // this one answers late
            wait(0.1);
            // The server's account gains 20 coins without any request of the client, and after
            // checkBalance has asked. awaitCoins has to bring in the new sum all the same.
            localserver::Account richer = *servers.accounts.withID(1001);
            richer.balance += 20;
            servers.accounts.save(richer);
            community.self.awaitCoins();
        },
    };
    for (const auto& change : changes) {
        // This has to be a copy, as the account in the server is changed by the row.
        const localserver::Account before = *servers.accounts.withID(1001);
        servers.community.endMishaps();
        // The next two profile calls are answered two seconds late, so old answers can still
        // arrive after the change.
        for (int i = 0; i < 2; ++i) servers.community.mishap("playerInfo", {.delay = 2});
        community.self.activateUserBalanceProcess(false);
        community.self.awaitCoins();
        // Long enough for the slow request to leave, and far shorter than its delay of two
        // seconds, so the change falls between question and answer.
        wait(0.1);
        change();
        wait(10);
        const localserver::Account& now = *servers.accounts.withID(1001);
        const auto all = [](const localserver::Account& account) {
            return std::tuple(account.balance, account.boosters, account.longestTurn);
        };
        // Without a difference on the server the comparison below would prove nothing. The
        // distance from the start of the array gives the number of the row, as functions have no
        // name to print.
        EXPECT_NE(all(now), all(before)) << &change - changes;
        EXPECT_EQ(std::tuple(known.userBalance, known.activeBoosters, known.selfUser->playNowMaxPref), all(now))
            << &change - changes;
    }
}

TEST_F(ServiceCallsTest, WhoWaitsForFriendsSaysSoAgain) {
    ASSERT_TRUE(goHome());
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"pwf"});
    ASSERT_TRUE(waitFor(20, ScreenState::inGame));
    wait(1);
    // Counted over the whole test: one call soon after the game screen appears and exactly one
    // more in the next minute, so both silence and a flood of calls would fail.
    EXPECT_EQ(callsTo("KeepAlive/1001/1/-3/"), 1);
    wait(60);
    EXPECT_EQ(callsTo("KeepAlive/1001/1/-3/"), 2);
}

TEST_F(ServiceCallsTest, ALostLadderOfGiftsIsNotAskedForWithoutEnd) {
    ASSERT_TRUE(goHome());
    wait(20);
    // The failure lasts, so each new try is lost too. Five minutes are left for tries, and in the
    // ten minutes after them the count has to stand still.
    servers.community.mishap("TimerGift_SetData", {.cutAt = 0, .isLasting = true});
    CommunityManager::instance().bonuses.loadTimerBonus();
    wait(300);
    const int calls = callsTo("TimerGift_SetData");
    wait(600);
    EXPECT_EQ(callsTo("TimerGift_SetData"), calls);
}

TEST_F(ServiceCallsTest, ANoticeKeepsPlayersOutUntilTheServiceIsOpen) {
    // The country is passed as a whole element, so that a notice can also carry an empty one.
    const auto notice = [](const char* country, const char* isActive) {
        return localserver::Mishap{.body = std::string("<MobileInitData>") + country + "<IsActive>" + isActive +
                                           "</IsActive><Text>Closed</Text></MobileInitData>"};
    };
    servers.community.mishap("mobileinit", notice("<CountryCode>DE</CountryCode>", "false"));
    ASSERT_TRUE(goHome());
    EXPECT_EQ(wait(2), "mobileInitText:Closed ");
    EXPECT_EQ(models().game.playerSettings.countryCode, "DE");
    servers.community.mishap("mobileinit", notice("<CountryCode/>", "false"));
    wish(GeneralViewEvent::TYPE_UI_CHECK_MOBILE_INIT);
    EXPECT_EQ(wait(2), "mobileInitText:Closed ");
    EXPECT_EQ(models().game.playerSettings.countryCode, "DE");  // no country is no news
    servers.community.mishap("mobileinit", notice("<CountryCode>FR</CountryCode>", "true"));
    wish(GeneralViewEvent::TYPE_UI_CHECK_MOBILE_INIT);
    // The answer still holds the text "Closed", but with IsActive true the message arrives without
    // it, which tells the player that the notice is over.
    EXPECT_EQ(wait(2), "mobileInitText ");
    EXPECT_EQ(models().game.playerSettings.countryCode, "FR");
}

}  // namespace
}  // namespace tilvora
