/*
 * Runs a countdown bar on a scripted clock and checks the width left, the colour and the number of
 * events at chosen moments. The fixture builds the art from three named boxes and counts both
 * events, while after() advances the clock and puts what is seen into a short text. The steps add
 * up: each starts where the one before it ended.
 */
#include "game/table/CountdownBar.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/Clock.h"
#include "base/Loose.h"
#include "device/Desktop.h"
#include "device/Shapes.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {
namespace {

struct CountdownBarTest : testing::Test, Owner {
    CountdownBarTest() {
        for (const char* name : {"barContent", "autoModeBarContent", "barMask"}) {
            const auto part = std::make_shared<ColourBox>(Size{100, 10}, Colour{0x00FF00});
            part->setName(name);
            art->add(part);
        }
        bar = std::make_shared<CountdownBar>(art);
        bar->listen(CountdownBarEvent::COUNTDOWN_FINISHED, this, &CountdownBarTest::onFinished);
        bar->listen(CountdownBarEvent::TEN_SECONDS_COUNTDOWN, this, &CountdownBarTest::onAlert);
    }
    ~CountdownBarTest() override {
        bar.reset();
        Singles::takeDown();
    }
    void onFinished() { ++finished; }
    void onAlert() { ++alerts; }
    Filter look() const { return art->child("barContent")->filter(); }
    /// "60 % plain": how much is seen, and whether its colour moves.
    std::string after(double seconds) {
        // Taken before the clock moves, for "still" means unchanged since the last step. Plain is
        // asked first, so an unchanged plain bar reads "plain".
        const Filter before = look();
        desktop.clock().advance(seconds);
        const bool isPlain = look() == Filter().saturation(0).hue(0);
        return toText(std::round(bar->clip()->width)) + " %" +
               (isPlain            ? " plain"
                : look() == before ? " still"
                                   : " moves");
    }

    ScriptedDesktop desktop;
    NodePtr art = std::make_shared<Node>();
    std::shared_ptr<CountdownBar> bar;
    int finished = 0, alerts = 0;
};

TEST_F(CountdownBarTest, EmptiesAndTurnsYellowThenRed) {
    bar->start(60, 60);
    // The widths fit whole seconds, rounded up: after 23.5 of 60 seconds 36.5 are left, and 37 /
    // 60 gives 62 %. Alerts then come once a second: 2 with 13.5 seconds left, 6 with 9.5.
    const struct {
        double seconds;
        const char* bar;
        int alerts;
    } steps[] = {{0, "100 % plain", 0}, {23.5, "62 % plain", 0}, {2, "58 % moves", 0}, {5, "50 % moves", 0},
                 {5, "42 % still", 0},  {11, "23 % moves", 2},   {4, "17 % moves", 6}, {3, "12 % still", 9}};
    for (const auto& step : steps) {
        EXPECT_EQ(after(step.seconds), step.bar) << step.seconds;
        EXPECT_EQ(alerts, step.alerts) << step.bar;
    }
    EXPECT_EQ(finished, 0);
    // The steps took 53.5 seconds, so this passes the 60.
    desktop.clock().advance(8);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(after(0).substr(0, 3), "0 %");
    bar->start(30, 40);  // no such turn
    EXPECT_EQ(finished, 2);
}

}  // namespace
}  // namespace tilvora
