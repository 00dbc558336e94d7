/*
 * Plays a client against local services and checks how coins and gifts reach a player: letters,
 * missions, bonuses and rewards for time played. The tests send the events that the screens would
 * send, move the clock and then compare the client's model, or the server's accounts, with sums
 * worked out by hand. Faults of a service are arranged as mishaps before the event that leads to
 * the call. Where an account is changed behind the client's back, it is copied, altered and saved
 * at the server, and the client has to find out by reading it again.
 */
#include <gmock/gmock.h>

#include "base/Files.h"
#include "base/ScriptedServices.h"
#include "base/Xml.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

// Keeps the letters of the latest inbox update, so that a test can open the inbox and then answer
// a letter from it.
struct GiftsTest : testing::Test, TestClient {
    // The list is copied, because the event merely points to it and the tests use the letters
    // after the event is over.
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) { letters = *inbox.userReqArr; }
    void openInbox() {
        GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &GiftsTest::onInbox);
        // Emptied before the click, so letters found afterwards have come with a new update, and a
        // load that fails leaves none.
        letters.clear();
        wish(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
        desktop.clock().advance(1);
    }
    // Tells what the client believes, not what the server has booked; tests that need the server's
    // side read its accounts themselves.
    std::string have() const {
        const UserAccount& account = models().game.account;
        return toText(account.userBalance) + " coins, " + toText(account.activeBoosters) + " boosters";
    }
    std::vector<CommunityUserRequest> letters;
};

TEST_F(GiftsTest, AGiftOfOnePlayerArrivesAtAnother) {
    ASSERT_TRUE(goHome());
    // A copy, since the login of the second guest gives userID another value.
    const std::string ann = CommunityManager::instance().userID;
    end();
    files().removeStored("device-id");  // another guest
    ASSERT_TRUE(goHome());
    ASSERT_NE(CommunityManager::instance().userID, ann);
    ScriptedNetwork& network = ScriptedServices().network;
    // The sender has a network id just for the sending. It is emptied again before the next start,
    // so the receiver plays as a guest.
    network.id = "7";
    wish(GeneralViewEvent::TYPE_UI_CREATE_USER_REQUEST, {{.rsvId = 98, .requestType = 2}, {ann}});
    const std::string bo = CommunityManager::instance().userID;
    desktop.clock().advance(1);
    network.id = "";
    end();
    // The user name of a guest begins with the device id. Storing its first 15 characters again
    // brings back the account of the first player.
    files().store("device-id", servers.accounts.withID(toInt(ann))->userName.substr(0, 15));
    ASSERT_TRUE(goHome());
    openInbox();
    // The two letters that a new player finds, and the gift.
    ASSERT_EQ(letters.size(), 3u);
    const auto gift = std::ranges::find(letters, toUint(bo), &CommunityUserRequest::friendUserId);
    ASSERT_NE(gift, letters.end());
    EXPECT_EQ(gift->friendFBUserID, bo);  // a gift back finds its way
    EXPECT_EQ(have(), "500 coins, 0 boosters");
    wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {*gift, "activated"});
    desktop.clock().advance(1);
    // The gift is worth 5 coins: 500 + 5.
    EXPECT_EQ(have(), "505 coins, 0 boosters") << "a guest could not use it";
    openInbox();
    EXPECT_EQ(letters.size(), 2u);
}

TEST_F(GiftsTest, TheIconCountsTheLettersOfWhoPlays) {
    // Writes the badge into a variable of the test, because the services own the icon itself and
    // the test still has to read the count.
    struct Icon : Notifications {
        explicit Icon(int& itsCount) : shown(itsCount) {}
        void setBadge(int count) override { shown = count; }
        int& shown;
    };
    // No count of letters is negative, so -1 would remain if the badge were not set at all.
    int shown = -1;
    // In place before the way home, so that the first count already goes to this icon.
    services().notifications = std::make_unique<Icon>(shown);
    ASSERT_TRUE(goHome());
    openInbox();
    ASSERT_EQ(letters.size(), 2u);
    EXPECT_EQ(shown, 2);
    wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {letters.front(), "activated"});
    wait(1);
    EXPECT_EQ(shown, 1);
    BasicSessionManager::instance().goToLoginScreen();
    // At the login screen nobody plays, so the two letters of the last player must not be counted
    // on.
    EXPECT_EQ(shown, 0);
}

TEST_F(GiftsTest, MoreLettersThanTheInboxListsComeOneAfterTheOther) {
    ASSERT_TRUE(goHome());
    // Lets home finish its own loading, so that the list prepared below is there for the inbox
    // that the test opens.
    wait(10);
    Xml list("UserRequestList");
    // 45 letters against the 20 that the inbox lists at once: the other 25 have to move up as
    // places become free.
    for (int id = 1; id <= 45; ++id) list.add("UserRequest").addText("RequestID", toText(id));
    servers.community.mishap("userRequests", {.body = list.write()});
    servers.community.mishap("userrequestupdate", {.body = Xml("UserRequest").write(), .isLasting = true});
    openInbox();
    EXPECT_EQ(letters.size(), 20u);
    int taken = 0;
    // The limit of 100 ends the loop if answered letters keep coming back; the check for 45 then
    // fails instead of the test running on.
    for (; !letters.empty() && taken < 100; wait(0.5)) {
        // The first round answers all 20 listed letters at once, the later ones a single letter
        // every half second: 20 + 25 = 45.
        const size_t together = taken == 0 ? letters.size() : 1;
        // Walks over copies, since an update that arrives meanwhile replaces the vector. Accepting
        // and declining alternate, as both must make room for the next letter.
        for (const CommunityUserRequest& letter : std::vector(letters.begin(), letters.begin() + together))
            wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {letter, taken++ % 2 == 0 ? "activated" : "declined"});
    }
    EXPECT_EQ(taken, 45);
}

TEST_F(GiftsTest, TheServiceMayTakeMinutesToPayTheBonusForConnecting) {
    ASSERT_TRUE(goHome());
    wait(20);
    constexpr const char* RESULT = "CheckUserServiceResponseSerialized";
    // The service says yes but books nothing, as isDone is false. The coins come with the account
    // that is saved further down.
    servers.community.mishap("FbConnect", {.body = Xml(RESULT).addText("result", "true").write(), .isDone = false});
    CommunityManager::instance().bonuses.collectFbConnectBonus();
    // The payment is made 100 s after the answer, so a client that looked just once, soon after
    // it, would miss the coins.
    wait(100);
    localserver::Account player = account();
    player.balance += 30;
    servers.accounts.save(player);
    wait(40);
    EXPECT_EQ(have(), "530 coins, 0 boosters");
}

TEST_F(GiftsTest, CoinsFromElsewhereAreThereAtTheReturn) {
    ASSERT_TRUE(goHome());
    wait(20);
    localserver::Account player = account();
    // Changed at the server alone; the client must notice it by itself when the player comes back
    // after a minute.
    player.balance += 100;
    servers.accounts.save(player);
    lookAway(60);
    wait(3);
    EXPECT_EQ(have(), "600 coins, 0 boosters");
}

TEST_F(GiftsTest, FriendsWhoWaitAreAnnouncedOneAfterTheOtherUntilTwoAreDeclined) {
    servers.community.mishap("userdailybonus", localserver::Mishap::refusal());  // its window would stand before
    ASSERT_TRUE(goHome());
    const int self = toInt(CommunityManager::instance().userID);
    for (const char* name : {"bo", "cem", "dan"}) {
        const int id = servers.accounts.open({.userName = name, .displayName = name}, "pw").id;
        servers.accounts.befriend(self, id);
        servers.accounts.noteHere(id, -3);
    }
    // Three friends wait, but one window comes. The next one has to wait until this one is
    // declined.
    EXPECT_EQ(wait(20), "friendIsOnlinePWF ");
    wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
    EXPECT_EQ(wait(1), "friendIsOnlinePWF ");
    wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
    // After two declined friends the third is not announced, and the list is not even asked for:
    // the number of calls stays the same for 100 s.
    const int looks = callsTo("friendsonline");
    EXPECT_EQ(wait(100), "");
    EXPECT_EQ(callsTo("friendsonline"), looks);
}

/// The game stays open at home, and the friend waits again each time.
TEST_F(GiftsTest, AFriendWhoWasDeclinedIsAnnouncedAgainTheNextEveningButNotAfterAGlanceAway) {
    servers.community.mishap("userdailybonus", {.body = "<Error/>", .isLasting = true});
    ASSERT_TRUE(goHome());
    const int bo = servers.accounts.open({.userName = "bo", .displayName = "Bo"}, "pw").id;
    servers.accounts.befriend(toInt(CommunityManager::instance().userID), bo);
    // Glances lie 20 s apart, evenings 20 hours. The friend is declined at glance 0 of each
    // evening, so the four glances after it must stay quiet while the next evening announces him
    // again.
    for (int evening = 0; evening < 3; ++evening) {
        for (int glance = 0; glance < 5; ++glance) {
            servers.accounts.noteHere(bo, localserver::Accounts::WAITS_FOR_FRIENDS);
            EXPECT_EQ(wait(30).ends_with("friendIsOnlinePWF "), glance == 0) << evening << glance;
            if (glance == 0) wish(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
            lookAway(20);
        }
        lookAway(20 * 60 * 60);
    }
}

/// Another friend who waits is not the one whom the player wants.
TEST_F(GiftsTest, AFriendOfALinkIsRememberedThoughTheFirstListIsLost) {
    servers.community.mishap("userdailybonus", localserver::Mishap::refusal());
    // The first list is cut off before its first byte, so the link must still be remembered when a
    // later list arrives.
    servers.community.mishap("friendsonline", {.cutAt = 0});
    ASSERT_TRUE(goHome());
    struct : Owner {
        // Names are appended, not replaced: a second window would make the text longer than the
        // expected name and fail the check.
        void onWindow(GeneralModelEvent::WindowUpdate& window) { name += window.windowInfo.displayName; }
        std::string name;
    } screen;
    // The listener's struct has no name, so its method can only be reached through decltype.
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, &screen, &decltype(screen)::onWindow);
    const int self = toInt(CommunityManager::instance().userID);
    int followed = 0;
    for (const char* name : {"Bo", "Cem", "Dan"}) {
        const int id = servers.accounts.open({.userName = name, .displayName = name}, "pw").id;
        // Bo and Dan are friends already, Cem is not. He can be announced only because the link is
        // followed.
        if (name[0] != 'C') servers.accounts.befriend(self, id);
        if (name[0] == 'C') followed = id;
        servers.accounts.noteHere(id, -3);
    }
    FriendsOnline::instance().followID = toText(followed);
    wait(30);
    EXPECT_EQ(screen.name, "Cem");
}

TEST_F(GiftsTest, AMissionCountsGamesAndIsCollectedOnce) {
    CampaignsDataManager* missions = nullptr;
    // Opens the inbox to have the missions loaded and sets the pointer on the way, so it has to
    // run before missions is used.
    const auto state = [&] {
        openInbox();
        missions = &CampaignsDataManager::instance();
        return missions->getCampaignState(missions->userCampaigns().front());
    };
    ASSERT_TRUE(goHome());
    EXPECT_EQ(state(), CampaignsDataManager::STATE_FIRST);
    // Beginning a game is enough to be counted: each round goes home without playing to the end,
    // and the third makes the prize ready.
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
    // Read after the games, because their stakes have changed the balance.
    const int before = models().game.account.userBalance;
    const int mission = missions->userCampaigns().front().campaignID;
    // Pressed twice in a row, yet the prize of 15 may be paid once, at the client and at the
    // server alike.
    for (int times = 0; times < 2; ++times) wish(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {mission});
    desktop.clock().advance(1);
    EXPECT_EQ(models().game.account.userBalance, before + 15);
    EXPECT_EQ(servers.accounts.all().begin()->second.balance, before + 15);
    EXPECT_EQ(state(), CampaignsDataManager::STATE_FIRST);
}

/// From level 3 on, home has no practice room.
TEST_F(GiftsTest, WhoCannotPayForAGameEarnsItInThePracticeRoom) {
    ASSERT_TRUE(goHome());
    // Adds coins at the server, opens the inbox so that the client loads again, and returns the
    // first mission it then lists. With 0 it merely looks.
    const auto give = [this](int coins) {
        localserver::Account account = servers.accounts.all().begin()->second;
        account.balance += coins;
        servers.accounts.save(account);
        openInbox();
        return CampaignsDataManager::instance().userCampaigns().front();
    };
    const int usual = give(0).campaignID;
    for (int times = 0; times < 2; ++times) {
        // Brings the balance to exactly 7, whatever it was: 500 gets -493 in the first round, and
        // the 37 left by that round get -30 in the second.
        const int mission = give(7 - servers.accounts.all().begin()->second.balance).campaignID;
        EXPECT_NE(mission, usual);
        ASSERT_TRUE(enterRoom(localserver::PRACTICE_ROOMS));
        ASSERT_TRUE(beginGame());
        ASSERT_TRUE(goHome());
        EXPECT_EQ(give(20).campaignID, mission) << "what was promised holds";
        wish(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {mission});
        wait(1);
        // The 7 coins, the 20 given meanwhile and a prize of 10. The game in the practice room has
        // cost nothing.
        EXPECT_EQ(servers.accounts.all().begin()->second.balance, 7 + 20 + 10);
        EXPECT_EQ(give(0).campaignID, usual);
    }
}

/// Whoever opens the inbox anew can press the same button again while the first answer is still awaited.
TEST_F(GiftsTest, WhatASecondTryHasBroughtIsNotSaidToBeLate) {
    ASSERT_TRUE(goHome());
    openInbox();
    const CommunityUserRequest letter = letters.front();
    // Both calls are neither carried out nor answered the first time. The second press of each
    // button reaches a service that works.
    for (const char* call : {"userrequestupdate", "giveusercampaignprize"})
        servers.community.mishap(call, {.isSilent = true, .isDone = false});
    for (int tries = 0; tries < 2; ++tries) {
        wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {letter, "activated"});
        wish(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {6842});
        EXPECT_THAT(wait(16), testing::Not(testing::HasSubstr("UI_Inbox_Later")));
    }
    // 15 coins for the letter and 15 for the mission, each once, though both buttons were pressed
    // twice.
    EXPECT_EQ(have(), "530 coins, 0 boosters");
}

TEST_F(GiftsTest, AGiftThatThePhoneHasTakenMeanwhileIsNotSaidToBeOnItsWay) {
    ASSERT_TRUE(goHome());
    openInbox();
    const CommunityUserRequest letter = letters.front();
    const std::string& player = CommunityManager::instance().userID;
    // Sent past the inbox of this client, which therefore still lists the letter as unused.
    rest().tell(RestCalls::UPDATE_USER_REQUEST, {player, toText(letter.requestId), "activated"});  // the phone
    wait(1);
    wish(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {letter, "activated"});
    EXPECT_EQ(wait(5), "tooltip:UI_Inbox_Taken ");
    // The letter's 15 coins are there once, although this client's own try was turned down.
    EXPECT_EQ(have(), "515 coins, 0 boosters");
}

TEST_F(GiftsTest, WhoGetsNoBonusReadsWhy) {
    ASSERT_TRUE(goHome());
    wait(20);
    Bonuses& bonuses = CommunityManager::instance().bonuses;
    // Each reason is paired with what the service does: answer normally, refuse, or lose its
    // answer on the way.
    const std::pair<localserver::Mishap, const char*> cases[] = {
        {{}, "UI_Bonus_Taken "},  // on another device
        {localserver::Mishap::refusal(), "UI_ServerProblem "},
        {{.cutAt = 0}, "UI_CheckInternet "},
    };
    // Both bonuses go through the same cases. The first call collects the bonus, so that the case
    // without a mishap finds it taken.
    for (const auto& collect : {&Bonuses::collectDailybonus, &Bonuses::collectFbConnectBonus}) {
        (bonuses.*collect)();
        wait(5);
        for (const auto& [mishap, reason] : cases) {
            servers.community.mishap(collect == &Bonuses::collectDailybonus ? "collectdaily" : "FbConnect", mishap);
            (bonuses.*collect)();
            // Just the end is compared, since other windows may have come before the reason.
            EXPECT_THAT(wait(0.5), testing::EndsWith(reason));
        }
    }
}

TEST_F(GiftsTest, CoinsCountOnceWhateverBringsThem) {
    // A late answer, one cut off and one that is missing: in all three the service has booked the
    // bonus.
    const localserver::Mishap mishaps[] = {{.delay = 3}, {.cutAt = 0}, {.isSilent = true}};
    // Starting 5 above the real 500 lets every round add 20: 505 + 20 = 525 is 500 + 25, and then
    // follow 545 and 565.
    int coins = 505;  // the first bonus brings 25, the next ones 20
    for (const localserver::Mishap& mishap : mishaps) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(3);
        servers.community.mishap("collectdailybonus", mishap);
        wish(GeneralViewEvent::TYPE_DAILY_BONUS, {true});
        desktop.clock().advance(1);
        // Reads the account while the answer of the bonus is still 2 s away. The coins arrive by
        // this reading, and the late answer must not add them again.
        if (mishap.delay > 0) CommunityManager::instance().self.activateSelfUserProcess(true);
        desktop.clock().advance(30);
        EXPECT_EQ(have(), toText(coins += 20) + " coins, 0 boosters");
        end();
        // More than a day, so that the next round has a new bonus to collect.
        desktop.clock().advance(25 * 60 * 60);
    }
}

TEST_F(GiftsTest, CoinsAreReadWhenTheServiceIsThereAgain) {
    ASSERT_TRUE(goHome());
    network().isUnreachable = true;
    network().breakAll();
    // This reading begins during the outage and cannot succeed; the client has to repeat it
    // without being asked.
    CommunityManager::instance().self.activateSelfUserProcess(true);
    localserver::Account account = servers.accounts.all().begin()->second;
    account.balance += 25;
    servers.accounts.save(account);
    wait(60);
    network().isUnreachable = false;
    EXPECT_TRUE(waitFor(200, [&] { return models().game.account.userBalance == account.balance; }));
}

/// At home nothing else is asked for meanwhile.
TEST_F(GiftsTest, CoinsWhoseAnswerWasLostAreReadSoonAfterAnOutage) {
    ASSERT_TRUE(goHome());
    desktop.clock().advance(60);
    servers.community.mishap("", {.cutAt = 0, .isLasting = true});
    // The service pays the 25 coins but its answer is lost, so the client can learn of them only
    // by reading the account once the outage is over.
    wish(GeneralViewEvent::TYPE_DAILY_BONUS, {true});
    desktop.clock().advance(20);
    servers.community.endMishaps();
    desktop.clock().advance(40);
    EXPECT_EQ(have(), "525 coins, 0 boosters");
}

// Needs no client, since it reads a text directly. The same time stands in a prize and in the
// player's own data, as both are parsed.
TEST(LadderTest, AbsurdTimesLeaveRoomToCountOn) {
    for (const char* time : {"2147483647", "-2147483648"}) {
        const std::string text = std::string("<PlayTime>") + time + "</PlayTime>";
        const TimerBonusData ladder = parseTimerBonusData(
            *parseXml("<x><TimerBonus_Prizes><TimerBonus_Prize>" + text +
                      "</TimerBonus_Prize></TimerBonus_Prizes><CurrentUserData>" + text + "</CurrentUserData></x>"));
        for (const int seconds : {ladder.currentPlayTime, ladder.prizesArr.back().playTime}) {
            EXPECT_GE(seconds, 0);
            // Two times below half of the largest int can be added without an overflow.
            EXPECT_LT(seconds, INT32_MAX / 2);
        }
    }
}

TEST_F(GiftsTest, TimeSpentPlayingBringsGifts) {
    ASSERT_TRUE(goHome());
    using Wish = GeneralViewEvent::PlayTime;
    const struct {
        int played;  // seconds, as the service has counted them; what the client says does not matter
        localserver::Mishap mishap;
        const char *road, *have;
    } cases[] = {
        {200, {}, "tooltip:UI_Countdown_NotYet ", "500 coins, 0 boosters"},
        {300, localserver::Mishap::refusal(), "tooltip:UI_ServerProblem ", "500 coins, 0 boosters"},
        {300, {}, "", "502 coins, 0 boosters"},
    };
    for (const auto& c : cases) {
        // The played time is set at the server. The client claims 300 s in each case, so the first
        // one shows that the service's 200 s decide.
        localserver::Account account = servers.accounts.all().begin()->second;
        account.ladderTime = c.played;
        servers.accounts.save(account);
        servers.community.mishap("TimerGift_Collect", c.mishap);
        // A finger is quick: the second press is none.
        for (int times = 0; times < 2; ++times) {
            wish(GeneralViewEvent::TYPE_UI_BONUS_COUNTDOWN,
                 Wish{.action = Wish::CollectCountdownBonus, .data = 300, .collectingPrizeData = {.credits = 2}});
        }
        EXPECT_EQ(wait(0.4), c.road);
        EXPECT_EQ(have(), c.have);
        // Keeps the cases apart, so that the first press of the next one is not taken for a quick
        // repeat.
        desktop.clock().advance(1);
    }
}

}  // namespace
}  // namespace tilvora
