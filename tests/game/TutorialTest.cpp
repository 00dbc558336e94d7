/*
 * Takes new players through the welcome, the tutorial and the daily bonus, and checks that these
 * come in this order whatever interrupts them. The fixture stops at the welcome; openTutorial()
 * answers it, and slide() tells from the positions which slide is in the middle. The tests then
 * turn slides, look away, lose the network, start again or change the screen. The density decides
 * whether there are four slides or five, which is why the tests set it along with the screen size.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "base/Device.h"
#include "base/ScriptedServices.h"
#include "framework/Languages.h"
#include "framework/SizeManager.h"
#include "game/windows/GeneralView.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// A new player who reads how many coins they got.
struct Newcomer : FingerPlayer {
    explicit Newcomer(const Options& options = {}, double dotsPerInch = 96) : FingerPlayer(options) {
        // Set before home opens, since the tutorial's slides depend on it.
        device().dotsPerInch = dotsPerInch;
        EXPECT_TRUE(goHome());
        wait(3);
    }
    void openTutorial() {
        finger().tap("btnOK");
        wait(2);
    }
    // A positive way moves the finger to the right and so leads back; a negative one leads on.
    // With 400 the finger goes from 200 left of the middle to 200 right of it.
    void swipe(double way) {
        const Point middle = stage().box().centre();
        finger().drag({middle.x - way / 2, middle.y}, {middle.x + way / 2, middle.y});
    }
    /// The number of the slide in the middle; 0 without one.
    static int slide() {
        // Larger screens have no slide_4, so a number without a node is passed over. While the
        // slides are still moving none may be near 0, hence the waits before this is asked.
        for (int i = 1; i <= 5; ++i) {
            const NodePtr slide = stage().find("tutorial/slide_" + std::to_string(i));
            if (slide && std::abs(slide->x()) < 1) return i;
        }
        return 0;
    }
    static bool isOpen() { return openPopups().isOpen("tutorial"); }
    static bool isBonusOpen() { return openPopups().isOpen("BonusWindow"); }
};

TEST(Tutorial, LeadsANewPlayerToTheFirstTable) {
    // The diagonal is about 1404 pixels, which at 255 dots per inch makes a phone of 5.5 inches.
    // It has all five slides, so four presses lead from the first to the last.
    Newcomer player({.width = 1280, .height = 576}, 255);
    player.openTutorial();
    // The wait after each press lets the slide come to rest before the arrow is pressed again.
    for (int i = 0; i < 4; ++i, player.wait(1)) player.finger().tap("txtRight");
    const Rect slide = stage().find("slide_5")->stageBounds();
    player.finger().tap({slide.centre().x, 0.89 * slide.bottom()});  // the lower end of "Let's play", near the arrows
    player.takeBonus();
    player.finger().tap("practice");
    EXPECT_TRUE(player.waitForTurn());
}

TEST(Tutorial, IsTurnedByArrowsAndSwipes) {
    Newcomer player;
    player.openTutorial();
    const bool isLarge = SizeManager::i().getDeviceSizeGroup() == "LARGE";
    // The names keep their numbers when slide_4 is left out: 3 is then followed by 5, so the last
    // is 5 on both kinds of screen and only its neighbour differs.
    const int last = 5, beforeLast = isLarge ? 3 : 4;
    // The cases share one open tutorial and run in this order, so each begins on the slide that
    // the one before it expects.
    const struct {
        const char* name;
        void (*act)(Newcomer&);
        int slide;
    } cases[] = {
        {"back from the first", [](Newcomer& one) { one.swipe(400); }, 1},
        {"swipe", [](Newcomer& one) { one.swipe(-400); }, 2},
        {"arrow", [](Newcomer& one) { one.finger().tap("txtRight"); }, 3},
        {"arrow back", [](Newcomer& one) { one.finger().tap("txtLeft"); }, 2},
        {"a swipe over an arrow",
         [](Newcomer& one) {
             // The finger begins on the arrow but moves 200 to the left. It has to count as one
             // swipe, from 2 to 3; if the arrow answered as well, the slide would be a later one.
             const Point arrow = TestFinger::reachable("txtRight");
             one.finger().drag(arrow, {arrow.x - 200, arrow.y});
         },
         3},
        {"a tap on another slide", [](Newcomer& one) { one.finger().tap("slide_3"); }, 3},
        {"twice at once",
         [](Newcomer& one) {
             // No wait lies between the two swipes. From 3 they lead over 4 to 5 on a small
             // screen; on a large one the first already reaches 5 and the second has nowhere to
             // go.
             one.swipe(-400);
             one.swipe(-400);
         },
         last},
        {"beyond the last", [](Newcomer& one) { one.swipe(-400); }, last},
        {"back from the last", [](Newcomer& one) { one.swipe(400); }, beforeLast},
    };
    for (const auto& c : cases) {
        c.act(player);
        player.wait(1);
        EXPECT_EQ(player.slide(), c.slide) << c.name;
    }
}

/// Whoever sees the whole table large enough does not learn to enlarge it.
TEST(Tutorial, SmallScreensHaveOneSlideMore) {
    for (const bool isSmall : {false, true}) {
        Newcomer player({}, isSmall ? 300 : 96);
        player.openTutorial();
        EXPECT_EQ(stage().find("tutorial/slide_4") != nullptr, isSmall);
    }
}

/// Home has its turn again however the tutorial ends, and not before.
TEST(Tutorial, HomeWaitsForItsEnd) {
    // Each case ends the tutorial in another way. Before that the bonus must stay away even after
    // 10 s, and within 3 s afterwards it must be there.
    const struct {
        const char* name;
        void (*end)(Newcomer&);
    } cases[] = {
        {"closed", [](Newcomer& player) { player.finger().tap("txtClose"); }},
        {"after an absence",
         [](Newcomer& player) {
             player.lookAway(60);
             player.wait(10);
             // Coming back must not be taken for the end of the tutorial, so the bonus still waits
             // for the press below.
             EXPECT_FALSE(player.isBonusOpen());
             player.finger().tap("txtClose");
         }},
        {"without the network",
         [](Newcomer& player) {
             GeneralModel::instance().showWindow("noConnection");
             player.wait(2);
             player.finger().tap("txtClose");
             openPopups().close("noConnection");  // it has come back
         }},
        {"its art is missing", [](Newcomer&) { openPopups().close("tutorial"); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Newcomer player;
        player.openTutorial();
        player.wait(10);
        EXPECT_FALSE(player.isBonusOpen());
        c.end(player);
        player.wait(3);
        EXPECT_FALSE(player.isOpen());
        EXPECT_TRUE(player.isBonusOpen());
    }
}

TEST(Tutorial, TheWelcomeBeforeItSurvivesAnAbsence) {
    // The absence begins as soon as home is there, a moment later, or once the welcome has
    // settled. Newcomer can't be used for this, as its constructor already waits 3 s.
    for (const double moment : {0.0, 0.05, 3.0}) {
        FingerPlayer player;
        ASSERT_TRUE(player.goHome());
        player.wait(moment);
        player.lookAway(60);
        player.wait(5);
        player.finger().tap("btnOK");
        player.wait(2);
        EXPECT_TRUE(Newcomer::isOpen()) << moment;
    }
}

/// They would rather connect, and then play as a guest after all.
TEST(Tutorial, TheWelcomeComesAgainForWhoHasNotReadIt) {
    FingerPlayer player;
    const ScriptedServices phone;
    ASSERT_TRUE(player.goHome());
    player.wait(3);
    // Asking to connect leaves home with the welcome unanswered, and the guest button then leads
    // back to it.
    player.finger().tap("btn_fb_connect");
    player.wait(3);
    player.finger().tap("guest");
    player.wait(3);
    EXPECT_THAT(FingerPlayer::seen(), testing::HasSubstr("Welcome!"));
    player.finger().tap("btnOK");
    player.wait(2);
    EXPECT_TRUE(Newcomer::isOpen());
}

TEST(Tutorial, TheNextStartGoesOnWhereTheFirstHasEnded) {
    Newcomer player;
    // The 6 s leave time for home to open and for what it shows by itself.
    const auto startAnew = [&] {
        player.end();
        player.start();
        player.wait(6);
    };
    startAnew();
    EXPECT_THAT(FingerPlayer::seen(), testing::HasSubstr("Welcome!"));
    player.openTutorial();
    // The restart comes while the tutorial is open, so the welcome counts as read but the tutorial
    // does not. Only after txtClose may the third start go on to the bonus.
    startAnew();
    EXPECT_TRUE(Newcomer::isOpen());
    player.finger().tap("txtClose");
    startAnew();
    EXPECT_FALSE(Newcomer::isOpen());
    EXPECT_TRUE(Newcomer::isBonusOpen());
}

TEST(Tutorial, CanBeReadOnAfterAnAbsenceFromATable) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    generalView().showTutorial();
    player.wait(2);
    player.lookAway(3);
    player.wait(3);
    EXPECT_TRUE(openPopups().isOpen("tutorial"));
}

TEST(Tutorial, GoesWhenAnotherScreenComes) {
    Newcomer player;
    player.openTutorial();
    // Called directly instead of pressing the button at home, because the tutorial is open above
    // it.
    generalView().navigatorClicked("practice", 1);
    EXPECT_TRUE(player.waitFor(30, ScreenState::inGame));
    EXPECT_FALSE(player.isOpen());
}

TEST(Tutorial, ANearlySquareScreenShowsWholeSlides) {
    // 1104 / 920 is 1.2, narrower than 4:3, so here the width is what limits a slide.
    Newcomer player({.width = 1104, .height = 920}, 400);
    player.finger().tap("btnOK");
    player.wait(2);
    const Rect slide = stage().find("tutorial/slide_1")->stageBounds();
    EXPECT_GE(slide.x, 0);
    EXPECT_LE(slide.right(), stage().width());
}

TEST(Tutorial, AllWordsOfAllLanguagesStayInTheirBoxes) {
    constexpr Size SIZES[] = {{1024, 768}, {2400, 1080}};
    for (const auto& size : SIZES) {
        Newcomer player({.width = size.width, .height = size.height}, 400);
        player.finger().tap("btnOK");
        for (const Language& language : LANGUAGES) {
            // The tutorial is closed before the language changes and opened after it, so that its
            // texts are made from the new dictionary.
            openPopups().closeAll();
            GeneralModel::instance().replaceLogicDictionary(std::string(language.id));
            player.wait(1);
            openWindow("tutorial");
            player.wait(1);
            // Without this a tutorial that did not open properly could pass, as it would have no
            // words to lose.
            ASSERT_TRUE(player.canPress("txtClose"));
            EXPECT_EQ(player.lostWords(*stage().find("tutorial")), "") << language.id << " " << size.width;
        }
    }
}

}  // namespace
}  // namespace tilvora
