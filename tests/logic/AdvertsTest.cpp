/*
 * Plays rewarded videos, adverts between games and the question for consent through a whole
 * client, against a local service and a scripted provider of adverts. Most tests go home, wait
 * until an advert is loaded, send a wish and move the simulated clock on; then they compare the
 * account at the service with the balance in the client's model. Mishaps planted on
 * "giveusercampaignprize" spoil the answer to the next such request, so they have to be set before
 * the step that sends it. The same holds for the switches in `adverts`, whose `story` tells in
 * order what the provider was asked to do.
 */
#include <gmock/gmock.h>

#include "base/ScriptedServices.h"
#include "framework/Build.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/store/AdvertsManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using testing::HasSubstr;
using testing::Not;

/// The local service pays 3 coins for a video, and has an advert between two games.
struct AdvertsTest : testing::Test, TestClient {
    static AdvertsManager& manager() { return AdvertsManager::instance(); }
    // Gives up after 30 simulated seconds and returns false. Callers assert it, because a wish
    // sent before a video is loaded would test something else.
    bool awaitVideo() {
        return waitFor(30, [] { return manager().isRewardedVideoAdReady(); });
    }
    // Reads the account at the service, not the client's model, so that the two can be compared.
    // It takes the first account there is: call it after goHome(), and only where a single player
    // exists.
    int balance() const { return servers.accounts.all().begin()->second.balance; }

    ScriptedAdverts& adverts = ScriptedServices().adverts;
};

TEST_F(AdvertsTest, AWatchedVideoPaysItsCoinsOnce) {
    // Coins need both a video that opens and one that is watched to its end, so {false, true} pays
    // nothing. The first row returns as the last, to show that an abandoned and a refused video
    // leave nothing behind that stops the next payment.
    const struct {
        bool canOpen, isWatchedToEnd;
        int coins;
    } cases[] = {{true, true, 3}, {true, false, 0}, {false, true, 0}, {true, true, 3}};
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome() && awaitVideo());
        const int before = balance();
        adverts.canOpen = c.canOpen;
        adverts.isWatchedToEnd = c.isWatchedToEnd;
        // Forgets the tooltips of the way home, as the check below searches the whole road for
        // one.
        road.clear();
        wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
        wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);  // a second touch
        desktop.clock().advance(20);
        EXPECT_EQ(balance(), before + c.coins);
        EXPECT_EQ(models().game.account.userBalance, balance());
        // The tooltip and an opened video exclude each other: it must be there if the advert could
        // not open, and must be absent if it did, even when it was not watched to the end.
        EXPECT_EQ(road.find("tooltip:UI_reward_no_ads") == std::string::npos, c.canOpen);
        end();
    }
}

// The network goes right after the wish, so the coins become due while the service is out of
// reach. The claim has to be kept and repeated: the model must show the 3 coins within 200 seconds
// of the return. The last check reads the service itself, where a repeated claim that was paid
// twice would show as 6.
TEST_F(AdvertsTest, CoinsForAVideoFollowWhenTheServiceIsBack) {
    ASSERT_TRUE(goHome() && awaitVideo());
    const int before = balance();
    wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
    network().isUnreachable = true;
    network().breakAll();
    EXPECT_THAT(wait(10), HasSubstr("tooltip:UI_CheckInternet"));
    network().isUnreachable = false;
    EXPECT_TRUE(waitFor(200, [&] { return models().game.account.userBalance == before + 3; }));
    EXPECT_EQ(balance(), before + 3);
}

TEST_F(AdvertsTest, CoinsForAVideoAreAskedForAgainUnlessTheyHaveCome) {
    // An answer that is cut off and one that never comes look the same to the client whether or
    // not the service has carried out the request. Each is therefore tried both ways, with a plain
    // refusal as the fifth case. Asking again must bring the coins where they are missing and must
    // not double them where they have come.
    const localserver::Mishap cases[] = {{.cutAt = 0, .isDone = false},
                                         {.cutAt = 0},
                                         {.isSilent = true, .isDone = false},
                                         {.isSilent = true},
                                         localserver::Mishap::refusal()};
    for (const localserver::Mishap& mishap : cases) {
        // The distance from the start of the array is the index of the case, 0 to 4, which a
        // failure then shows.
        SCOPED_TRACE(&mishap - cases);
        ASSERT_TRUE(goHome() && awaitVideo());
        const int before = balance();
        servers.community.mishap("giveusercampaignprize", mishap);
        wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
        wait(10);
        CommunityManager::instance().checkBalance();  // may tell of the coins before the answer is given up
        wait(40);
        EXPECT_EQ(balance(), before + 3);
        EXPECT_EQ(models().game.account.userBalance, balance());
    }
}

TEST_F(AdvertsTest, CoinsForAVideoSurviveALogoutAndTheEndOfTheProgram) {
    // Plain function pointers can't capture anything, so each ending gets the test as its
    // argument.
    const std::pair<const char*, void (*)(AdvertsTest&)> ends[] = {
        {"logout", [](AdvertsTest& test) { test.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"}); }},
        {"end", [](AdvertsTest& test) { test.end(); }}};
    for (const auto& [name, happens] : ends) {
        // The first moment lies between the payment and the closing of the video, the other three
        // after the closing. At each of them the claim may be in another state: not yet sent,
        // under way or answered.
        for (const double seconds : {2.5, 3.5, 4.05, 5.0}) {  // the video is paid after 2, and closes after 3
            ASSERT_TRUE(goHome() && awaitVideo()) << name;
            const int before = balance();
            wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
            wait(seconds);
            happens(*this);
            ASSERT_TRUE(goHome()) << name;
            wait(30);
            EXPECT_EQ(balance(), before + 3) << name << ' ' << seconds;
            EXPECT_EQ(models().game.account.userBalance, balance()) << name << ' ' << seconds;
            end();
        }
    }
}

// The request for the first video is neither answered nor carried out, and 7 seconds later the
// second is watched while the first is still owed. Both debts have to be kept side by side: a
// single note that something is unpaid would end at 3 coins instead of 6.
TEST_F(AdvertsTest, EachOfTwoVideosIsPaid) {
    ASSERT_TRUE(goHome() && awaitVideo());
    const int before = balance();
    servers.community.mishap("giveusercampaignprize", {.isSilent = true, .isDone = false});
    wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
    wait(7);
    ASSERT_TRUE(awaitVideo());
    wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
    wait(40);
    EXPECT_EQ(balance(), before + 2 * 3);
}

// The program ends at 2.5 seconds, before the video closes, and 25 coins from elsewhere arrive in
// the meantime. A client that took any growth of the balance for its payment would see 25, more
// than the 3 it waits for, and drop the claim.
TEST_F(AdvertsTest, OtherCoinsDoNotHideThatAVideoIsUnpaid) {
    ASSERT_TRUE(goHome() && awaitVideo());
    const int before = balance();
    wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
    wait(2.5);
    end();
    // This is a copy, so the new balance counts only once save() has put it back.
    localserver::Account account = servers.accounts.all().begin()->second;
    account.balance += 25;
    servers.accounts.save(account);
    ASSERT_TRUE(goHome());
    wait(30);
    EXPECT_EQ(balance(), before + 25 + 3);
}

TEST_F(AdvertsTest, AfterOneThatNeverCameAnotherIsLoaded) {
    ASSERT_TRUE(goHome() && awaitVideo());
    // The provider promises the video but would show it only after 1000 seconds. The client has to
    // give up by itself within 16, say so, and load another one.
    adverts.opensAfter = 1000;
    wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
    EXPECT_THAT(wait(16), HasSubstr("tooltip:UI_reward_no_ads"));
    EXPECT_TRUE(awaitVideo());
    // Set before the room is entered, so that the advert between two games can't be loaded at
    // first. It must be ready within 70 seconds of the provider's return, without a new visit to
    // the room.
    adverts.isAway = true;
    ASSERT_TRUE(enterRoom());
    wait(5);
    adverts.isAway = false;
    EXPECT_TRUE(waitFor(70, [] { return manager().isInterAdReady(); }));
}

TEST_F(AdvertsTest, AtHomeAllWaitsForTheEndOfTheAdvert) {
    const struct {
        const char* name;
        bool canOpen;
        double opensAfter;
        int seconds;  // until the service is asked for an offer
    } cases[] = {
        {"seen for three seconds", true, 0, 4}, {"refused", false, 0, 1}, {"promised, and never seen", true, 100, 6}};
    for (const auto& c : cases) {
        ASSERT_TRUE(enterRoom()) << c.name;
        ASSERT_TRUE(waitFor(10, [] { return manager().isInterAdReady(); })) << c.name;
        adverts.canOpen = c.canOpen;
        adverts.opensAfter = c.opensAfter;
        const int asked = callsTo("popupuseroffer");
        ASSERT_TRUE(goHome()) << c.name;
        int seconds = 0;
        // Steps by single seconds until the offer has been asked for. One that never comes stops
        // the count at 20, which matches none of the expected 4, 1 and 6.
        for (; seconds < 20 && callsTo("popupuseroffer") == asked; ++seconds) desktop.clock().advance(1);
        EXPECT_EQ(seconds, c.seconds) << c.name;
    }
}

TEST_F(AdvertsTest, AGameThatRunsOnIsToldOfWhenTheAdvertIsOver) {
    ASSERT_TRUE(enterRoom() && beginGame() && waitFor(10, [] { return manager().isInterAdReady(); }));
    network().isUnreachable = true;
    network().breakAll();
    ASSERT_TRUE(waitFor(60, ScreenState::atHome));
    // Only what happens in the 5 seconds after home was reached counts here, as that is when the
    // advert ends.
    EXPECT_THAT(wait(5), HasSubstr("tooltip:UI_GameRunsOn"));
}

// The request that reports the end of the adverts is lost, so the service goes on listing the
// campaign. The client has to remember the end by itself, show nothing on two ways home, and
// repeat the request until the account has its counter.
TEST_F(AdvertsTest, WhoHasPaidForTheirEndSeesNone) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(waitFor(10, [] { return manager().isInterAdReady(); }));
    servers.community.mishap("giveusercampaignprize", {.cutAt = 0, .isDone = false});
    manager().endInterCampaign();
    ASSERT_TRUE(goHome());
    EXPECT_THAT(adverts.story, Not(HasSubstr("show")));
    wait(20);  // the service has told the campaign again
    ASSERT_TRUE(enterRoom());
    wait(5);
    ASSERT_TRUE(goHome());
    EXPECT_THAT(adverts.story, Not(HasSubstr("show")));
    EXPECT_TRUE(servers.accounts.all().begin()->second.counters.contains("NoAdverts"));
}

TEST_F(AdvertsTest, TheirEndIsNotForgottenWhenTheGameEnds) {
    ASSERT_TRUE(goHome());
    wait(10);
    servers.community.mishap("giveusercampaignprize", {.cutAt = 0, .isDone = false});
    manager().endInterCampaign();
    // One second is enough to lose the request, and the program ends soon after. The repetition
    // thus falls to the next start, which must still know of it.
    wait(1);
    end();
    ASSERT_TRUE(goHome());
    wait(20);
    EXPECT_TRUE(servers.accounts.all().begin()->second.counters.contains("NoAdverts"));
}

// The guest's answer takes 15 seconds, but after about 10 the other player is logged in and makes
// a request of their own, which is lost. The guest's answer then arrives during the last wait but
// one. If it were taken for the answer to the second request, that one would not be repeated and
// "7_fb" would lack the counter.
TEST_F(AdvertsTest, AnAnswerThatComesAfterTheLogoutConcernsNoOtherPlayer) {
    for (const char* login : {"guest_login", "fb_login"}) {
        ASSERT_TRUE(goHome());
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {login});
        wait(10);
        const bool isFirst = login[0] == 'g';
        servers.community.mishap("giveusercampaignprize", isFirst ? localserver::Mishap{.delay = 15}
                                                                  : localserver::Mishap{.cutAt = 0, .isDone = false});
        manager().endInterCampaign();
    }
    wait(10);
    end();
    ASSERT_TRUE(goHome());
    wait(10);
    EXPECT_TRUE(servers.accounts.named("7_fb")->counters.contains("NoAdverts"));
}

TEST_F(AdvertsTest, TheirEndIsAskedForTwiceWithoutAWord) {
    ASSERT_TRUE(goHome());
    wait(10);
    // The refusal comes after 2 seconds, when the second call has long been made. Neither the
    // refusal nor the repeated call may show the player a tooltip.
    localserver::Mishap late = localserver::Mishap::refusal();
    late.delay = 2;
    servers.community.mishap("giveusercampaignprize", late);  // of the first time
    for (int time = 0; time < 2; ++time) manager().endInterCampaign();
    EXPECT_THAT(wait(5), Not(HasSubstr("tooltip")));
}

TEST_F(AdvertsTest, ThePlayerIsAskedFirstAndCanChooseAnew) {
    const Build::As build("and");  // its unit is the first
    adverts.choice = {.status = AdvertConsent::Required};
    ASSERT_TRUE(goHome());
    // Changed after home is reached but before the question, so it acts as the player's answer.
    // The story then has "ask" before "load", since the answer decides which kind of video is
    // requested.
    adverts.choice.isPersonalised = true;
    wait(20);
    EXPECT_EQ(adverts.story, "ask, load video video1, ");
    EXPECT_TRUE(manager().consent.isRelevant());
    adverts.choice.isPersonalised = false;
    wish(GeneralViewEvent::TYPE_OPEN_CONSENT_FORM);
    wait(1);
    // A new choice also concerns the video already loaded: a second one, now impersonal, is
    // requested after the second question.
    EXPECT_EQ(adverts.story, "ask, load video video1, ask, load impersonal video video1, ");
}

// While the question is unanswered no video is loaded either: in 20 seconds the story holds the
// one "ask" and nothing else.
TEST_F(AdvertsTest, AQuestionThatThePlayerClosesDoesNotComeBackAtOnce) {
    adverts.choice = {.status = AdvertConsent::Required};
    adverts.isAnswered = false;
    ASSERT_TRUE(goHome());
    wait(20);
    EXPECT_EQ(adverts.story, "ask, ");
}

TEST_F(AdvertsTest, WithoutVideosThePlayerIsAskedOnceTheyAreBackFromAGame) {
    adverts.choice = {.status = AdvertConsent::Required};
    // Only the campaign for adverts between games is served, and for every request from now on.
    // With no video to load, nothing calls for the question on the first visit home.
    servers.community.mishap("usergiftcampaign",
                             {.body = "<CampaignsData><Campaign CampaignID='8002'><Title>Interstitial"
                                      "</Title></Campaign></CampaignsData>",
                              .isLasting = true});
    ASSERT_TRUE(goHome());
    wait(10);
    ASSERT_TRUE(enterRoom() && goHome());
    wait(1);  // home is still being built
    EXPECT_EQ(adverts.story, "");
    wait(2);
    EXPECT_EQ(adverts.story, "ask, ");
}

TEST_F(AdvertsTest, AQuestionThatCannotBeShownKeepsNoVideoAway) {
    const Build::As build("and");
    adverts.choice = {.status = AdvertConsent::Required};
    // Consent is required but there is no form to give it with. The client asks once, then goes on
    // without consent, and so with an impersonal video.
    adverts.hasForm = false;
    ASSERT_TRUE(goHome());
    wait(20);
    EXPECT_EQ(adverts.story, "ask, load impersonal video video1, ");
}

TEST_F(AdvertsTest, WithoutAVideoThePlayerReadsThat) {
    adverts.isAway = true;
    ASSERT_TRUE(goHome());
    EXPECT_TRUE(waitFor(30, [] { return manager().video() == AdvertsManager::Video::Failed; }));
    EXPECT_FALSE(manager().playRewardVideo());
}

TEST_F(AdvertsTest, OnlyAnAdvertOutsideTheGameTakesItAwayWithoutAnAbsence) {
    for (const AdvertPlace place : {AdvertPlace::Inside, AdvertPlace::Outside}) {
        ASSERT_TRUE(goHome() && awaitVideo());
        adverts.place = place;
        wish(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
        // The wish has just opened the advert. Losing the foreground counts as an absence if the
        // advert is shown inside the game, but not if it is shown outside, where the advert itself
        // takes the foreground.
        app().setActive(false);
        EXPECT_EQ(ScreenState::isBG(), place == AdvertPlace::Inside);
        app().setActive(true);
        end();
    }
}

TEST(Adverts, AUnitIsFoundInTheDescriptionOfItsCampaign) {
    // A description may name a unit for each system, in either order and parted by a comma. The
    // unit is what follows the prefix, slashes included, and a system that isn't named gets an
    // empty text.
    const struct {
        const char *description, *unit, *iosUnit;
    } cases[] = {{"admob_and_1/2,admob_ios_3", "1/2", "3"},
                 {"admob_ios_3,admob_and_1/2", "1/2", "3"},
                 {"admob_and_1", "1", ""},
                 {"admob_ios_3", "", "3"},
                 {"", "", ""}};
    for (const auto& c : cases) {
        for (const char* system : {"and", "ios"}) {
            const Build::As build(system);
            EXPECT_EQ(AdvertsManager::getUnitId(c.description), Build::isIos() ? c.iosUnit : c.unit) << c.description;
        }
    }
}

}  // namespace
}  // namespace tilvora
