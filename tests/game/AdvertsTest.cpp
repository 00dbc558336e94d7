/*
 * Plays with a scripted finger and scripted adverts, and checks the reward video from its tab to
 * the coins, the advert on the way home, and the lower bar of the home screen. Watcher goes home
 * and closes what has opened by itself, so that its tests begin with a quiet screen. The tests
 * then tap, let the game's time pass with wait(), and read the words of the "reward" window to see
 * which state it is in.
 */
#include <gmock/gmock.h>

#include "base/ScriptedServices.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/windows/GeneralView.h"
#include "game/windows/Reward.h"
#include "logic/store/AdvertsManager.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

/// At home with a phone that has adverts; what comes by itself is closed.
struct Watcher : FingerPlayer {
    // The ten seconds come before closeAll(), so that windows which open late are closed too; the
    // last second leaves them time to go.
    Watcher() {
        EXPECT_TRUE(goHome());
        takeBonus();
        wait(10);
        openPopups().closeAll();
        wait(1);
    }
    // Empty when the window isn't open, so a test compares with "" to see that it has gone.
    static std::string words() {
        const auto window = openPopups().find("reward");
        return window ? wordsOf(*window) : "";
    }
    static int balance() { return models().game.account.userBalance; }

    // Set after the base is built and before the constructor's body runs, so the scripted adverts
    // are there when goHome() is called.
    ScriptedAdverts& adverts = ScriptedServices().adverts;
};

TEST(Reward, AVideoIsOfferedWatchedAndPaid) {
    Watcher player;
    const int before = Watcher::balance();
    ASSERT_TRUE(player.canPress("advertTab"));
    player.finger().tap("advertTab");
    player.wait(1);
    EXPECT_EQ(player.words(), "Watch a video Get 3 coins and play on!");
    EXPECT_FALSE(player.canPress("advertTab"));
    player.finger().tap("stop_raster_btn_watch");
    player.wait(1);
    EXPECT_EQ(player.words(), "");
    // With the second before it, this is 5.5 seconds after the tap: the coins are told already,
    // while the next video still loads.
    player.wait(4.5);
    EXPECT_EQ(player.words(), "Loading... You got 3 coins!");
    player.wait(10);
    EXPECT_EQ(Watcher::balance(), before + 3);
    // The top menu is read as well as the model, because the number on the screen has to follow
    // the balance.
    EXPECT_THAT(player.wordsOf(*stage().find("homeScreen/obj_Top_Menu1")), HasSubstr(std::to_string(before + 3)));
    EXPECT_EQ(player.words(), "Watch another one You got 3 coins!");
    player.finger().tap("button_close");
    player.wait(1);
    EXPECT_TRUE(player.canPress("advertTab"));
}

TEST(Reward, WhenNoVideoComesThePlayerReadsThat) {
    Watcher player;
    player.finger().tap("advertTab");
    player.wait(1);
    // Has to come before the two calls below: the video that was ready is dropped, and the new
    // request then finds nothing.
    player.adverts.isAway = true;
    AdvertsManager::instance().unloadAndRemoveAds();
    AdvertsManager::instance().getRewardVideo();
    EXPECT_EQ(player.words(), "Loading... Get 3 coins and play on!");
    player.wait(2);
    EXPECT_EQ(player.words(), "Watch a video No more videos for now");
    player.finger().tap("button_close");
    player.wait(1);
    // Closing the window doesn't bring the tab back, as no video stands behind it.
    EXPECT_FALSE(player.canPress("advertTab"));
}

TEST(Reward, AVideoThatIsWantedBeforeItIsLoadedIsWaitedFor) {
    Watcher player;
    AdvertsManager::instance().unloadAndRemoveAds();  // for the game that the player comes from
    generalView().playRewardVideo();                  // in the store
    player.wait(0.5);
    EXPECT_EQ(player.words(), "Loading... Get 3 coins and play on!");
    // The same window goes from loading to the offer without another tap.
    player.wait(2);
    EXPECT_EQ(player.words(), "Watch a video Get 3 coins and play on!");
}

TEST(Reward, AVideoWhoseEndIsNeverToldBlocksNoOther) {
    Watcher player;
    generalView().playRewardVideo();
    player.wait(1);
    // Drops what the scripted adverts still had planned on the game's clock, so that their report
    // never comes.
    time().cancel(&player.adverts);
    player.wait(11 * 60);
    EXPECT_TRUE(player.canPress("advertTab"));
}

/// It makes way for the art of the game.
TEST(Reward, ARoomThatDoesNotOpenTakesNoVideoAway) {
    // Two ways to keep the room from opening: the server's port is taken away, or the panel of the
    // game's buttons is released.
    for (const bool hasArt : {true, false}) {
        Watcher player;
        ASSERT_TRUE(player.canPress("advertTab"));
        player.finger().tap("rooms");
        player.wait(0.21);
        // The tap has already given the video up here, so the wait below shows that a new one is
        // fetched.
        EXPECT_EQ(AdvertsManager::instance().video(), AdvertsManager::Video::None);
        if (hasArt) player.servers.gamePort.reset();
        if (!hasArt) GameButtonsPanelStar::i().release();
        EXPECT_TRUE(player.waitFor(60, [] { return FingerPlayer::canPress("advertTab"); })) << hasArt;
    }
}

/// The network for adverts had nothing for a moment. It is asked once a press, and not by itself.
TEST(Reward, AVideoThatDidNotComeIsAskedForAtTheNextPress) {
    Watcher player;
    player.adverts.isAway = true;
    AdvertsManager::instance().unloadAndRemoveAds();
    // Forgets the requests made so far, so that the story at the end holds just those of the three
    // presses.
    player.adverts.story.clear();
    for (int press = 0; press < 3; ++press) {
        player.adverts.isAway = press < 2;
        generalView().playRewardVideo();  // in the store
        player.wait(0.5);
        EXPECT_EQ(player.words(), "Loading... Get 3 coins and play on!") << press;
        // Ten minutes without a press: a request that the game made by itself would show as a
        // fourth entry in the story.
        player.wait(600);
        EXPECT_EQ(player.words(),
                  press < 2 ? "Watch a video No more videos for now" : "Watch a video Get 3 coins and play on!");
        if (press < 2) player.finger().tap("button_close");
        player.wait(1);
    }
    EXPECT_EQ(player.adverts.story, "load video video1, load video video1, load video video1, ");
}

TEST(Reward, AfterTheLastVideoNoneIsPromised) {
    Watcher player;
    player.finger().tap("advertTab");
    player.wait(1);
    // The first video has been offered by now; the empty list of campaigns means that no reward is
    // left for a second one.
    player.servers.community.mishap("usergiftcampaign", {.body = "<CampaignsData/>"});
    player.finger().tap("stop_raster_btn_watch");
    player.wait(10);
    EXPECT_EQ(player.words(), "Watch a video No more videos for now");
}

TEST(Reward, TheInboxDoesNotOpenDuringAVideo) {
    // Not a Watcher, which would close what opens by itself: here the inbox must be free to come.
    FingerPlayer player;
    ScriptedServices();
    player.readsInbox = true;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("advertTab");
    player.wait(0.5);
    player.finger().tap("stop_raster_btn_watch");
    ASSERT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("reward"); }));
    EXPECT_FALSE(openPopups().isOpen("inbox"));
}

/// The player has opened it while the video was on its way.
TEST(Reward, AWindowBelowItTakesNoTouch) {
    Watcher player;
    generalView().showSettings();
    player.wait(1);
    // Checked first, or the refusal at the end could also mean that the settings had never opened.
    EXPECT_TRUE(player.canPress("settings/close"));
    openWindow("reward", Reward{.state = Reward::Rewarded});
    player.wait(1);
    EXPECT_FALSE(player.canPress("settings/close"));
}

TEST(Home, IsTouchedOnlyAfterItsAdvertHasOpened) {
    FingerPlayer player;
    ScriptedAdverts& adverts = ScriptedServices().adverts;
    // With 3 the advert opens within those five seconds, with 100 the game has to go on without
    // it. The checks fit both: 2 seconds after the return neither has happened, and 4 more reach
    // past the fifth.
    for (const double opensAfter : {3.0, 100.0}) {  // the game waits five seconds for it
        ASSERT_TRUE(player.enterGame() &&
                    player.waitFor(10, [] { return AdvertsManager::instance().isInterAdReady(); }));
        adverts.opensAfter = opensAfter;
        ASSERT_TRUE(player.goHome());
        player.wait(2);
        EXPECT_FALSE(FingerPlayer::canPress("practice")) << opensAfter;
        EXPECT_TRUE(player.waitFor(4, [] { return FingerPlayer::canPress("practice"); })) << opensAfter;
        player.wait(10);
    }
}

TEST(Home, WithoutFriendsTheLowerBarStaysBalanced) {
    for (const bool hasFriends : {false, true}) {
        FingerPlayer player;
        if (hasFriends) ScriptedServices();
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        double sum = 0;
        int seen = 0;
        for (const char* name : {"1", "2", "3", "4"}) {
            const std::string button = std::string("sss_raster_button_") + name;
            if (!player.canPress(button)) continue;
            ++seen;
            // Distances from the middle of the stage, negative on the left: two buttons at -150
            // and 150 add up to 0.
            sum += TestFinger::centreOf(button).x - stage().width() / 2;
        }
        EXPECT_EQ(seen, hasFriends ? 4 : 2);
        EXPECT_NEAR(sum / seen, 0, 8);  // the counts on their corners belong to them
    }
}

}  // namespace
}  // namespace tilvora
