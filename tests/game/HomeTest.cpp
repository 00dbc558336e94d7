/*
 * Drives the home screen from the start of the program to the way into a room, against a simulated
 * service whose answers can be refused, delayed or replaced. Two tests check plain calculations,
 * the bonus clock and the counting of coins; the others start a player and look at the stage and
 * the open windows. AtHome takes a new player past the greeting and the lesson to the offer of the
 * daily bonus, where many of the tests begin. A mishap has to be set before the tap or start that
 * causes the request, and the waits decide which state is seen.
 */
#include <gmock/gmock.h>

#include "base/ScriptedServices.h"
#include "base/TextTools.h"
#include "device/Button.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "framework/protocol/MethodName.h"
#include "game/home/BonusClock.h"
#include "game/home/HomeBalance.h"
#include "game/home/Screen.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/WindowEvents.h"
#include "logic/store/PurchasingManager.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

// The clock is set at time 1000 and read then and at its next change. 125.5 minutes are 2:05:30,
// and the first text is already a second below that. The huge value must stay under a hundred
// hours, so that the text keeps its length.
TEST(Home, TheBonusCountsDown) {
    const struct {
        double minutes;
        const char *first, *next;  // what is shown at once, and a second later
    } cases[] = {
        {125.5, "2:05:29", "2:05:28"},
        {60, "0:59:59", "0:59:58"},
        {0.29, "0:00:15", "0:00:14"},
        {0.02, "0:00:00", ""},
        {0, "", ""},
        {-3, "", ""},
        {1e300, "99:58:59", "99:58:58"},
    };
    for (const auto& c : cases) {
        const BonusClock clock = BonusClock::in(c.minutes, 1000);
        // A clock that has run out gives an empty text, so the cases of 0 and -3 minutes are empty
        // both times. With 0.02 minutes the text is 0:00:00 first, while a rest of time is left,
        // and empty at the next change.
        const auto shown = [&](double now) { return clock.secondsLeft(now) > 0 ? clock.text(now) : ""; };
        EXPECT_EQ(shown(1000), c.first) << c.minutes;
        EXPECT_EQ(shown(1000 + clock.nextChange(1000)), c.next) << c.minutes;
    }
}

// A gain of 30 is counted in fives, and 33 adds a last step of 3. A gain of 10, one of 500 and a
// loss jump straight to the target. In each case the last value is the target itself, so the
// display cannot end on a wrong balance.
TEST(Home, CoinsAreCountedUp) {
    const struct {
        int from, to;
        std::vector<int> shown;
    } cases[] = {
        {100, 130, {105, 110, 115, 120, 125, 130}},
        {100, 133, {105, 110, 115, 120, 125, 130, 133}},
        {100, 110, {110}},
        {100, 40, {40}},
        {0, 500, {500}},
    };
    for (const auto& c : cases) EXPECT_EQ(countUp(c.from, c.to), c.shown) << c.to;
}

/// Takes the splash away as soon as home is on its way.
struct Hasty : Owner {
    // Runs while the change of screen is being announced. It asks for the overlay to be hidden at
    // that moment and notes whether the cover, the first child of the top layer, still catches
    // touches.
    void onScreen(GeneralModelEvent::ScreenUpdate& update) {
        if (update.screenName != "home") return;
        ui().handleFlashElements(Overlay::Hidden);
        isCovered = stage().top()->children().front()->isTouchable();
    }
    // Starts as false, so the test also fails if the announcement of home does not come.
    bool isCovered = false;
};

TEST(Home, NothingIsSeenBeforeItStands) {
    FingerPlayer player;
    player.start();
    player.wait(0.01);
    // Declared after the player, so it is destroyed first, while the player still exists.
    Hasty hasty;
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, &hasty, &Hasty::onScreen);
    ASSERT_TRUE(player.goHome());
    EXPECT_TRUE(hasty.isCovered);
    player.wait(1);
    EXPECT_FALSE(stage().top()->children().front()->isTouchable());
}

/// Between the logo and the rooms there is no empty screen.
TEST(Home, TheLogoStaysUntilTheRoomsCome) {
    // Goes home once and ends the program, so that what is watched is a second start.
    FingerPlayer player;
    player.goHome();
    player.end();
    player.start();
    const auto isCovered = [] { return stage().top()->children().front()->isTouchable(); };
    player.wait(0.01);
    ASSERT_TRUE(isCovered());
    // Looks every hundredth of a second. As long as the cover is there it must be fully opaque: a
    // fade would let the empty screen shine through. The room is then looked for without another
    // wait, in the same moment the cover goes.
    while (isCovered()) {
        EXPECT_EQ(stage().top()->children().front()->alpha(), 1);
        player.wait(0.01);
    }
    const NodePtr room = stage().find("menu_item_0");
    EXPECT_TRUE(room && room->isVisible());
}

/// A new player who has read the greeting; the daily bonus is offered.
struct AtHome : FingerPlayer {
    // Expectations are used instead of assertions because a constructor cannot return early from a
    // failed ASSERT. The first OK closes the greeting, leaving the lesson makes way for the bonus,
    // and the last wait lets its window open. A later tap on btnOK therefore collects.
    explicit AtHome(const Options& options = {}) : FingerPlayer(options) {
        EXPECT_TRUE(goHome());
        wait(3);
        finger().tap("btnOK");
        leaveTutorial();
        wait(2);
    }
    /// The service does not pay it: the button on the lower bar stays.
    void failToCollect() {
        // Refuses a single request: a later try to collect is paid. It must be set before the tap,
        // which sends the request.
        servers.community.mishap("collectdailybonus", localserver::Mishap::refusal());
        finger().tap("btnOK");
        wait(2);
    }
    // All words of the bar in one string; the first figure is the coins. Home must be on the
    // stage, as the node is used without a check.
    static std::string top() { return wordsOf(*stage().find("homeScreen/obj_Top_Menu1")); }
    static std::string bottom() { return wordsOf(*stage().find("homeScreen/obj_Bottom_Menu")); }
    // Compares with the text of the current dictionary, so it does not depend on one language.
    static bool isRefusalShown() { return seen().find(text("UI_ServerProblem")) != std::string::npos; }
};

TEST(Home, ANewPlayerCollectsTheBonus) {
    AtHome player;
    EXPECT_EQ(player.top(), "500 1 20%");
    player.finger().tap("btnOK");
    player.wait(1);
    EXPECT_EQ(player.top(), "500 1 20%");  // the coins are still in the air
    player.wait(6);
    EXPECT_EQ(player.top(), "525 1 20% 7");
    // The exact seconds depend on the waits above. Whoever changes those has to change this text
    // as well.
    EXPECT_EQ(player.bottom(), "Bonus in 19:59:56 2 5");
}

TEST(Home, ANewLevelDoesNotCutShortHowTheRoomsCome) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    // Asks the stage each time instead of keeping the node, so it also finds the room if the row
    // has been built anew.
    const auto last = [] { return stage().find("menu_item_5"); };
    ASSERT_TRUE(player.waitFor(1, [&] { return last() && last()->isVisible(); }));
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, {.skill = 3});
    // The room is visible but has no width yet, as it is still on its way. Right after the new
    // level this must be unchanged; a width here would mean that the entrance had been cut off.
    EXPECT_EQ(last()->width(), 0);
    player.wait(2);
    EXPECT_GT(last()->width(), 0);
}

TEST(Home, RoomsThatComeStayWhenHomeIsShownAgain) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    const auto last = [] { return stage().find("menu_item_5"); };
    ASSERT_TRUE(player.waitFor(3, [&] { return last() && last()->isVisible() && last()->width() > 0; }));
    GeneralModel::instance().showScreen({.screenName = ScreenState::SCREEN_HOME});
    // The reverse of the new level's case: the rooms have already come, and showing home once more
    // must not start them again from width 0. There is no wait, so even a short restart would be
    // noticed.
    EXPECT_GT(last()->width(), 0);
}

/// The service tells the balance again and again.
TEST(Home, CoinsThatComeAreCountedToTheEnd) {
    AtHome player;
    models().game.account.userBalance = 560;
    // The same balance is told again every half second while the display counts from 500 to 560.
    // It must go on from where it is, for example from 510 to 530 in four steps of five, and
    // neither start again nor jump to the end.
    for (const char* shown : {"500", "510", "530", "550", "560"}) {
        GeneralModel::instance().updateUserBalance({.userBalance = 560});
        EXPECT_EQ(player.top(), std::string(shown) + " 1 20%");
        player.wait(0.5);
    }
}

/// Maintenance can take longer than was said, again and again.
TEST(Home, TheNoticeOfAClosedServiceSaysWhatTheServiceSaysNow) {
    FingerPlayer player;
    // Old mishaps are ended first, so that only the new hour is told. The answer is lasting,
    // because the player asks for it again and again.
    const auto closeUntil = [&](int hour, double delay) {
        player.servers.community.endMishaps();
        player.servers.community.mishap(
            "mobileinit",
            {.body = "<MobileInitData><CountryCode>DE</CountryCode><IsActive>false</IsActive><Text>Until " +
                     std::to_string(hour) + ":00</Text></MobileInitData>",
             .delay = delay,
             .isLasting = true});
    };
    // Empty when the window is not open, so one comparison covers both the text and the absence of
    // the notice.
    const auto notice = [] {
        const auto window = openPopups().find("mobileInitText");
        return window ? FingerPlayer::wordsOf(*window) : "";
    };
    closeUntil(18, 0);
    player.start();
    ASSERT_TRUE(player.waitFor(20, [&] { return notice() == "Until 18:00"; }));
    for (int hour = 19; hour <= 23; ++hour) {
        // The answer takes 2 seconds. A look 1.5 seconds after the tap must find the old hour, one
        // at 3 seconds the new one: in the first round 18:00 and then 19:00.
        closeUntil(hour, 2);
        player.wait(1);
        player.finger().tap("mobileInitText/btn_ok");
        player.wait(1.5);
        EXPECT_EQ(notice(), "Until " + std::to_string(hour - 1) + ":00") << "it stands until the service answers";
        player.wait(1.5);
        EXPECT_EQ(notice(), "Until " + std::to_string(hour) + ":00");
    }
    // Now the service answers normally, so the same button has to close the notice for good.
    player.servers.community.endMishaps();
    player.finger().tap("mobileInitText/btn_ok");
    player.wait(1);
    EXPECT_EQ(notice(), "");
}

/// Before the welcome, and over the lesson, to which they come back.
TEST(Home, ANewPlayerIsToldThatTheServiceIsClosed) {
    FingerPlayer player;
    // Both rounds use the same player. In the first the greeting waits behind the notice; it is
    // then confirmed, so the second start comes to the lesson. The order of the two names
    // therefore matters.
    for (const char* first : {"BonusWindow", "tutorial"}) {
        player.end();
        player.servers.community.mishap(
            "mobileinit",
            {.body = "<MobileInitData><CountryCode>DE</CountryCode><IsActive>false</IsActive><Text>Closed</Text>"
                     "</MobileInitData>",
             .isLasting = true});
        player.start();
        ASSERT_TRUE(player.waitFor(20, [] { return FingerPlayer::canPress("mobileInitText/btn_ok"); })) << first;
        player.wait(3);
        player.servers.community.endMishaps();
        player.finger().tap("mobileInitText/btn_ok");
        player.wait(3);
        EXPECT_FALSE(openPopups().isOpen("mobileInitText"));
        EXPECT_TRUE(openPopups().isOpen(first));
        // Confirms the greeting in the first round. The question is needed because a round may
        // have no such button to press.
        if (FingerPlayer::canPress("btnOK")) player.finger().tap("btnOK");
        player.wait(3);
    }
    player.leaveTutorial();
    EXPECT_TRUE(player.waitFor(5, [] { return openPopups().isOpen("BonusWindow"); }));
}

/// On a slow machine the bonus is there before the art of home.
TEST(Home, ANewPlayerIsGreetedBeforeTheBonus) {
    FingerPlayer player;
    player.start();
    // Moves in steps of 2 milliseconds, at most 2 seconds in all, to catch the first moment at
    // home. The bonus of 25 is shown right then, before the screen is complete; the greeting must
    // still come first, and 500 + 25 = 525 shows that both were dealt with.
    for (int i = 0; i < 1000 && !ScreenState::atHome(); ++i) player.wait(0.002);
    GeneralModel::instance().showWindow("dailyBonus", WindowInfo{.amount = 25});
    player.takeBonus();
    player.wait(4);
    EXPECT_EQ(AtHome::top(), "525 1 20% 7");
}

TEST(Home, ABonusThatWasCollectedBeforeAnAbsenceIsShownAtTheReturn) {
    AtHome player;
    player.finger().tap("btnOK");
    // Leaves while the coins are still in the air. The new balance must not depend on that flight
    // being seen to its end.
    player.lookAway(10);
    player.wait(3);
    EXPECT_THAT(player.top(), HasSubstr("525"));
}

/// The return from there begins no visit of home.
TEST(Home, WhoBuysCoinsRightAfterTheBonusIsNotOfferedItAgain) {
    AtHome player;
    const ScriptedServices phone;
    player.finger().tap("btnOK");
    player.wait(1);
    PurchasingManager::instance().purchaseProduct("package_001");
    player.lookAway(3);
    // Long enough for an offer that would come some time after the return. The countdown is
    // compared without its seconds, which stays valid during the first minute.
    player.wait(20);
    EXPECT_FALSE(player.canPress("btnCollect"));
    EXPECT_THAT(player.bottom(), HasSubstr("Bonus in 19:59:"));
    EXPECT_TRUE(stage().find("menu_item_1/bonusHolder")->isVisible()) << "gifts for playing";
}

TEST(Home, TheBonusCanBeAskedForAfterAnAbsence) {
    AtHome player;
    player.failToCollect();
    // Several refusals are lined up, so that requests made around the absence fail too. The button
    // must come back even if no answer about the bonus was of use.
    for (int i = 0; i < 5; ++i) player.servers.community.mishap("userdailybonus", localserver::Mishap::refusal());
    player.finger().tap("btnCollect");
    player.lookAway(5);
    player.wait(5);
    EXPECT_TRUE(player.canPress("btnCollect"));
}

TEST(Home, ARefusedBonusSaysSoAndGivesTheButtonBack) {
    AtHome player;
    player.failToCollect();
    EXPECT_TRUE(player.isRefusalShown());
    player.wait(6);
    EXPECT_FALSE(player.isRefusalShown());

    // Two requests are involved: one asks whether there is a bonus, the other collects it. The
    // refusal above hit the collecting, this one hits the asking; both must tell the player and
    // leave a way to try again.
    player.servers.community.mishap("userdailybonus", localserver::Mishap::refusal());
    player.finger().tap("btnCollect");
    EXPECT_FALSE(player.canPress("btnCollect"));  // once is enough
    player.wait(2);
    EXPECT_TRUE(player.isRefusalShown());

    player.finger().tap("btnCollect");
    player.wait(2);
    player.finger().tap("btnOK");
    player.wait(4);
    EXPECT_THAT(player.top(), HasSubstr("525"));
}

TEST(Home, ABonusOfWhichTheServiceDoesNotTellCanBeAskedFor) {
    FingerPlayer player;
    // The service does answer, but without a word about the bonus. This differs from a refusal and
    // lasts, so asking again does not help until the mishap is ended.
    player.servers.community.mishap("userdailybonus", {.body = "<Error/>", .isLasting = true});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();  // only the greeting's
    player.wait(12);
    player.servers.community.endMishaps();
    player.finger().tap("btnCollect");
    player.wait(2);
    EXPECT_TRUE(openPopups().isOpen("BonusWindow"));
}

TEST(Home, TheNextBonusIsCountedDownThoughTheServiceTellsNothingMore) {
    AtHome player;
    player.finger().tap("btnOK");
    player.wait(2);
    // From here on the time of the next bonus can only come from what was kept. It is checked
    // after a game and again after a restart, so it must outlast the program. Both checks have to
    // fall within a minute of the collecting, or the text would no longer begin with 19:59.
    player.servers.community.mishap("userdailybonus", {.body = "<Error/>", .isLasting = true});
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(30, &ScreenState::inGame));
    ASSERT_TRUE(player.goHome());
    player.wait(12);
    EXPECT_THAT(player.bottom(), HasSubstr("Bonus in 19:59:"));
    player.end();
    ASSERT_TRUE(player.goHome());
    player.wait(12);
    EXPECT_THAT(player.bottom(), HasSubstr("Bonus in 19:59:"));
    EXPECT_FALSE(player.canPress("btnCollect"));
}

TEST(Home, NothingComesOverTheWayIntoARoom) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    // Without a first step neither greeting nor lesson comes after the restart, so a window that
    // opens can only be another one.
    models().game.account.setFirstStep(UserAccount::FirstStep::None);
    player.end();
    // Slow answers let the news of the bonus arrive after the room has been tapped. For 3 seconds
    // no window may open; once the refused entry is over, the bonus that was held back must
    // appear.
    player.network().latency = 0.3;
    player.start();
    ASSERT_TRUE(player.waitFor(20, [] { return FingerPlayer::canPress("rooms"); }));
    player.servers.games.refuseNext(MethodName::JOIN_ROOM, 9999);
    player.finger().tap("rooms");
    EXPECT_FALSE(player.waitFor(3, [] { return openPopups().isAnyOpen(); }));
    EXPECT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("BonusWindow"); }));  // no room has opened
}

TEST(Home, TheInboxOpensWhenNothingElseIsOpenAndStaysClosed) {
    AtHome player;
    player.failToCollect();
    player.wait(10);
    // The delay makes the inbox arrive after the second tap has opened the menu. Menu and settings
    // each hold it back for 6 seconds, ten times the delay, and closing the settings lets it open
    // without another tap.
    player.network().latency = 0.6;
    player.readsInbox = true;
    player.finger().tap("button_inbox");
    player.finger().tap("button_menu");
    player.wait(6);
    EXPECT_FALSE(openPopups().isOpen("inbox"));
    player.finger().tap("dropMenu/settings");
    player.wait(6);
    EXPECT_FALSE(openPopups().isOpen("inbox"));
    openPopups().close("settings");
    player.wait(1);
    EXPECT_TRUE(openPopups().isOpen("inbox"));

    player.lookAway(5);
    player.wait(1.5);
    // Closing it during the new loading is the player's last word: the answer that arrives
    // afterwards must not open it again.
    openPopups().close("inbox");  // while it is loaded anew
    EXPECT_FALSE(player.waitFor(10, [] { return openPopups().isOpen("inbox"); }));
}

TEST(Home, TheInboxOpensAgainAfterAnAbsenceWithTheSettingsOpen) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(10);
    player.readsInbox = true;
    player.finger().tap("button_menu");
    player.wait(1);
    player.finger().tap("dropMenu/settings");
    player.wait(1);
    // The absence begins with the settings open and no tap on the inbox button. The inbox that is
    // due after the return has to wait for the settings and then open by itself.
    player.lookAway(5);
    player.wait(2);
    openPopups().close("settings");
    EXPECT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("inbox"); }));
}

TEST(Home, EverythingIsInReachOnEveryScreen) {
    // The sizes have the proportions 4:3, 16:9 and 20:9, from a nearly square screen to a very
    // long one.
    constexpr Size SIZES[] = {{1024, 768}, {1280, 720}, {2400, 1080}};
    for (const auto& size : SIZES) {
        AtHome player({.width = size.width, .height = size.height});
        player.failToCollect();  // the whole lower bar collects now, but for its other buttons
        for (const char* name : {"avatar_mc", "panel_credits", "button_inbox", "button_menu", "sss_raster_button_3",
                                 "sss_raster_button_4", "btnCollect", "friendsTab"})
            EXPECT_TRUE(stage().box().contains(TestFinger::reachable(name))) << name << " " << size.width;
    }
}

TEST(Home, AllWordsOfAllLanguagesStayInTheirBoxes) {
    AtHome player({.width = 1024, .height = 768});
    player.failToCollect();
    // Assigns only the wallet part of the account and leaves the rest alone. The large figures are
    // the hard case for narrow boxes.
    static_cast<Wallet&>(models().game.account) = {
        .userBalance = 12'345'678, .activeBoosters = 128, .activeLottery = 12};
    // The event itself carries no balance. It is the signal to show what the account holds, which
    // the last check in the loop relies on.
    GeneralModel::instance().updateUserBalance({});
    for (const Language& language : LANGUAGES) {
        GeneralModel::instance().replaceLogicDictionary(std::string(language.id));
        player.wait(3);  // the friends' tab has shown its words
        EXPECT_EQ(player.lostWords(*stage().root()), "") << language.id;
        EXPECT_TRUE(contains(player.seen(), inFigures(12'345'678))) << language.id;
    }
}

TEST(Home, ASlowDoubleTapOnAWindowEntersNoRoomBelowIt) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    const Point room = TestFinger::reachable("practice");
    const auto window = std::make_shared<Node>();
    // The button belongs to the window and gets a plain pointer to it; a shared one would keep
    // both alive for ever. The local variable keeps the window alive after it is detached, so the
    // second round can add it again.
    const auto close = std::make_shared<Button>(Callback<>(window.get(), &Node::detach));
    close->add(std::make_shared<ColourBox>(Size{stage().width(), stage().height()}));
    window->add(close);
    // The first tap closes the window, the second hits the room at the same point. After 0.4
    // seconds it still counts as part of a double tap and must do nothing, after 1 second it
    // enters. The round that enters has to be last, as it leaves home.
    for (const bool isDouble : {true, false}) {
        stage().root()->add(window);
        player.finger().tap(room);
        player.wait(isDouble ? 0.4 : 1);
        player.finger().tap(room);
        EXPECT_EQ(player.waitFor(5, [] { return ScreenState::inGame(); }), !isDouble);
    }
}

TEST(Home, UnderTheInboxOnlyTheBarsStayBright) {
    AtHome player;
    player.failToCollect();
    const auto home = std::dynamic_pointer_cast<Screen>(stage().find("homeScreen"));
    // The wishes are counted: two for darkness and one against leave one, so the rooms stay dark.
    // Only the second false, further down, makes them bright and the friends' tab usable again.
    for (const bool isWanted : {true, true, false}) home->darkenHome(isWanted);  // coins for a video came over it
    player.wait(0.2);                                                            // the rooms fade
    EXPECT_FALSE(player.canPress("friendsTab"));
    EXPECT_TRUE(player.canPress("button_inbox"));
    home->darkenHome(false);
    player.finger().tap("friendsTab");
    EXPECT_TRUE(player.waitFor(30, [] { return ScreenState::inGame() && ScreenState::isPWFmode; }));
}

}  // namespace
}  // namespace tilvora
