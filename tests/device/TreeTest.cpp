#include <gtest/gtest.h>

#include <string>

#include "base/App.h"
#include "base/Clock.h"
#include "base/Time.h"
#include "device/Button.h"
#include "device/Desktop.h"
#include "device/Gestures.h"
#include "device/Shapes.h"
#include "device/Timeline.h"
#include "device/Touches.h"
#include "device/Tween.h"

namespace tilvora {
namespace {

NodePtr pad(const std::string& name, const Rect& box) {
    auto node = std::make_shared<Pad>(Size{box.width, box.height});
    node->setName(name);
    node->setPosition({box.x, box.y});
    return node;
}

struct TreeTest : testing::Test {
    ScriptedDesktop desktop;
    const NodePtr& root = desktop.stage->root();
};

TEST_F(TreeTest, BoxesTakeInScaleTurnAndChildren) {
    const auto box = std::make_shared<Node>();
    root->add(box);
    box->add(pad("a", {10, 10, 20, 10}));
    EXPECT_EQ(box->stageBounds(), (Rect{10, 10, 20, 10}));
    box->setScaleX(-2);
    EXPECT_EQ(box->stageBounds(), (Rect{-60, 10, 40, 10}));
    box->setScale(0);
    box->setWidth(40);
    EXPECT_EQ(box->scaleX(), 2);
    box->setScale(1);
    box->setRotation(90);
    EXPECT_NEAR(box->stageBounds().x, -20, 1e-9);
    EXPECT_NEAR(box->stageBounds().height, 20, 1e-9);
    box->setVisible(false);
    EXPECT_NEAR(box->width(), 10, 1e-9);
    const Point there = convert({3, 4}, *box->child("a"), *root);
    EXPECT_NEAR(there.x, -14, 1e-9);
    EXPECT_NEAR(there.y, 13, 1e-9);
}

TEST_F(TreeTest, OneParentAndAnOrder) {
    const NodePtr a = pad("a", {}), b = pad("b", {}), c = pad("c", {}), other = std::make_shared<Node>();
    const auto order = [&] {
        std::string names;
        for (const NodePtr& child : root->children()) names += child->name();
        return names;
    };
    for (const NodePtr& node : {a, b, c}) root->add(node);
    root->raise(a);
    EXPECT_EQ(order(), "bca");
    root->restoreOrder();
    EXPECT_EQ(order(), "abc");
    root->swap(a, c);
    root->add(b, 0);
    EXPECT_EQ(order(), "bca");
    root->add(other);
    other->add(b);
    EXPECT_EQ(order(), "ca");
    EXPECT_EQ(b->parent(), other);
    EXPECT_THROW(b->add(other), std::logic_error);
}

TEST_F(TreeTest, ANodeBuildsItselfOnStageOnceAndEndsWithAllInIt) {
    struct Screen : Node {
        int built = 0, calls = 0;
        void onStage() override {
            ++built;
            add(pad("inside", {}));
        }
        void call() { ++calls; }
    };
    const auto screen = std::make_shared<Screen>();
    const auto holder = std::make_shared<Node>();
    holder->add(screen);
    EXPECT_EQ(screen->built, 0);
    root->add(holder);
    holder->detach();
    root->add(holder);
    EXPECT_EQ(screen->built, 1);

    const NodePtr inside = screen->child("inside");
    time().after(1, screen.get(), &Screen::call);
    tween(inside, 1).to({.x = 9});
    holder->destroy();
    desktop.clock().advance(2);
    EXPECT_TRUE(inside->isDestroyed());
    EXPECT_EQ(screen->calls, 0);
    EXPECT_EQ(inside->x(), 0);
    root->add(holder);
    EXPECT_EQ(root->children().size(), 0u);
}

/// Writes what it hears as one line.
struct Listener : Owner {
    std::string log;
    Point last;
    NodePtr toDestroy;
    void onTouch(const Touch& touch) {
        log += "bmec"[static_cast<int>(touch.phase)] + touch.target->name() + " ";
        last = touch.place;
        if (toDestroy) toDestroy->destroy();
    }
    void onPress() { log += "press "; }
    void onGesture(const Touch&) { log += "gesture "; }
};

TEST_F(TreeTest, ATouchKeepsItsTargetAndIsHeardOnceOnTheWayUp) {
    Listener listener;
    const NodePtr tile = pad("tile", {100, 100, 50, 50}), cover = pad("cover", {100, 100, 10, 10});
    cover->setTouchable(false);
    for (const NodePtr& node : {tile, cover}) root->add(node);
    tile->onTouch(&listener, &Listener::onTouch);
    root->onTouch(&listener, &Listener::onTouch);
    desktop.finger.press({105.4, 105.4});
    desktop.finger.moveTo(Point{700, 600});
    const auto elsewhere = std::make_shared<Node>();
    root->add(elsewhere);
    elsewhere->add(tile);
    desktop.finger.release();
    EXPECT_EQ(listener.log, "btile mtile etile ");
    EXPECT_EQ(listener.last, (Point{700, 600}));
}

TEST_F(TreeTest, EveryTouchCloses) {
    const struct {
        const char* what;
        void (*happens)(TreeTest&, const NodePtr&);
    } cases[] = {{"destroyed", [](TreeTest&, const NodePtr& node) { node->destroy(); }},
                 {"left untouchable", [](TreeTest&, const NodePtr& node) { node->setTouchable(false); }},
                 {"asked for", [](TreeTest&, const NodePtr&) { touch().cancel(); }},
                 {"the app goes behind", [](TreeTest&, const NodePtr&) {
                      app().setActive(true);
                      app().setActive(false);
                  }}};
    for (const auto& c : cases) {
        Listener listener;
        const NodePtr tile = pad("t", {0, 0, 50, 50});
        root->add(tile);
        root->onTouch(&listener, &Listener::onTouch);
        desktop.finger.press({5, 5});
        c.happens(*this, tile);
        desktop.clock().advance(0);
        desktop.finger.release();
        EXPECT_EQ(listener.log, "bt ct ") << c.what;
        root->clear();
    }
}

TEST_F(TreeTest, ButtonsActOnReleaseAboveThem) {
    Listener listener;
    const auto button = std::make_shared<Button>(&listener, &Listener::onPress);
    button->setName("button");
    button->add(pad("art", {0, 0, 100, 50}));
    root->add(button);
    desktop.finger.press("button");
    EXPECT_EQ(button->scaleX(), 0.95);
    desktop.finger.release();
    EXPECT_EQ(listener.log, "press ");
    desktop.clock().advance(1);
    EXPECT_EQ(button->scaleX(), 1);
    desktop.finger.drag({50, 20}, {600, 400});
    button->setLook(Button::Disabled);
    desktop.finger.tap("button");
    EXPECT_EQ(listener.log, "press ");
}

TEST_F(TreeTest, Gestures) {
    Listener listener;
    const NodePtr board = pad("board", {0, 0, 800, 600});
    root->add(board);
    Gesture twice(board, Gesture::DoubleTap, &listener, &Listener::onGesture);
    desktop.finger.tap({100, 100});
    desktop.clock().advance(0.6);
    desktop.finger.tap({100, 100});
    EXPECT_EQ(listener.log, "");
    desktop.finger.tap({105, 100});
    EXPECT_EQ(listener.log, "gesture ");
    Gesture left(board, Gesture::SwipeLeft, &listener, &Listener::onGesture);
    desktop.finger.drag({100, 100}, {400, 120});
    EXPECT_EQ(listener.log, "gesture ");
    desktop.finger.drag({400, 100}, {100, 120});
    EXPECT_EQ(listener.log, "gesture gesture ");
}

TEST_F(TreeTest, TweensReadTheirStartWhenTheyStartAndTakeOver) {
    struct Ends : Owner {
        std::string log;
        void end(const char* name) { log += name; }
    } ends;
    const NodePtr node = pad("a", {0, 0, 10, 10});
    root->add(node);
    tween(node, 2).to({.x = 100, .y = 100}).ease(Ease::Linear).then(&ends, &Ends::end, "1");
    tween(node, 1).delay(1).to({.x = 0}).ease(Ease::Linear).then(&ends, &Ends::end, "2");
    desktop.clock().advance(1.5);
    EXPECT_NEAR(node->x(), 25, 1);
    EXPECT_NEAR(node->y(), 75, 1);
    desktop.stage->stop();
    desktop.clock().advance(10);
    EXPECT_NEAR(node->y(), 75, 1);
    desktop.stage->start();
    desktop.clock().advance(1);
    EXPECT_EQ(node->x(), 0);
    EXPECT_EQ(node->y(), 100);
    EXPECT_EQ(ends.log, "12");
    tween(node, 0).to({.alpha = 0.5});
    EXPECT_EQ(node->alpha(), 1);
    desktop.clock().advance(0.1);
    EXPECT_EQ(node->alpha(), 0.5);
}

TEST_F(TreeTest, ATimelineStandsStillWithTheDisplay) {
    Listener listener;
    Timeline line(&listener);
    line.at(1, &listener, &Listener::onPress);
    line.at(3, &listener, &Listener::onPress);
    desktop.clock().advance(0.5);
    desktop.stage->stop();
    desktop.clock().advance(5);
    EXPECT_EQ(listener.log, "");
    desktop.stage->start();
    desktop.clock().advance(1);
    EXPECT_EQ(listener.log, "press ");
    line.cancel();
    desktop.clock().advance(5);
    EXPECT_EQ(listener.log, "press ");
}

}  // namespace
}  // namespace tilvora
