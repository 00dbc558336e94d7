/*
 * Puts tweens, timelines, throws and particle emitters on a stage whose time is advanced by hand,
 * and compares node values and callback texts with what is due at that moment. A test builds the
 * motion first and then calls advance on the clock. Callbacks go to Owner objects such as Log,
 * which write down what they were told, so that a missing, doubled or misplaced call shows.
 */
#include "device/Particles.h"
#include "device/Throw.h"
#include "device/Timeline.h"
#include "device/Tween.h"
#include "device/render/Densities.h"
#include "tests/device/Pads.h"

namespace tilvora {
namespace {

struct MotionTest : StageTest {
    MotionTest() { root->add(node); }
    const NodePtr node = pad("node", {0, 0, 10, 10});
};

struct Log : Owner {
    std::string text;
    NodePtr toDestroy;
    void add(const char* what) { text += what; }
    void stop() {
        text += "step ";
        if (toDestroy) toDestroy->destroy();
    }
};

TEST_F(MotionTest, TweensReadTheirStartWhenTheyStartAndTakeOver) {
    Log ends;
    tween(node, 1).delay(1).to({.x = 0}).ease(Ease::Linear).then(&ends, &Log::add, "later ");
    tween(node, 2).to({.x = 100, .y = 100}).ease(Ease::Linear).then(&ends, &Log::add, "first ");
    desktop.clock().advance(1.5);
    // After 1 s the second tween has brought x to 50. There the delayed one starts, reads 50 and
    // takes x over, so at 1.5 s it is halfway to 0, at 25. The y of the second runs on
    // undisturbed: 1.5 / 2 × 100 = 75.
    EXPECT_NEAR(node->x(), 25, 1);
    EXPECT_NEAR(node->y(), 75, 1);
    desktop.stage->stop();
    desktop.clock().advance(10);
    EXPECT_NEAR(node->y(), 75, 1);
    desktop.stage->start();
    desktop.clock().advance(1);
    EXPECT_EQ(node->x(), 0);
    EXPECT_EQ(node->y(), 100);
    EXPECT_EQ(ends.text, "later first ");
    tween(node, 0).to({.alpha = 0.5});
    // Even a tween of no length sets its value with the next step of time, not within the call.
    EXPECT_EQ(node->alpha(), 1);
    desktop.clock().advance(0.1);
    EXPECT_EQ(node->alpha(), 0.5);
}

/// Drawn for the size of a passing moment, its texts would be drawn twice, and all letters kept in one more size.
TEST_F(MotionTest, WhatAppearsGrowingIsDrawnForTheSizeThatItWillHave) {
    const NodePtr label = pad("label", {0, 0, 5, 5});
    node->add(label);
    node->setScale(0.9);
    tween(node, 0.25).to({.scale = 1}).ease(Ease::BackOut);
    Densities densities;
    for (const double seconds : {0.0, 0.0, 0.1, 0.0, 0.1, 0.0}) {  // a moment may be shown twice
        desktop.clock().advance(seconds);
        densities.startFrame();
        // At scale 0.9 the moment alone would ask for 1.8. The answer has to be 2 × 1 from the
        // first frame on, also where BackOut swings beyond 1.
        EXPECT_DOUBLE_EQ(densities.of(*label, 2 * node->scaleX()), 2);
        EXPECT_FALSE(densities.isMoving()) << "no frame but those of its movement";
    }
    tween(node, 0.1).to({.scale = 0});
    desktop.clock().advance(0.05);
    const NodePtr late = pad("late", {0, 0, 5, 5});
    node->add(late);
    EXPECT_EQ(densities.of(*late, 2 * node->scaleX()), 2 * node->scaleX());
}

TEST_F(MotionTest, WhatIsStoppedTellsNoEnd) {
    const struct {
        const char *what, *log;
        void (*happens)(const NodePtr&, Log&);
    } cases[] = {{"nothing", "end ", [](const NodePtr&, Log&) {}},
                 {"all of it", "", [](const NodePtr& node, Log&) { stopTweens(node); }},
                 {"its only property", "", [](const NodePtr& node, Log&) { stopTweens(node, Property::X); }},
                 {"another property", "end ", [](const NodePtr& node, Log&) { stopTweens(node, Property::Y); }},
                 {"the node ends", "", [](const NodePtr& node, Log&) { node->destroy(); }},
                 {"the node ends in its last step", "step ", [](const NodePtr& node, Log& log) {
                      // The first tween has to go, or its own end would blur the result. The new
                      // one calls Log::stop in its step, which destroys the node, and the end that
                      // was due right after must stay untold.
                      stopTweens(node);
                      log.toDestroy = node;
                      tween(node, 0).to({.x = 1}).each(&log, &Log::stop).then(&log, &Log::add, "end ");
                  }}};
    for (const auto& c : cases) {
        Log log;
        const NodePtr moved = pad("moved", {});
        root->add(moved);
        tween(moved, 1).to({.x = 100}).then(&log, &Log::add, "end ");
        desktop.clock().advance(0.5);
        c.happens(moved, log);
        desktop.clock().advance(1);
        EXPECT_EQ(log.text, c.log) << c.what;
    }
}

TEST_F(MotionTest, EndlessOnesGoThereAndBack) {
    tween(node, 1).to({.clipWidth = 0}).ease(Ease::Linear).forEver();
    // The pad has no clip, so the width starts from its own 10. The waits add up to 0.25, 1 and
    // 1.75 s: a quarter of the way, the far end, and three quarters of the way back.
    for (const auto& [wait, width] : {std::pair(0.25, 7.5), {0.75, 0}, {0.75, 7.5}}) {
        desktop.clock().advance(wait);
        EXPECT_NEAR(node->clip()->width, width, 0.2) << wait;
    }
    EXPECT_EQ(node->width(), 10);
}

TEST_F(MotionTest, CurvesLeadFromStartToEnd) {
    // Goes by the order of the enum: curves added after ElasticInOut would not be tried, and those
    // from BackOut on are expected to swing beyond 1.
    for (int i = 0; i <= static_cast<int>(Ease::ElasticInOut); ++i) {
        const auto ease = static_cast<Ease>(i);
        EXPECT_NEAR(eased(ease, 0), 0, 1e-3) << i;
        EXPECT_NEAR(eased(ease, 1), 1, 1e-9) << i;
        double farthest = 0, step = 0;
        for (double t = 0.01; t <= 1; t += 0.01) {
            farthest = std::max(farthest, eased(ease, t));
            step = std::max(step, std::abs(eased(ease, t) - eased(ease, t - 0.01)));
        }
        EXPECT_EQ(farthest > 1.001, ease >= Ease::BackOut) << i;
        EXPECT_LT(step, 0.3) << i << " jumps";
    }
}

TEST_F(MotionTest, ATimelineStandsStillWithTheDisplay) {
    Log log;
    Timeline line(&log);
    line.at(1, tween(node, 0).to({.x = 7}));
    line.at(1, &log, &Log::stop);
    desktop.clock().advance(0.5);
    desktop.stage->stop();
    // Half a second has passed on the line. The five seconds of the stopped stage do not count, so
    // the next one brings it to 1.5 s, past both entries at 1 s.
    desktop.clock().advance(5);
    EXPECT_EQ(log.text, "");
    desktop.stage->start();
    desktop.clock().advance(1);
    EXPECT_EQ(log.text, "step ");
    EXPECT_EQ(node->x(), 7);
}

TEST_F(MotionTest, AThrowEndsInsideItsRange) {
    struct List : Owner {
        double y = 0, least = 0, seen = 0;
        bool hasEnded = false;
        void setY(double to) {
            y = to;
            least = std::min(least, y);
        }
        // Has to run after setY of the same step. Were it called before, seen would lag one step
        // behind and differ from least at the end of a glide.
        void onStep() { seen = std::min(seen, y); }
        void onEnd() { hasEnded = true; }
    };
    // The gliding throw travels a fifth of its speed: 0 − 500 / 5 = −100 is inside the range. By
    // the same measure −250 − 2000 / 5 = −650 is not, so that one shoots past −300 and comes back
    // to it.
    const struct {
        const char* what;
        double from, speed, end;
        bool overshoots;
    } cases[] = {{"glides", 0, -500, -100, false},
                 {"runs out at the end", -250, -2000, -300, true},
                 {"was pulled too far", 40, 0, 0, false},
                 {"stands", -100, 0, -100, false}};
    for (const auto& c : cases) {
        List list;
        throwValue(&list, &List::setY, {.from = c.from, .speed = c.speed, .lowest = -300, .highest = 0})
            .each(&list, &List::onStep)
            .then(&list, &List::onEnd);
        desktop.clock().advance(0.05);
        if (c.speed != 0) {
            EXPECT_NEAR(list.y, c.from + c.speed * 0.04, std::abs(c.speed) * 0.015) << c.what;
        }
        desktop.clock().advance(2);
        EXPECT_NEAR(list.y, c.end, 1e-9) << c.what;
        EXPECT_EQ(list.least < -300.01, c.overshoots) << c.what;
        EXPECT_EQ(list.seen, list.least) << c.what;
        EXPECT_TRUE(list.hasEnded) << c.what;
    }
}

TEST_F(MotionTest, ParticlesKeepTheirNumberAndEnd) {
    const auto look = readParticles(R"(<particleEmitterConfig>
        <maxParticles value="20"/><particleLifeSpan value="0.5"/><speed value="100"/><speedVariance value="50"/>
        <angleVariance value="180"/><blendFuncDestination value="1"/></particleEmitterConfig>)");
    ASSERT_TRUE(look);
    EXPECT_TRUE(look->isAdding);
    EXPECT_FALSE(readParticles("<x/>"));
    EXPECT_EQ(readParticles("<x><maxParticles value='many'/></x>")->most, 0);

    const auto one = std::make_shared<Emitter>(*look, Texture());
    root->add(one);
    one->start(2);
    desktop.clock().advance(1);
    one->start(2);  // again: the time begins anew
    desktop.clock().advance(1.5);
    // The clock stands at 2.5 s. Counted from the first start, the time would have ended at 2 s
    // and the last particles, living 0.5 s, would be gone; counted from the second it goes on
    // until 3 s.
    EXPECT_NEAR(static_cast<double>(one->count()), 20, 3);
    EXPECT_EQ(one->width(), 0);
    EXPECT_EQ(desktop.stage->hit({0, 0}), node);
    desktop.clock().advance(2);
    EXPECT_EQ(one->count(), 0u);
    EXPECT_EQ(loop().rest(), FOREVER);  // nothing ticks for an emitter that rests
}

}  // namespace
}  // namespace tilvora
