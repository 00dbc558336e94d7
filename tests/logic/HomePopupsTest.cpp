/*
 * Follows the windows that home opens by itself, one after the other: offer, daily bonus, gifts
 * for playing and inbox. The fixture listens to the events meant for the screens, adds a word for
 * each to a story and closes offers and bonuses after a second, as a player would. The tests
 * delay, refuse or lose answers, or send the player away, and compare the story with the expected
 * order; other windows and tooltips are read from what wait returns. A player is already started
 * by the constructor, so a test with conditions of its own ends that run, forgets the accounts,
 * sets its mishaps and begins again.
 */
#include "logic/home/HomePopups.h"

#include <gmock/gmock.h>

#include "base/Reachability.h"
#include "base/ScriptedServices.h"
#include "base/Time.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/home/OfferBanners.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/store/PurchasingManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;
using testing::Not;

constexpr const char* OFFER_CALL = "popupuseroffer";

// The further elements are put behind the id as they are. With MinToExpired 2, for example, the
// offer ends 120 s later.
Mishap offer(int id, const std::string& more = "") {
    return {.body = "<UserOfferPopup><PopupID>" + std::to_string(id) + "</PopupID>" + more + "</UserOfferPopup>"};
}

/// Notes what the home screen is told, and plays its windows: each is closed after a second.
struct HomePopupsTest : testing::Test, TestClient {
    // Starts the client without waiting for home, so that a test can interfere before the first
    // window.
    HomePopupsTest() { begin(); }
    void begin() {
        // Nothing of the player before may remain, as many tests compare the whole story.
        story.clear();
        start();
        GeneralModel& general = GeneralModel::instance();
        general.listen(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, this, &HomePopupsTest::onOffer);
        general.listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, this, &HomePopupsTest::onWindow);
        general.listen(GeneralModelEvent::TYPE_DAILY_BONUS_TIMER, this, &HomePopupsTest::onCountdown);
        general.listen(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, this, &HomePopupsTest::onLadder);
        general.listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &HomePopupsTest::onInbox);
        // Prices are known at once here, so offers need not wait for the store. Tests about that
        // wait take them away again.
        models().storeProducts.setStorePrices({{"mobile_offer_83", "9 €"}, {"mobile_offer_90", "5 €"}});
    }
    /// The next player is a new one.
    void endAndForget() {
        end();
        // Walks over a copy, because remove takes entries out of the map that all() shows.
        for (const auto& [id, account] : std::map(servers.accounts.all())) servers.accounts.remove(id);
    }
    void onOffer(GeneralModelEvent::OfferUpdate& update) {
        // Id and kind form one word: offer 90 of the kind "bundle" becomes "offer90bundle", one
        // without a kind "offer83".
        story += "offer" + toText(update.offerInfo->popupId) + update.specialType + " ";
        // The event counts in milliseconds, the tests in seconds.
        offeredFor = update.offerInfo->timeLeft / 1000;
        if (!update.specialType.empty()) {
            EXPECT_GT(update.offerInfo->timeLeft, 0);
        }
        // Answers as the screen does when the offer is ready to be seen, and closes it a second
        // later so that the next step can follow.
        wish(GeneralViewEvent::TYPE_UI_OFFER_READY);
        time().after(1, this, &HomePopupsTest::closeOffer);
    }
    void closeOffer() { wish(GeneralViewEvent::TYPE_UI_OFFER_CLOSED); }
    void onWindow(GeneralModelEvent::WindowUpdate& window) {
        // Other windows are not part of the story; tests that want them look at what wait returns.
        if (window.windowType != "dailyBonus") return;
        story += "bonus" + toText(window.windowInfo.amount) + " ";
        time().after(1, this, &HomePopupsTest::takeBonus);
    }
    void takeBonus() { wish(GeneralViewEvent::TYPE_DAILY_BONUS, {true}); }
    void onCountdown() { story += "countdown "; }
    void onLadder(GeneralModelEvent::BonusCountdown& countdown) {
        // An update without data opens nothing and is left out.
        if (countdown.data) story += "ladder" + toText(countdown.data->prizesArr.size()) + " ";
    }
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) {
        if (inbox.loadingOnlyForAdverts) return;  // nothing opens
        // Letters and missions are counted apart: "inbox2+5" stands for two letters and five
        // missions.
        story += "inbox" + toText(inbox.userReqArr->size()) + "+" +
                 toText(CampaignsDataManager::instance().userCampaigns().size()) + " ";
    }

    std::string story;
    double offeredFor = 0;  // seconds
};

TEST_F(HomePopupsTest, TheInboxIsLoadedWhileOthersComeFirst) {
    // The offer comes first and takes 10 s. Nothing may open in the first second, but the missions
    // for the inbox must already be asked for.
    servers.community.mishap(OFFER_CALL, {.delay = 10});
    ASSERT_TRUE(goHome());
    wait(1);
    EXPECT_EQ(callsTo("usergiftcampaign"), 1);
    EXPECT_EQ(story, "");
}

TEST_F(HomePopupsTest, OneComesAfterTheOtherWhateverAStepDoes) {
    const Mishap refused = Mishap::refusal(), silent{.isSilent = true}, late{.delay = 5}, lost{.cutAt = 0};
    // The full order when nothing goes wrong. The other stories are this one without the steps
    // that a fault removes.
    const std::string all = "offer83 bonus25 countdown ladder7 inbox2+5 ";
    const std::string noOffer = "bonus25 countdown ladder7 inbox2+5 ", noBonus = "offer83 ladder7 inbox2+5 ";
    // Each case disturbs one call. A refused or lost collection of the bonus also removes the
    // countdown and the ladder after it, while late answers remove nothing.
    const struct {
        const char* call;
        Mishap mishap;
        std::string story;
    } cases[] = {
        {"nothing", {}, all},
        {"ActiveFeatures",
         {.body = "<ArrayOfFeature><Feature><ID>1</ID></Feature></ArrayOfFeature>"},
         "bonus25 countdown inbox2+0 "},
        {OFFER_CALL, refused, noOffer},
        {OFFER_CALL, silent, noOffer},
        {"userdailybonus", refused, noBonus},
        {"userdailybonus", silent, all},
        {"userdailybonus", late, all},
        {"collectdailybonus", refused, "offer83 bonus25 inbox2+5 "},
        {"collectdailybonus", lost, "offer83 bonus25 inbox2+5 "},
        {"collectdailybonus", late, all},
        {"TimerGift_SetData", refused, "offer83 bonus25 countdown inbox2+5 "},
        {"friendsonline", refused, all},
        {"friendsonline", silent, all},
        {"userRequests", refused, all},  // asked for again when it is to be shown
        {"userRequests", late, all},
        {"usergiftcampaign", refused, all},
        {"usergiftcampaign", late, all},
    };
    for (const auto& c : cases) {
        endAndForget();
        servers.community.endMishaps();
        servers.community.mishap(c.call, c.mishap);
        // Comes after the mishap of the case. Where both are for the offer, the fault is used up
        // first and the story has no offer.
        servers.community.mishap(OFFER_CALL, offer(83));
        begin();
        // Long enough for a call that is not answered at all to be given up and for the remaining
        // steps to follow.
        desktop.clock().advance(90);
        EXPECT_EQ(story, c.story) << c.call << ' ' << c.mishap.body.value_or("") << c.mishap.isSilent << c.mishap.delay;
    }
}

/// The friend whose link has brought the player is looked for meanwhile.
TEST_F(HomePopupsTest, ASilentListOfFriendsHoldsNothingUp) {
    // Lasting, so that asking again for the list does not help either; the bonus and the inbox
    // have to appear without it.
    servers.community.mishap("friendsonline", {.isSilent = true, .isLasting = true});
    FriendsOnline::instance().followID = "12";
    desktop.clock().advance(20);
    EXPECT_THAT(story, testing::AllOf(HasSubstr("bonus25"), HasSubstr("inbox2+5")));
}

/// The player whom it names becomes a friend by it.
TEST_F(HomePopupsTest, AListFromBeforeALinkSaysNothingAboutIt) {
    const int id = servers.accounts.open({.userName = "ann", .displayName = "Ann"}, "pw").id;
    servers.accounts.noteHere(id, localserver::Accounts::WAITS_FOR_FRIENDS);
    servers.community.mishap("friendsonline", {.delay = 2});
    // The list is asked for before the link arrives and answered after 2 s, the friendship after 4
    // s. Ann is therefore missing from that list, which must not end the search for her.
    servers.community.mishap("/friends", {.delay = 4});
    // The link has to arrive while the first list is on its way, so the test waits for the call
    // and not for a fixed time.
    ASSERT_TRUE(waitFor(20, [&] { return callsTo("friendsonline") == 1; }));
    FriendsOnline::instance().followID = std::to_string(id);
    HomePopups::instance().followFriend();
    EXPECT_EQ(wait(10), "friendIsOnlinePWF ");
}

TEST_F(HomePopupsTest, OfSeveralLinksTheLastIsFollowedOnceAlsoAfterAnOutage) {
    localserver::Accounts& accounts = servers.accounts;
    const int ann = accounts.open({.userName = "ann"}, "pw").id, bob = accounts.open({.userName = "bob"}, "pw").id;
    // Ann alone waits. With the links to Bob and then to Ann, a window therefore proves that the
    // last one was followed.
    accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
    ASSERT_TRUE(goHome());
    wait(30);
    const struct {
        std::vector<int> links;
        double pause;  // seconds after each
        // A text here also means that the network is down while the links are opened.
        std::string fault = "";
    } cases[] = {{{ann}, 1, "problemWithConnection:UI_CheckInternet "}, {{bob, ann}, 0.05}, {{ann, ann}, 1}};
    for (const auto& c : cases) {
        // Puts away the announcement of the case before, so that a new one can be told from it.
        FriendsOnline::instance().decline();
        network().isUnreachable = !c.fault.empty();
        std::string windows;
        for (const int link : c.links) {
            FriendsOnline::instance().followID = std::to_string(link);
            HomePopups::instance().followFriend();
            windows += wait(c.pause);
        }
        network().isUnreachable = false;
        // The whole text is compared, so a second announcement of the same friend would fail, as
        // would one that is lost in the outage.
        EXPECT_EQ(windows + wait(10), c.fault + "friendIsOnlinePWF ") << testing::PrintToString(c.links);
    }
}

/// Whoever opens one without a network reads that, and presses "Reconnect".
TEST_F(HomePopupsTest, ALinkIsStillFollowedAfterAReconnect) {
    const int ann = servers.accounts.open({.userName = "ann"}, "pw").id;
    servers.accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
    ASSERT_TRUE(goHome());
    FriendsOnline::instance().followID = std::to_string(ann);
    // followFriend is not called here: the reconnect itself has to come back to the link.
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    EXPECT_THAT(wait(20), HasSubstr("friendIsOnlinePWF"));
}

TEST_F(HomePopupsTest, APageThatOpensManyLinksMakesFewFriends) {
    ASSERT_TRUE(goHome());
    wait(30);
    // Calls are counted by a part of their address, and "/friends" is also contained in
    // "/friendsonline", so those are taken off.
    const auto friendships = [&] { return callsTo("/friends") - callsTo("/friendsonline"); };
    const auto open = [&](int link) {
        FriendsOnline::instance().followID = std::to_string(link);
        HomePopups::instance().followFriend();
        wait(1);
    };
    // The same link five times asks for one friendship.
    for (int i = 0; i < 5; ++i) open(7);
    EXPECT_EQ(friendships(), 1);
    // 30 different links bring the total to 10 and not to 31, as a visit has a limit.
    for (int i = 0; i < 30; ++i) open(100 + i);
    EXPECT_EQ(friendships(), 10);
    // A way through a room and back begins a new visit, in which friendships can be made again.
    ASSERT_TRUE(enterRoom() && goHome());
    open(200);
    EXPECT_EQ(friendships(), 11) << "in the next visit";
}

TEST_F(HomePopupsTest, ALossOfTheNetworkUsesNothingUp) {
    const struct {
        double before, without;  // seconds at home
        // If false, the device goes on reporting a network while nothing can be reached, so the
        // client has to find out from its failed calls.
        bool isNoticed = true;   // by the device
    } cases[] = {{0, 12}, {0.3, 12}, {0, 300}, {0, 300, false}};
    for (const auto& c : cases) {
        endAndForget();
        servers.community.mishap(OFFER_CALL, offer(83));
        begin();
        ASSERT_TRUE(goHome());
        desktop.clock().advance(c.before);
        // Connections that are already open are cut as well, so answers still on their way are
        // lost.
        network().breakAll();
        network().isUnreachable = true;
        reachability().setNetwork(!c.isNoticed);
        desktop.clock().advance(c.without);
        network().isUnreachable = false;
        reachability().setNetwork(true);
        desktop.clock().advance(60);
        // The full story with each step once: the outage has neither swallowed one nor caused one
        // to be shown again.
        EXPECT_EQ(story, "offer83 bonus25 countdown ladder7 inbox2+5 ")
            << c.before << ' ' << c.without << ' ' << c.isNoticed;
    }
}

TEST_F(HomePopupsTest, OffersOfTwoKindsOutliveTheirFirstShowing) {
    // The package of a cancelled payment is the one with the number 6.
    const std::string canceled = "<Type>linkbanner</Type><Offers><PopupData><RawId>6</RawId></PopupData></Offers>";
    const std::string priced = "<Offers><PopupData><Price>5</Price></PopupData></Offers>";
    // Returns the first word if it is an offer: "offer90bundle bonus25 " gives "offer90bundle", a
    // story that begins with the bonus gives an empty text.
    const auto offerOf = [](const std::string& told) {
        return told.starts_with("offer") ? told.substr(0, told.find(' ')) : "";
    };
    const struct {
        // Follows directly on the opening tag of PopupID, so it starts with the id and closes that
        // tag itself.
        std::string reply;
        double away;  // seconds until home is shown again
        const char *first, *then;
        bool isGuest = false;
    } cases[] = {
        {"83</PopupID>" + priced, 60, "offer83", ""},
        {"5</PopupID>" + canceled, 60, "offer5cancel", "offer5cancel"},
        {"5</PopupID>" + canceled, 180, "offer5cancel", ""},
        {"5</PopupID><MinToExpired>15</MinToExpired>" + canceled, 180, "offer5cancel", "offer5cancel"},
        {"90</PopupID>" + priced, 1200, "offer90bundle", "offer90bundle"},
        {"90</PopupID>" + priced, 2000, "offer90bundle", ""},
        {"90</PopupID>" + priced, 60, "", "", true},  // boosters are of no use to them
        {"83</PopupID><Type>IsMobile=0</Type>" + priced, 60, "", ""},
        {"4711</PopupID>" + priced, 60, "", ""},
    };
    // An offer after a cancelled payment is back after 60 s but gone after 180 s, unless the
    // service gives it 15 minutes. The bundle is still there after 1200 s and gone after 2000 s.
    // The plain offer 83 is not shown twice.
    for (const auto& c : cases) {
        endAndForget();
        // An empty network id makes the player a guest. It has to be set before begin.
        ScriptedServices().network.id = c.isGuest ? "" : "7";
        servers.community.endMishaps();
        servers.community.mishap(OFFER_CALL, {.body = "<UserOfferPopup><PopupID>" + c.reply + "</UserOfferPopup>"});
        begin();
        desktop.clock().advance(3);
        EXPECT_EQ(offerOf(story), c.first) << c.reply;
        desktop.clock().advance(c.away);
        // Emptied before home is shown again, so that the second check sees just what this showing
        // brings.
        story.clear();
        HomePopups::instance().onScreen(ScreenState::SCREEN_HOME);
        desktop.clock().advance(3);
        EXPECT_EQ(offerOf(story), c.then) << c.reply << ' ' << c.away;
    }
}

/// The platform's store takes longer than the way home.
TEST_F(HomePopupsTest, AnOfferWaitsForItsPrice) {
    // A price that comes after 3 s holds the offer back and the bonus behind it. One that takes 60
    // s is not waited for, and the bonus comes without an offer.
    const struct {
        double delay;
        const char* story;
    } cases[] = {{3, "offer83 bonus25 "}, {60, "bonus25 "}};
    for (const auto& c : cases) {
        endAndForget();
        ScriptedServices phone;
        phone.store.priceDelay = c.delay;
        phone.network.id = "7";
        servers.community.mishap(OFFER_CALL, offer(83));
        begin();
        // Takes back the prices that begin has set. This must happen before the clock moves, or
        // the offer would open at once.
        models().storeProducts.setStorePrices({});
        desktop.clock().advance(12);
        EXPECT_TRUE(story.starts_with(c.story)) << story;
    }
    // So does one that is kept from the run before.
    endAndForget();
    ScriptedServices phone;
    phone.store.priceDelay = 3;
    phone.network.id = "7";
    servers.community.mishap(OFFER_CALL, offer(90, "<Offers><PopupData><Price>5</Price></PopupData></Offers>"));
    // The prepared reply serves one call, so in the second run the offer can come only from what
    // the client has kept.
    for (int run = 0; run < 2; ++run) {
        end();
        begin();
        models().storeProducts.setStorePrices({});
        desktop.clock().advance(12);
        EXPECT_TRUE(story.starts_with("offer90bundle ")) << run << story;
    }
}

TEST_F(HomePopupsTest, AnOfferThatIsOpenedAgainEndsWhenItWouldHaveEnded) {
    servers.community.mishap(OFFER_CALL, offer(83, "<MinToExpired>2</MinToExpired>"));
    ASSERT_TRUE(waitFor(10, [&] { return story == "offer83 "; }));
    EXPECT_EQ(offeredFor, 120);
    // Names the product of the offer as the last cancelled purchase, which is what the reopening
    // below goes by.
    PurchasingManager::instance().last_canceled_purchase = "mobile_offer_83";
    wait(60);
    wish(GeneralViewEvent::TYPE_QUENLA_REOPEN_LAST_PURCHASE);
    // 120 s less the 60 s since: opening it again does not start its time anew.
    EXPECT_NEAR(offeredFor, 60, 0.2);
    // Another 70 s bring it past its end at 120 s. Since its window is closed, nothing is said
    // until the player asks for it.
    EXPECT_EQ(wait(70).find("Expired"), std::string::npos);
    wish(GeneralViewEvent::TYPE_QUENLA_REOPEN_LAST_PURCHASE);
    EXPECT_THAT(road, HasSubstr("offerExpired"));
}

TEST_F(HomePopupsTest, AnOffersTimeRunsOnWhileHomeIsNotFree) {
    servers.community.mishap("friendsonline", {.isSilent = true, .isLasting = true});
    Mishap late = offer(83, "<MinToExpired>2</MinToExpired>");
    late.delay = 0.5;
    servers.community.mishap(OFFER_CALL, late);
    // The link may come only when the offer has been asked for, so that its time runs while the
    // friend is being looked for.
    ASSERT_TRUE(waitFor(20, [&] { return callsTo(OFFER_CALL) == 1; }));
    FriendsOnline::instance().followID = "12";
    HomePopups::instance().followFriend();  // comes first for 5 s
    ASSERT_TRUE(waitFor(10, [&] { return offeredFor > 0; }));
    // 120 s less about 5 s in which the search for the friend keeps home busy.
    EXPECT_NEAR(offeredFor, 115, 0.5);
}

TEST_F(HomePopupsTest, TheInboxOpensForThePlayerAndCanLoadAgain) {
    // The steps of the first visit are over by then and the missions are loaded, which the last
    // case relies on.
    desktop.clock().advance(10);
    const Mishap refused = Mishap::refusal(), silent{.isSilent = true};
    const struct {
        const char* call;
        Mishap mishap;
        const char *story, *road;
    } cases[] = {{"nothing", {}, "inbox2+5 ", ""},
                 {"userRequests", refused, "", "tooltip:UI_ServerProblem "},
                 {"userRequests", silent, "", "tooltip:UI_PleaseWait tooltip:UI_CheckInternet "},
                 // The gifts alone, with the missions of before.
                 {"usergiftcampaign", silent, "inbox2+5 ", "tooltip:UI_PleaseWait "}};
    // Two letters and five missions where an inbox opens, and otherwise a tooltip with the reason.
    // A silent service is first excused with a request to wait.
    for (const auto& c : cases) {
        story.clear();
        servers.community.endMishaps();
        servers.community.mishap(c.call, c.mishap);
        wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
        EXPECT_EQ(wait(25), c.road) << c.call;
        EXPECT_EQ(story, c.story) << c.call;
    }
    // The service takes the missions back while it is asked for them.
    servers.community.mishap("usergiftcampaign", {.isSilent = true, .isLasting = true});
    CommunityManager& community = CommunityManager::instance();
    // This request gets no answer, so it is still open when the features arrive without the
    // missions.
    community.campaigns.start();
    servers.community.mishap("ActiveFeatures", {.body = "<ArrayOfFeature/>"});
    community.features.getActiveFeatures();
    desktop.clock().advance(1);
    community.campaigns.stop();
    const int calls = callsTo("usergiftcampaign");
    // The unanswered request must not be repeated once the missions are stopped, however long home
    // stays open.
    desktop.clock().advance(200);
    EXPECT_EQ(callsTo("usergiftcampaign"), calls);
}

TEST_F(HomePopupsTest, WhatTheServiceSwitchesWhileTheGameStaysOpenIsHeardButNotAskedForAtEachGlance) {
    for (const bool isOn : {false, true, false}) {
        servers.community.endMishaps();
        // An empty list switches everything off; without the mishap the service answers with its
        // usual features.
        if (!isOn) servers.community.mishap("ActiveFeatures", {.body = "<ArrayOfFeature/>", .isLasting = true});
        const int calls = callsTo("ActiveFeatures");
        // Five glances take 5 * (20 + 20) = 200 s, in which the features may be asked for once and
        // not five times.
        for (int glance = 0; glance < 5; ++glance) {
            lookAway(20);
            desktop.clock().advance(20);
        }
        EXPECT_EQ(callsTo("ActiveFeatures"), calls + 1);
        story.clear();
        road.clear();
        wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
        desktop.clock().advance(3);
        EXPECT_EQ(road, isOn ? "" : "tooltip:UI_notAvailable ");
        EXPECT_EQ(story, isOn ? "inbox2+5 " : "");
        // A day away makes the features due again, so that the next round hears of the switch.
        lookAway(24 * 60 * 60);
    }
}

TEST_F(HomePopupsTest, HomeThatStaysOpenShowsWhatThePlayerWinsWithAnotherDevice) {
    ASSERT_TRUE(goHome());
    wait(20);
    localserver::Account account = servers.accounts.all().begin()->second;
    account.balance += 500;
    account.skill = 4;
    servers.accounts.save(account);
    // No event is sent in these six minutes: home has to read the account on its own.
    wait(6 * 60);
    EXPECT_EQ(models().game.account.userBalance, account.balance);
    EXPECT_EQ(models().game.account.level.skill, 4);
}

/// The player has closed it when the other steps are over.
TEST_F(HomePopupsTest, TheInboxOpensByItselfOnlyForWhoHasNotSeenItInThisVisit) {
    for (const bool triesARoom : {false, true}) {
        endAndForget();
        // The bonus is held back for 5 s, so the player opens the inbox while the steps are still
        // running.
        servers.community.mishap("userdailybonus", {.delay = 5});
        begin();
        desktop.clock().advance(2);
        wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
        desktop.clock().advance(1);
        EXPECT_TRUE(story.starts_with("inbox")) << story;
        if (triesARoom) {
            // The player leaves for a room that does not open, and home goes on with its steps.
            // The inbox that was seen before must still count as seen.
            HomePopups::instance().giveWay();
            GeneralModel::instance().send(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE);  // it has not opened
        }
        desktop.clock().advance(20);
        // The first and the last place are the same, so the word is in the story once.
        EXPECT_EQ(story.find("inbox"), story.rfind("inbox")) << story;
        EXPECT_THAT(story, HasSubstr("bonus25"));
    }
}

/// The service may be back just then.
TEST_F(HomePopupsTest, MissionsThatHaveNeverComeAreAskedForOnceMore) {
    Mishap refused = Mishap::refusal();
    refused.isLasting = true;
    servers.community.mishap("usergiftcampaign", refused);
    ASSERT_TRUE(goHome());
    // The count is taken after 145 s of refusals; in the following minute exactly one more call is
    // expected.
    desktop.clock().advance(145);
    const int calls = callsTo("usergiftcampaign");
    desktop.clock().advance(60);
    EXPECT_EQ(callsTo("usergiftcampaign"), calls + 1);
}

/// The player would lose the coins for it.
TEST_F(HomePopupsTest, AServiceThatClosesStopsNoGame) {
    servers.community.mishap("mobileinit",
                             {.body = "<MobileInitData><CountryCode>DE</CountryCode><IsActive>false</IsActive>"
                                      "<Text>Closed</Text></MobileInitData>",
                              .delay = 15});
    // The closing takes 15 s to be told, so it reaches a player who is already in the room.
    ASSERT_TRUE(goHome());
    desktop.clock().advance(1);
    ASSERT_TRUE(enterRoom());
    EXPECT_THAT(wait(20), Not(HasSubstr("mobileInitText")));
}

TEST_F(HomePopupsTest, ARoomThatDoesNotOpenOrALessonCostsNoStepAndRepeatsNone) {
    // Lasting, because a step that was interrupted may ask for the offer again.
    Mishap lasting = offer(83);
    lasting.isLasting = true;
    // Interrupts at many moments, 0.9 s apart, so that the break falls before, into and between
    // the steps.
    for (double before = 0.5; before < 14; before += 0.9) {
        for (const bool isLesson : {false, true}) {
            endAndForget();
            servers.community.mishap(OFFER_CALL, lasting);
            // Keeps the missions away for 9 s, so that some of the breaks also fall into the wait
            // for the inbox.
            servers.community.mishap("usergiftcampaign", {.delay = 9});
            begin();
            desktop.clock().advance(before);
            HomePopups& home = HomePopups::instance();
            // A lesson holds home and lets it go after 2 s; a room makes home give way until the
            // event below says that home is free again.
            isLesson ? home.hold() : home.giveWay();
            desktop.clock().advance(2);
            if (isLesson) home.letGo();
            GeneralModel::instance().send(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE);
            desktop.clock().advance(40);
            for (const char* step : {"offer83", "inbox2+5"}) {
                EXPECT_THAT(story, HasSubstr(step)) << before << isLesson;
                // Each step must be there, and once: a break may neither drop it nor bring it a
                // second time.
                EXPECT_EQ(story.find(step), story.rfind(step)) << before << isLesson << ' ' << story;
            }
        }
    }
}

/// The coins are seen to come.
TEST_F(HomePopupsTest, NothingOpensAfterAPurchase) {
    endAndForget();
    ScriptedServices phone;
    begin();
    ASSERT_TRUE(goHome());
    desktop.clock().advance(20);
    EXPECT_THAT(story, HasSubstr("inbox2+5"));
    story.clear();
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    // The first return after the purchase leaves home quiet; the next one, further down, opens the
    // inbox as usual.
    lookAway(3);
    desktop.clock().advance(20);
    EXPECT_EQ(story, "");
    lookAway(3);
    desktop.clock().advance(20);
    EXPECT_THAT(story, HasSubstr("inbox2+5"));
}

/// The player has run out of coins in a game, and is home before a better offer can be there.
TEST_F(HomePopupsTest, ABetterOfferIsAlsoLookedForAfterTheWayHomeButNotDuringALesson) {
    // The lesson comes second, because its hold is not taken back and would silence the other
    // case.
    for (const bool isLesson : {false, true}) {
        ASSERT_TRUE(enterRoom());
        desktop.clock().advance(10);
        CommunityManager::instance().registration.saveMobileTrigger(DeviceRegistration::Trigger::PaymentsClosed);
        ASSERT_TRUE(goHome());
        desktop.clock().advance(20);
        if (isLesson) HomePopups::instance().hold();
        const int calls = callsTo(OFFER_CALL);
        desktop.clock().advance(50);
        // Two more calls for an offer within 50 s at home, and none while a lesson holds it.
        EXPECT_EQ(callsTo(OFFER_CALL), calls + (isLesson ? 0 : 2));
    }
}

/// The service has an offer for players who have lost and can't pay for another game.
TEST_F(HomePopupsTest, WhoHasCoinsAgainIsOfferedNoneForThePoor) {
    // Sets the server and the client alike, so that a later reading of the account does not undo
    // it.
    const auto setCoins = [this](int coins) {
        localserver::Account account = servers.accounts.all().begin()->second;
        account.balance = coins;
        servers.accounts.save(account);
        models().game.account.updateUserBalance(coins);
    };
    enum Case { StillPoor, Paid, PaidButNotYetCredited, GotCoins };
    for (const Case c : {StillPoor, Paid, PaidButNotYetCredited, GotCoins}) {
        endAndForget();
        const ScriptedServices phone;
        begin();
        ASSERT_TRUE(enterRoom()) << c;
        setCoins(4);
        // Run with 4 coins, so the loss is noted before anything changes; the cases differ in what
        // happens between here and home.
        models().game.checkLostGameOfferBanner();
        if (c == PaidButNotYetCredited)
            servers.community.mishap("BuyProduct", {.isSilent = true, .isLasting = true, .isDone = false});
        if (c == Paid || c == PaidButNotYetCredited) wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
        if (c == GotCoins) setCoins(40);
        wait(2);
        const int before = callsTo("gameLost");
        ASSERT_TRUE(goHome()) << c;
        wait(20);
        lookAway(5);  // the first visit after a payment has no offers
        wait(5);
        // One call for who is still poor, none in the three other cases: the comparison counts as
        // 1 or 0.
        EXPECT_EQ(callsTo("gameLost") - before, c == StillPoor) << c;
        servers.community.endMishaps();
    }
}

TEST_F(HomePopupsTest, AnAbsenceAtAnyStepDelaysNothing) {
    // The two seconds away begin at another moment in each round, so that they meet each of the
    // steps in turn.
    for (double before = 0.5; before < 10; before += 0.9) {
        endAndForget();
        servers.community.mishap("usergiftcampaign", {.delay = 1});
        begin();
        desktop.clock().advance(before);
        lookAway(2);
        desktop.clock().advance(12);
        EXPECT_THAT(story, HasSubstr("inbox2+5")) << before;
    }
}

TEST_F(HomePopupsTest, TheInboxOpensAfterAnAbsenceInWhichAGiftWasRefused) {
    desktop.clock().advance(10);
    Mishap late = Mishap::refusal();
    // The refusal arrives 3 s after the gift was used, while the player is away from second 1 to
    // second 5.
    late.delay = 3;
    servers.community.mishap("userrequestupdate", late);
    wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {CommunityUserRequest{.requestId = 1}, "activated"});
    desktop.clock().advance(1);
    lookAway(4);
    desktop.clock().advance(5);
    story.clear();
    wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
    desktop.clock().advance(1);
    // The refused gift must not keep the inbox waiting; it opens within a second.
    EXPECT_EQ(story, "inbox2+5 ");
}

TEST_F(HomePopupsTest, WhatANoticePromisedComesOnce) {
    desktop.clock().advance(10);
    story.clear();
    // Set before home is shown, as a notice does that promises the inbox.
    HomePopups::instance().isInboxWanted = true;
    HomePopups::instance().onScreen(ScreenState::SCREEN_HOME);
    wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);  // the player is quicker
    desktop.clock().advance(10);
    // The notice and the click both ask for the inbox, but it opens once.
    EXPECT_EQ(story, "inbox2+5 ");

    // An offer that has gone is explained at home, not over a game.
    for (const char* screen : {ScreenState::SCREEN_HOME, ScreenState::SCREEN_GAME}) {
        OfferBanners::instance().setOffer_link_ForWhile();
        HomePopups::instance().onScreen(ScreenState::SCREEN_HOME);
        desktop.clock().advance(1);
        // The player is on this screen when the missing offer would be explained, a second after
        // home was shown.
        ScreenState::updateScreen(screen);
        // No tooltip in a game, one at home: both sides are true or both are false.
        EXPECT_EQ(wait(4).find("tooltip") == std::string::npos, ScreenState::inGame()) << road;
    }
    // Afterwards others have their turn again.
    servers.community.mishap(OFFER_CALL, offer(83));
    story.clear();
    GeneralModel::instance().updateScreen(ScreenState::SCREEN_HOME);
    desktop.clock().advance(4);
    EXPECT_THAT(story, HasSubstr("offer83"));
}

/// Offers can be opened there too.
TEST_F(HomePopupsTest, ABonusDoesNotComeDuringAGame) {
    // The first bonus is refused, so it is still uncollected when the game begins.
    servers.community.mishap("collectdailybonus", Mishap::refusal());
    desktop.clock().advance(20);
    GeneralModel::instance().showScreen({.screenName = ScreenState::SCREEN_GAME});
    story.clear();
    wish(GeneralViewEvent::TYPE_UI_OFFER_READY);
    // The end of an offer is what lets the next step follow at home. During a game the bonus must
    // not come by this way.
    wish(GeneralViewEvent::TYPE_UI_OFFER_CLOSED);
    desktop.clock().advance(20);
    EXPECT_EQ(story, "ladder7 ");  // of the gifts for playing
}

TEST_F(HomePopupsTest, ABonusIsNotForTheNextPlayer) {
    desktop.clock().advance(0.6);
    // The bonus is taken about a second after its window opens, and the answer needs 6 s more, so
    // it is still on its way when the player logs out.
    servers.community.mishap("collectdailybonus", {.delay = 6});
    desktop.clock().advance(3);
    EXPECT_THAT(story, HasSubstr("bonus25"));
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    desktop.clock().advance(1);
    // The next player gets no bonus of their own, so more than 500 coins could only be those of
    // the player before.
    servers.community.mishap("userdailybonus", Mishap::refusal());
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    desktop.clock().advance(20);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    EXPECT_EQ(models().game.account.userBalance, 500);
}

}  // namespace
}  // namespace tilvora
