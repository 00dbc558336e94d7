/*
 * Builds small trees of nodes under the fixture's root and compares bounds, order, parents and
 * life cycle with fixed values. The geometry and order tests ask the tree straight after a change,
 * with no clock step in between, so an answer may not wait for the next frame. The later tests
 * move desktop.clock() forward to let timers, tweens and stage events run. They hold nodes by
 * shared or weak pointers, so that they can still ask what became of them after destroy().
 */
#include "base/App.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "tests/device/Pads.h"

namespace tilvora {
namespace {

using TreeTest = StageTest;

// Compares two opposite corners, so that a shift and a wrong size both show. The tolerance takes
// up the rounding that turning brings.
void expectNear(const Rect& a, const Rect& b, const char* what) {
    EXPECT_TRUE(std::abs(a.x - b.x) + std::abs(a.y - b.y) < 1e-9 &&
                std::abs(a.right() - b.right()) + std::abs(a.bottom() - b.bottom()) < 1e-9)
        << what << ": " << a.x << "," << a.y << " " << a.width << "x" << a.height;
}

TEST_F(TreeTest, BoxesTakeInScaleTurnAndChildren) {
    const auto box = std::make_shared<Node>();
    root->add(box);
    box->add(pad("a", {10, 10, 20, 10}));
    expectNear(box->stageBounds(), {10, 10, 20, 10}, "plain");
    // x runs from 10 to 30; times -2 that is -20 to -60, so the bounds start at -60 and the width
    // stays positive.
    box->setScaleX(-2);
    expectNear(box->stageBounds(), {-60, 10, 40, 10}, "mirrored");
    // At scale 0 the box has no width to start from, so setWidth has to work from the unscaled 20:
    // 40 / 20 gives scale 2.
    box->setScale(0);
    box->setWidth(40);
    EXPECT_EQ(box->scaleX(), 2);
    box->setScale(1);
    box->setRotation(90);
    // A quarter turn sends (x, y) to (-y, x): x 10 to 30 and y 10 to 20 become x -20 to -10 and y
    // 10 to 30.
    expectNear(box->stageBounds(), {-20, 10, 10, 20}, "turned");
    // What is asked for above stays fresh when something changes below a turned node.
    expectNear(root->ownBounds(), {-20, 10, 10, 20}, "all");
    for (const double x : {60, 110}) {
        box->child("a")->setX(x);
        expectNear(root->ownBounds(), {-20, x, 10, 20}, "all, after a change in the turned one");
    }
    // Neither hiding nor clipping changes the width, which is the pad's height of 10 because of
    // the turn.
    box->setVisible(false);
    box->setClip(Rect{0, 0, 1, 1});
    EXPECT_NEAR(box->width(), 10, 1e-9);
    // The pad lies at (110, 10) by now, so (3, 4) is (113, 14) in the box and (-14, 113) after the
    // turn.
    const Point there = convert({3, 4}, *box->child("a"), *root);
    EXPECT_NEAR(there.x, -14, 1e-9);
    EXPECT_NEAR(there.y, 113, 1e-9);
}

TEST_F(TreeTest, ANodeCanMoveToAnotherParentAndStayAsItIs) {
    const struct {
        const char* what;
        double scaleX, scaleY, rotation;
    } parents[] = {{"plain", 1, 1, 0}, {"small", 0.5, 0.5, 0}, {"mirrored", -1, 1, 0}, {"turned", 2, 2, 30}};
    const NodePtr child = pad("child", {5, 6, 40, 10});
    child->setRotation(10);
    root->add(child);
    const Rect before = child->stageBounds();
    for (const auto& p : parents) {
        const auto parent = std::make_shared<Node>();
        parent->setPosition({100, 50});
        parent->setScaleX(p.scaleX);
        parent->setScaleY(p.scaleY);
        parent->setRotation(p.rotation);
        root->add(parent);
        // Each round also takes the child out of the parent before, so its old scale and turn must
        // be undone as the new ones are allowed for. Both scales of a parent are equal in size, so
        // the turned child needs no skew.
        parent->addInPlace(child);
        EXPECT_EQ(child->parent(), parent);
        expectNear(child->stageBounds(), before, p.what);
    }
}

TEST_F(TreeTest, OneParentAndAnOrder) {
    const NodePtr a = pad("a", {}), b = pad("b", {}), c = pad("c", {}), other = std::make_shared<Node>();
    const auto order = [&] {
        std::string names;
        for (const NodePtr& child : root->children()) names += child->name();
        return names;
    };
    for (const NodePtr& node : {a, b, c}) root->add(node);
    // The argument comes out of the very list that raise() reorders.
    root->raise(root->children()[0]);
    EXPECT_EQ(order(), "bca");
    const NodePtr d = pad("d", {}), e = pad("e", {}), f = pad("f", {});
    root->add(d, 0);
    root->add(e, 2);
    root->add(f);
    EXPECT_EQ(order(), "dbecaf");
    for (const NodePtr& node : {d, e, f}) node->detach();
    // The position counts without b itself: "bca" becomes "ca", and place 1 lies between the two.
    root->add(b, 1);
    EXPECT_EQ(order(), "cba");
    root->add(other);
    other->add(b);
    // The node other has no name and adds nothing to the string, though it is a child of root as
    // well.
    EXPECT_EQ(order(), "ca");
    EXPECT_EQ(b->parent(), other);
    // b lies in other already, so this would close a ring.
    EXPECT_THROW(b->add(other), std::logic_error);
}

TEST_F(TreeTest, NamesAreARegister) {
    const NodePtr first = pad("window", {}), second = pad("window", {}), panel = pad("panel", {});
    root->add(first);
    root->add(panel);
    root->add(second);
    // Of two children with the same name the earlier one answers.
    EXPECT_EQ(root->child("window"), first);
    root->detachAllBut("panel");
    EXPECT_EQ(root->children(), std::vector{panel});
    EXPECT_FALSE(first->isDestroyed());
}

TEST_F(TreeTest, ANodeBuildsItselfOnStageOnceAndEndsWithAllInIt) {
    struct Screen : Node {
        int built = 0, ended = 0, calls = 0;
        void onStage() override {
            ++built;
            add(pad("inside", {}));
        }
        void onDestroyed() override {
            ++ended;
            if (const NodePtr holder = parent()) holder->clear();  // takes its siblings along
        }
        void call() { ++calls; }
    };
    const auto screen = std::make_shared<Screen>(), sibling = std::make_shared<Screen>();
    auto holder = std::make_shared<Node>();
    holder->add(screen);
    holder->add(sibling);
    EXPECT_EQ(screen->built, 0);
    root->add(holder);
    holder->detach();
    root->add(holder);
    EXPECT_EQ(screen->built, 1);

    const NodePtr inside = screen->child("inside");
    // The timer and the tween would both be over after 1 s, so advancing by 2 shows that the
    // destruction stopped them.
    time().after(1, screen.get(), &Screen::call);
    tween(inside, 1).to({.x = 9});
    holder->destroy();
    EXPECT_EQ(screen->ended + sibling->ended, 2);
    desktop.clock().advance(2);
    EXPECT_TRUE(inside->isDestroyed());
    EXPECT_EQ(screen->calls, 0);
    EXPECT_EQ(inside->x(), 0);
    // A destroyed node is not taken in again, so root stays empty.
    root->add(holder);
    EXPECT_EQ(root->children().size(), 0u);
}

TEST_F(TreeTest, NobodyIsFreedInsideTheirOwnEvent) {
    struct Window : Node {
        void close() {
            destroy();
            setName("closed");  // would write into freed memory
        }
    };
    auto window = std::make_shared<Window>();
    const std::weak_ptr<Node> watched = window;
    root->add(window);
    time().after(0, window.get(), &Window::close);
    // From here on root is the only lasting owner, and destroy() inside close() gives that share
    // up while the method still runs.
    window.reset();
    desktop.clock().advance(0.1);
    EXPECT_TRUE(watched.expired());
}

TEST_F(TreeTest, TheStageTellsWhenItIsReady) {
    struct Listener : Owner {
        int heard = 0;
        // Adds 1 only if the app is active already, so a sum of 1 proves both the state and a
        // single call.
        void onReady() { heard += app().isActive(); }
    } listener;
    desktop.stage->listen(GRAPHICS_READY, &listener, &Listener::onReady);
    desktop.clock().advance(1);
    EXPECT_EQ(listener.heard, 1);
}

}  // namespace
}  // namespace tilvora
