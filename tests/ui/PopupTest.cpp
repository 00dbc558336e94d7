/*
 * Tests popups from opening to closing: when they are built, which one has the shared darkness,
 * which touches reach them and which answer is given. They are opened through openPopups() and
 * built as the scripted clock advances, and write to a log when they are built and closed. wait()
 * returns that log and empties it, while reading the log directly leaves its words for the next
 * comparison.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "ui/pieces/ArtButton.h"
#include "ui/popups/OpenPopups.h"
#include "ui/popups/Window.h"

namespace tilvora {
namespace {

struct Coins : Popup {
    Coins(const std::string& name, std::string* itsLog, const PopupLook& look = {.darkness = 0.5})
        : Popup(name, {{"obj_Credit", "coin"}}, look), log(itsLog) {}
    void build() override { *log += name() + " "; }
    void onClosed() override { *log += name() + ":closed "; }
    std::string* log;
};

struct PopupTest : testing::Test, Owner {
    bool open(const std::string& name, const PopupLook& look = {.darkness = 0.5}) {
        return openPopups().open(std::make_shared<Coins>(name, &log, look));
    }
    void onAnswer(const char* answer) { log += answer; }
    void ask() {
        openPopups().open(Window::make({.name = "ask",
                                        .words = {"Leave?"},
                                        .ok = {{.key = "Yes", .answer = {this, &PopupTest::onAnswer, "yes"}}}}));
    }
    std::string wait(double seconds) {
        desktop.clock().advance(seconds);
        return std::exchange(log, "");
    }
    /// The popup over the darkness, and how dark it is.
    std::string darkness() const {
        // The layer hangs under the popup it belongs to, so its parent gives the name. The alpha
        // is written in percent: 0.9 for "c" gives "c 90".
        const NodePtr layer = desktop.stage->find("darkness");
        return layer ? layer->parent()->name() + " " + std::to_string(std::lround(layer->alpha() * 100)) : "none";
    }

    ScriptedDesktop desktop;
    std::string log;
};

TEST_F(PopupTest, LivesOnceThroughOverTheOneDarkness) {
    EXPECT_TRUE(open("a"));
    // A name can be open only once; the second popup is refused and never built, so "a" is noted a
    // single time.
    EXPECT_FALSE(open("a"));
    EXPECT_EQ(wait(1), "a ");
    EXPECT_EQ(darkness(), "a 50");
    const NodePtr coin = openPopups().find("a")->children().back();
    EXPECT_NEAR(coin->stageBounds().centre().x, 640, 0.5);
    EXPECT_NEAR(coin->stageBounds().centre().y, 360, 0.5);

    // This one wants no darkness and the next wants 0.9, and there is still one layer, which goes
    // to "c".
    open("b", {.darkness = 0});
    open("c", {.darkness = 0.9});
    EXPECT_EQ(wait(1), "b c ");
    EXPECT_EQ(darkness(), "c 90");
    openPopups().close("c");
    // Closing a popup that is already on its way out does nothing more, and its name is free again
    // at once.
    openPopups().close("c");
    EXPECT_TRUE(open("c"));
    EXPECT_EQ(log, "c:closed ");
    openPopups().close("c");
    // The first entry is left from above, where the log was read but not emptied. The second is
    // from the new "c", which was closed before it was built, so no plain "c" stands between them.
    EXPECT_EQ(wait(1), "c:closed c:closed ");
    EXPECT_EQ(darkness(), "a 50");

    const auto below = std::make_shared<Node>();
    desktop.stage->root()->add(below, 0);
    // Opened in a node at the bottom of the stage, so although it is the latest it must not take
    // the darkness from "a".
    openPopups().open(std::make_shared<Coins>("later", &log), below);
    wait(1);
    EXPECT_EQ(darkness(), "a 50");
    openPopups().close("later");
    wait(1);

    // Takes the popups away without close(). They must still be told, and their names must become
    // free.
    desktop.stage->root()->clear();
    EXPECT_EQ(wait(1), "a:closed b:closed ");
    EXPECT_FALSE(openPopups().isOpen("a"));
    open("d");
    EXPECT_EQ(wait(1), "d ");
    EXPECT_EQ(darkness(), "d 50");
    openPopups().closeAll();
    wait(1);
    EXPECT_EQ(darkness(), "none");
}

TEST_F(PopupTest, DarknessAndTouchesAreTwoWishes) {
    // Where stopsTouches is not given it follows the darkness: 0.5 stops touches and 0 lets them
    // through. Where it is given, it decides alone.
    const struct {
        PopupLook look;
        bool isStopped;
    } cases[] = {{{.darkness = 0.5}, true},
                 {{.darkness = 0}, false},
                 {{.darkness = 0.5, .stopsTouches = false}, false},
                 {{.darkness = 0, .stopsTouches = true}, true}};
    for (const auto& c : cases) {
        open("a", c.look);
        wait(1);
        // A point near the corner, away from the coin. In the last case the layer cannot be seen
        // and must be hit all the same.
        const NodePtr hit = desktop.stage->hit({5, 5});
        EXPECT_EQ(hit && hit->name() == "darkness", c.isStopped) << c.look.darkness;
        openPopups().closeAll();
        wait(1);
    }
}

TEST_F(PopupTest, ATouchIsOnlyForWhatThePlayerAwaitsOrHasSeen) {
    const auto opener = makeTouchArea({50, 50}, {this, &PopupTest::ask});
    desktop.stage->root()->add(opener);
    // Opened by a tap, the window is awaited and takes an answer after 0.1 seconds. Opened
    // unasked, it ignores that early tap and takes the one a second later.
    for (const bool isAwaited : {true, false}) {
        if (isAwaited) {
            desktop.finger.tap(Point{20, 20});
        } else {
            ask();
        }
        wait(0.1);
        const Point ok = TestFinger::reachable("ask/btn_ok");
        desktop.finger.tap(ok);
        EXPECT_EQ(wait(1), isAwaited ? "yes" : "");
        desktop.finger.tap(ok);
        // The awaited window is closed by now, so the same tap finds nothing to answer.
        EXPECT_EQ(wait(1), isAwaited ? "" : "yes");
    }
}

TEST_F(PopupTest, ArtThatGetsReadyUnseen) {
    open("waits");
    // Both get their art while the stage is stopped. This one then closes without being built, the
    // other is built when the stage runs again.
    open("leaves", {.unseen = PopupLook::Leave});
    desktop.stage->stop();
    EXPECT_EQ(wait(5), "leaves:closed ");
    desktop.stage->start();
    EXPECT_EQ(wait(1), "waits ");
}

TEST_F(PopupTest, AWindowHearsOneAnswer) {
    const auto answer = [this](const char* text) { return Callback<>(this, &PopupTest::onAnswer, text); };
    const auto ask = [&](int seconds) {
        openPopups().open(Window::make({.name = "ask",
                                        .words = {"Leave?"},
                                        .ok = {{.key = "Yes", .answer = answer("yes")}},
                                        .cancel = {{.key = "No"}},
                                        .seconds = seconds,
                                        .unanswered = answer("nothing")}));
        // Lets the window be seen, and uses up one second of its time.
        desktop.clock().advance(1);
    };
    ask(0);
    desktop.finger.tap("ask/btn_ok");
    // The window has its answer already, so a further tap must not bring another.
    desktop.finger.tap({640, 360});
    EXPECT_EQ(wait(1), "yes");
    ask(0);
    desktop.finger.tap("ask/btn_cancel");
    // The cancel button has no callback here, and pressing it does not count as unanswered either.
    EXPECT_EQ(wait(9), "");
    EXPECT_FALSE(openPopups().isOpen("ask"));
    ask(4);
    // One second passed in ask() and two here, three of the four. The next two go past the end and
    // bring the callback.
    EXPECT_EQ(wait(2), "");
    EXPECT_EQ(wait(2), "nothing");
    ask(4);
    openPopups().close("ask");
    // Closed from outside, the window gives no answer at all, and its time no longer runs out.
    EXPECT_EQ(wait(9), "");
    openPopups().open(Window::make({.name = "waiting", .words = {"Wait"}, .seconds = 2, .stays = true}));
    // The two seconds are long over, but a window that stays is closed only by a call.
    wait(9);
    EXPECT_TRUE(openPopups().isOpen("waiting"));
    openPopups().close("waiting");
    // With no button and no time given, the window closes by itself, between 2.5 and 3.5 seconds
    // after opening.
    openPopups().open(Window::make({.name = "say", .words = {"Hello"}}));
    wait(2.5);
    EXPECT_TRUE(openPopups().isOpen("say"));
    wait(1);
    EXPECT_FALSE(openPopups().isOpen("say"));
}

}  // namespace
}  // namespace tilvora
