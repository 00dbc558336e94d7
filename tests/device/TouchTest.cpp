/*
 * Drives buttons, gestures and the sorting of several fingers with scripted touches on a stage,
 * and compares what listeners hear with an expected log. A scripted finger on the desktop presses
 * the stage directly, while Fingers takes raw events of numbered fingers and decides which of them
 * becomes the one touch. Much depends on time, so the tests move a clock by hand and let a second
 * pass between cases where an earlier tap could spoil the next. Cases share the root, which is
 * cleared after use or has its nodes set back.
 */
#include <sstream>

#include "base/App.h"
#include "base/Device.h"
#include "device/Button.h"
#include "device/Fingers.h"
#include "device/Gestures.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "tests/device/Pads.h"

namespace tilvora {
namespace {

using TouchTest = StageTest;

/// Writes what it hears as one line.
struct Listener : Owner {
    std::string log;
    Touch last;
    void onTouch(const Touch& touch) {
        // The phase picks the letter by its number, 0 to 3, so a touch that begins on "tile" adds
        // "btile ". The letters stand for begun, moved, ended and cancelled.
        log += "bmec"[static_cast<int>(touch.phase)] + touch.target->name() + " ";
        last = touch;
        // The copy is read after the event, when the node may be gone, so it keeps no pointer to
        // it.
        last.target = nullptr;
    }
    void onPress() { log += "press "; }
    void onPressBelow() { log += "below "; }
    void onGesture(const Touch&) { log += "gesture "; }
};

TEST_F(TouchTest, TheTopmostVisibleTouchableNodeIsHit) {
    const NodePtr below = pad("below", {0, 0, 50, 50}), above = pad("above", {0, 0, 50, 50});
    const auto holder = std::make_shared<Node>();
    // The upper pad sits in a holder, so the cases can change either the pad itself or something
    // around it.
    holder->add(above);
    root->add(below);
    root->add(holder);
    // A transparent node still takes touches, but a hidden one or one without any extent doesn't.
    // The clip starts at x = 20 and so leaves out the point at 10.
    const struct {
        const char *what, *hit;
        void (*change)(Node& above, Node& holder);
    } cases[] = {
        {"as it is", "above", [](Node&, Node&) {}},
        {"transparent", "above", [](Node& above, Node&) { above.setAlpha(0); }},
        {"hidden", "below", [](Node& above, Node&) { above.setVisible(false); }},
        {"untouchable", "below", [](Node&, Node& holder) { holder.setTouchable(false); }},
        {"clipped away", "below", [](Node&, Node& holder) { holder.setClip(Rect{20, 0, 50, 50}); }},
        {"scaled to nothing", "below", [](Node& above, Node&) { above.setScale(0); }},
        {"as thin as a line", "below", [](Node&, Node& holder) { holder.setScaleY(0); }},
    };
    for (const auto& c : cases) {
        c.change(*above, *holder);
        EXPECT_EQ(desktop.stage->hit({10, 10})->name(), c.hit) << c.what;
        // The nodes are shared by all cases, so every change is taken back here, whichever it was.
        // A uniform scale of 1 also restores the height alone.
        above->setAlpha(1);
        above->setVisible(true);
        above->setScale(1);
        holder->setTouchable(true);
        holder->setClip({});
        holder->setScale(1);
    }
}

TEST_F(TouchTest, ATouchKeepsItsTargetAndIsHeardOnceOnTheWayUp) {
    Listener listener, later;
    const NodePtr tile = pad("tile", {100, 100, 50, 50});
    const auto layer = std::make_shared<Node>(), other = std::make_shared<Node>();
    layer->setName("tiles_layer");
    for (const NodePtr& node : {layer, other}) root->add(node);
    layer->add(tile);
    // Tile and layer share one listener on purpose: the log would show each phase twice if it were
    // told once per node.
    tile->onTouch(&listener, &Listener::onTouch);
    layer->onTouch(&listener, &Listener::onTouch);
    other->onTouch(&later, &Listener::onTouch);
    desktop.finger.isMouse = true;
    desktop.finger.press({105.4, 105.4});
    desktop.finger.moveTo(Point{700.3, 600});
    // The way up is settled when the touch begins. The new parent listens as well, but its log
    // must stay empty.
    other->add(tile);  // who heard the beginning hears the end, and nobody else
    desktop.finger.release();
    EXPECT_EQ(listener.log, "btile mtile etile ");
    // Places arrive in whole pixels: 700.3 becomes 700.
    EXPECT_EQ(listener.last.place, (Point{700, 600}));
    EXPECT_TRUE(listener.last.byMouse);
    EXPECT_EQ(later.log, "");
}

TEST_F(TouchTest, EveryTouchCloses) {
    // Whatever happens in mid-touch, the log must close with an end or a cancel. A tile taken out
    // of the tree still gets its ordinary end, while a destroyed one is cancelled. A second press
    // without a release first cancels the old touch and then begins a new one.
    const struct {
        const char *what, *log;
        void (*happens)(const NodePtr&);
    } cases[] = {{"destroyed", "bt ct ", [](const NodePtr& node) { node->destroy(); }},
                 {"left untouchable", "bt ct ", [](const NodePtr& node) { node->setTouchable(false); }},
                 {"off and on again", "bt et ",
                  [](const NodePtr& node) {
                      node->setTouchable(false);
                      node->setTouchable(true);
                  }},
                 {"out of the tree", "bt et ", [](const NodePtr& node) { node->detach(); }},
                 {"its end was lost", "bt ct bt et ", [](const NodePtr&) { touch().down({5, 5}); }},
                 {"asked for", "bt ct ", [](const NodePtr&) { touch().cancel(); }},
                 {"the app goes behind", "bt ct ", [](const NodePtr&) { app().setActive(false); }}};
    for (const auto& c : cases) {
        // The last case sends the app behind, so every round starts by bringing it back.
        app().setActive(true);
        Listener listener;
        const NodePtr tile = pad("t", {0, 0, 50, 50});
        root->add(tile);
        root->onTouch(&listener, &Listener::onTouch);
        desktop.finger.press({5, 5});
        c.happens(tile);
        // A turn without any time passing. A tile that is still untouchable now loses its touch;
        // one that was switched off and on again in between keeps it.
        desktop.clock().advance(0);
        desktop.finger.release();
        EXPECT_EQ(listener.log, c.log) << c.what;
        root->clear();
    }
}

/// Two thumbs in a hurry, a phone that is held with a thumb on it, a palm.
TEST_F(TouchTest, FingersShareTheTouch) {
    // 1 is on a tile, 2 on a button, 3 on the ground: each comes (v), goes (^) or moves (> and back <). Seconds pass.
    const struct {
        const char *story, *hands, *log;
    } cases[] = {{"taps that overlap", "1v .1 2v .1 1^ .1 2^", "bt et bb eb "},
                 {"one within the other", "1v .1 2v 2^ .1 1^", "bt et bb eb "},
                 {"the second drags", "1v .1 2v 2> .1 1^ 2> 2^", "bt et bb mb mb eb "},
                 {"a palm comes second", "1v .1 2v .1 1^ 1 2> 2^", "bt et "},
                 {"a palm comes first", "1v .1 2v 2^ 1 1^", "bt ct bb eb "},
                 {"its finger drags late", "1v .1 2v 1 2> 2^ 1^", "bt ct bb mb eb "},
                 {"it lies on nothing", "3v .1 2v 2^ 3^", "bg cg bb eb "},
                 {"its finger drags at once", "3v .1 2v 2> 2^ 3^", "bg cg bb mb eb "},
                 {"it follows a finger that rests", "1v 1 3v 1> 1^ 3^", "bt mt et "},
                 {"a palm comes with it, on nothing", "1v 3v .1 1^ .1 3^", "bt et "},
                 {"a palm brushes the ground while it holds a tile", "1v 3v .1 3^ 1 1> 1^", "bt mt et "},
                 {"a palm comes on a tile while it holds another", "2v 1 1v 2> 2^ 1^", "bb mb eb "},
                 {"a long press beside a palm", "3v .1 2v .2 2^ 3^", "bg cg bb eb "},
                 {"it scrolls", "3v 3> .3 2v .1 2^ 3^", "bg mg eg bb eb "},
                 {"a finger rests", "1v 1 2v 2^ 1^", "bt ct bb eb "},
                 {"it rolls", "3v 3> 1 2v 2^ 3^", "bg mg cg bb eb "},
                 {"it drags", "1v 1> 19 2v 2^ 1> 1^", "bt mt mt et "},
                 {"it drags to and fro", "1v 1> 1 1< 2v 2^ 1> 1^", "bt mt mt mt et "},
                 {"it drags later", "1v .1 2v 2^ 1> 1 1^", "bt mt et "},
                 {"its palm follows and rolls", "1v 1 3v .1 3> 1> 1^ 3^", "bt mt et "},
                 {"its end never comes", "1v 1> 21 2v 2^", "bt mt ct bb eb "},
                 {"the system tells no more of it", "1v 1> ! 3v .1 3^", "bt mt ct bg eg "}};
    for (const auto& c : cases) {
        Listener listener;
        const NodePtr pads[] = {pad("t", {0, 0, 200, 200}), pad("b", {300, 0, 200, 200}), pad("g", {0, 300, 800, 300})};
        for (const NodePtr& each : pads) {
            // Tile and button show the hand cursor and the ground doesn't; that sets things to
            // press apart from what the stories call nothing.
            each->setHandCursor(each != pads[2]);
            each->onTouch(&listener, &Listener::onTouch);
            root->add(each);
        }
        Fingers fingers;
        // Where each finger is now. A later move or release starts from the place that the last
        // move has left.
        Point places[] = {{100, 100}, {400, 100}, {100, 400}};
        std::istringstream hands(c.hands);
        for (std::string does; hands >> does;) {
            // "1v" gives finger 0 and "3>" gives finger 2. For times and for "!" the number is
            // meaningless, and those branches don't use it.
            const int finger = does[0] - '1';
            if (does == "!") {
                fingers.lose();
            } else if (does.back() == 'v') {
                fingers.down(finger, places[finger]);
            } else if (does.back() == '^') {
                fingers.up(finger, places[finger]);
            } else if (does.back() == '>' || does.back() == '<') {
                // Sixty pixels down or back up, far enough to be a drag. A second step leaves the
                // upper pads, but the touch stays with its target.
                places[finger].y += does.back() == '>' ? 60 : -60;
                fingers.move(finger, places[finger]);
            } else {
                // What ends in a digit is a time: ".1" lets a tenth of a second pass and "19"
                // nineteen seconds.
                desktop.clock().advance(std::stod(does));
            }
        }
        EXPECT_EQ(listener.log, c.log) << c.story;
        // The stage is emptied and a second goes by, so the next story doesn't begin in the wake
        // of this one.
        root->clear();
        desktop.clock().advance(1);
    }
}

TEST_F(TouchTest, AfterAPalmWhatCostsIsPressedAtOnce) {
    Listener listener;
    const auto button =
        std::make_shared<Button>(Callback<>(&listener, &Listener::onPress), ButtonOptions{.costs = true});
    button->add(pad("art", {0, 0, 100, 50}));
    for (const NodePtr& node : {pad("ground", {0, 0, 800, 600}), NodePtr(button)}) root->add(node);
    Fingers fingers;
    // The palm on the ground stays down to the end, so the press is heard without its lifting and
    // without the clock moving after the tap.
    fingers.down(1, {400, 400});
    desktop.clock().advance(0.1);
    fingers.down(2, {50, 25});
    fingers.up(2, {50, 25});
    EXPECT_EQ(listener.log, "press ");
}

TEST_F(TouchTest, ATapThatHadToWaitIsMeantForWhatWasThere) {
    const struct {
        const char* what;
        void (*happens)(const NodePtr& above);  // while it waits
        // An empty log matters as much as a press: when the upper button goes away, the one below
        // lies under the same place, and the tap must not fall through to it.
        const char* log;
    } cases[] = {
        {"it is there", [](const NodePtr&) {}, "press "},
        {"the first tap closes the window", [](const NodePtr& above) { above->detach(); }, ""},
        {"the button comes to mean something else", [](const NodePtr& above) { touch().changed(*above); }, ""}};
    for (const auto& c : cases) {
        Listener listener;
        // Both buttons cover the same area from 300 to 500, and the one added later lies on top.
        const auto add = [&](const char* name, void (Listener::*press)()) {
            const auto button = std::make_shared<Button>(Callback<>(&listener, press));
            button->setName(name);
            button->add(pad("art", {300, 0, 200, 200}));
            root->add(button);
            return button;
        };
        root->add(pad("first", {0, 0, 200, 200}));
        // Makes the first pad something to press, so the second finger has to wait for the first.
        root->child("first")->setHandCursor(true);
        add("below", &Listener::onPressBelow);
        const NodePtr above = add("above", &Listener::onPress);
        Fingers fingers;
        fingers.down(1, {100, 100});
        fingers.down(2, {400, 100});
        fingers.up(2, {400, 100});
        // The second finger has come and gone by now, but its tap is still held back. What changes
        // here lies between the touch and its delivery.
        c.happens(above);
        desktop.clock().advance(0.4);
        fingers.up(1, {100, 100});
        EXPECT_EQ(listener.log, c.log) << c.what;
        root->clear();
        desktop.clock().advance(1);
    }
}

/// One thumb sorts, the other lays the sets that this brings together.
TEST_F(TouchTest, ATapThatHadToWaitMayMeetAButtonThatTheFirstHasEnabled) {
    Listener listener;
    // Built before the button that presses it, because the first one's callback holds its address:
    // pressing the first calls setLook on the second with Enabled.
    const auto second = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress));
    const auto first = std::make_shared<Button>(second.get(), &Button::setLook, Button::Enabled);
    second->setLook(Button::Disabled);
    first->add(pad("art", {0, 0, 200, 200}));
    second->add(pad("art", {300, 0, 200, 200}));
    for (const auto& button : {first, second}) root->add(button);
    Fingers fingers;
    fingers.down(1, {100, 100});
    fingers.down(2, {400, 100});
    // Lifting the first finger presses the first button, which enables the second. The waiting tap
    // is judged by the look at delivery and not by the one at the moment of touching.
    fingers.up(1, {100, 100});
    fingers.up(2, {400, 100});
    EXPECT_EQ(listener.log, "press ");
}

TEST_F(TouchTest, Buttons) {
    // The art covers 100 by 50, so the edge is just inside its corner and the last point is well
    // outside.
    const Point inside{50, 25}, edge{1, 1}, elsewhere{600, 400};
    // A press shrinks the button, but that must not push a finger at the edge off it. Sliding away
    // loses the press unless the options allow a release anywhere or act on touching. A limited
    // look still presses; a disabled one doesn't.
    const struct {
        const char* what;
        ButtonOptions options;
        Button::Look look;
        Point from, to;
        const char* log;
    } cases[] = {{"pressed", {}, Button::Enabled, inside, inside, "press "},
                 {"at its edge, though it shrinks", {.pressed = {.scale = 0.8}}, Button::Enabled, edge, edge, "press "},
                 {"slid off", {}, Button::Enabled, inside, elsewhere, ""},
                 {"slid off, and it may",
                  {.acts = ButtonOptions::OnReleaseAnywhere},
                  Button::Enabled,
                  inside,
                  elsewhere,
                  "press "},
                 {"at once", {.acts = ButtonOptions::AtOnce}, Button::Enabled, inside, elsewhere, "press "},
                 {"disabled", {}, Button::Disabled, inside, inside, ""},
                 {"limited", {}, Button::Limited, inside, inside, "press "}};
    for (const auto& c : cases) {
        Listener listener, below;
        const NodePtr ground = pad("ground", {0, 0, 800, 600});
        // The ground listens separately to show that no touch passes through the button, not even
        // when it is disabled or the finger slides off.
        ground->onTouch(&below, &Listener::onTouch);
        const auto button = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress), c.options);
        button->add(pad("art", {0, 0, 100, 50}));
        button->setLook(c.look);
        root->add(ground);
        root->add(button);
        // The button has just been added; after a second it no longer counts as newly come.
        desktop.clock().advance(1);
        desktop.finger.press(c.from);
        desktop.finger.moveTo(c.to);
        desktop.finger.release();
        EXPECT_EQ(listener.log, c.log) << c.what;
        EXPECT_EQ(below.log, "") << c.what;
        root->clear();
    }
}

TEST_F(TouchTest, ASecondTapIsNotForWhatTheFirstHasUncovered) {
    // The times bracket each waiting period. A plain button is deaf at 0.25 seconds and hears at
    // 0.3; one that costs, or is final, needs more than 0.5. With a mouse a final one hears at 0.5
    // but not yet at 0.4. A second tap 35 pixels away is taken as meant for the new button, and so
    // is one beside the area of the old.
    const struct {
        bool closes;  // at the first press
        double after;
        Point first, second;
        const char* log;
        ButtonOptions below = {};
        bool byMouse = false;
    } cases[] = {{true, 0.25, {50, 25}, {50, 25}, "press "},
                 {true, 0.2, {99, 49}, {99, 49}, "press "},  // at its edge, though it shrinks
                 {true, 0.3, {50, 25}, {50, 25}, "press below "},
                 {true, 0.5, {50, 25}, {50, 25}, "press ", {.costs = true}},
                 {true, 0.6, {50, 25}, {50, 25}, "press below ", {.costs = true}},
                 {true, 0.4, {50, 25}, {50, 25}, "press ", {.isFinal = true}, true},  // a slow double click
                 {true, 0.5, {50, 25}, {50, 25}, "press below ", {.isFinal = true}, true},
                 {true, 0.5, {50, 25}, {50, 25}, "press ", {.isFinal = true}},
                 {true, 0.6, {50, 25}, {50, 25}, "press below ", {.isFinal = true}},
                 {true, 0.3, {50, 25}, {85, 25}, "press below ", {.isFinal = true}},  // meant for it
                 {true, 0.3, {50, 25}, {50, 25}, "press below ", {}, true},
                 {true, 0.2, {50, 25}, {110, 25}, "press below "},  // beside it
                 {false, 0.2, {50, 25}, {50, 25}, "press press "}};
    // Runs every case twice: what closes is first a button and then a plain node with a tap
    // gesture, since both must guard what they uncover.
    for (const bool isButton : {true, false}) {
        for (const auto& c : cases) {
            desktop.clock().advance(1);
            Listener listener;
            const auto below = std::make_shared<Button>(Callback<>(&listener, &Listener::onPressBelow), c.below);
            NodePtr above = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress));
            if (!isButton) above = std::make_shared<Node>();
            Gesture taps(above, Gesture::Tap, &listener, &Listener::onPress);
            // The gesture exists in both rounds, and switching it off for the button keeps one tap
            // from being written twice.
            taps.isOn = !isButton;
            below->add(pad("below", {0, 0, 300, 50}));
            above->add(pad("above", {0, 0, 100, 50}));
            root->add(below);
            root->add(above);
            desktop.finger.isMouse = c.byMouse;
            desktop.finger.tap(c.first);
            // The callbacks only write to the log, so the closing is done by hand right after the
            // first tap.
            if (c.closes) above->detach();
            desktop.clock().advance(c.after);
            desktop.finger.tap(c.second);
            EXPECT_EQ(listener.log, c.log) << isButton << ' ' << c.after << ' ' << c.second.x;
            root->clear();
        }
    }
}

/// A row of the chat lies over "Get tile" until it closes. The table lies behind it, and takes taps before the turn.
TEST_F(TouchTest, ASlowSecondTapIsOnlyForWhatWasInFront) {
    for (const bool isButtonInFront : {false, true}) {
        desktop.clock().advance(1);
        Listener listener;
        const NodePtr row = pad("row", {0, 0, 800, 50});
        const auto button =
            std::make_shared<Button>(Callback<>(&listener, &Listener::onPress), ButtonOptions{.isFinal = true});
        button->add(pad("art", {0, 0, 100, 50}));
        root->add(row);
        // Place 0 puts the button behind the row and place 1 in front of it. In both cases the row
        // gets the first tap, because the button is still untouchable.
        root->add(button, isButtonInFront ? 1 : 0);
        row->onTouch(&listener, &Listener::onTouch);
        button->setTouchable(false);
        desktop.finger.tap(Point{50, 25});
        // Row and button change roles without moving. After half a second a final button that was
        // covered is still deaf, while one that was in front all along hears the tap.
        row->setTouchable(false);
        button->setTouchable(true);
        desktop.clock().advance(0.5);
        desktop.finger.tap(Point{50, 25});
        EXPECT_EQ(listener.log, isButtonInFront ? "brow erow press " : "brow erow ");
        root->clear();
    }
}

/// A hint in the dark does as soon as it is touched.
TEST_F(TouchTest, ASecondTapIsNotForWhatIsUncoveredWhileTheFirstLasts) {
    Listener listener;
    const auto below = std::make_shared<Button>(Callback<>(&listener, &Listener::onPressBelow));
    below->add(pad("below", {0, 0, 100, 50}));
    const NodePtr hint = pad("hint", {0, 0, 100, 50});
    hint->onTouch(&listener, &Listener::onTouch);
    for (const NodePtr& node : {NodePtr(below), hint}) root->add(node);
    desktop.finger.press({50, 25});
    // Touching the hint has already done its work, so it gives up the touch while the finger is
    // down and is told of a cancel. The button below is uncovered from here on, before the
    // release.
    hint->setTouchable(false);
    desktop.finger.release();
    // No time has passed since the release. The tap must vanish altogether, with neither the hint
    // nor the button below hearing it.
    desktop.finger.tap(Point{50, 25});
    EXPECT_EQ(listener.log, "bhint chint ");
}

/// Of a tile that a message has uncovered.
TEST_F(TouchTest, ADragIsNoSecondTap) {
    // Starting from 50, a drag to 60 is still close enough to be the shaky second tap of somebody
    // who closed the message. One to 120 is plainly a drag and is heard in full, from its
    // beginning on.
    const struct {
        double to;
        const char* log;
    } cases[] = {{60, ""}, {120, "btile mtile mtile etile "}};
    for (const auto& c : cases) {
        desktop.clock().advance(1);
        Listener listener;
        const NodePtr tile = pad("tile", {0, 0, 100, 50});
        const auto ok = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress));
        ok->add(pad("ok", {0, 0, 100, 50}));
        for (const NodePtr& node : {tile, NodePtr(ok)}) root->add(node);
        desktop.finger.tap(Point{50, 25});
        ok->detach();
        tile->onTouch(&listener, &Listener::onTouch);
        // Drops the press that closed the message, so the log holds the drag alone.
        listener.log.clear();
        // Two steps give the two moves in the expected log. The last one lies outside the tile,
        // which keeps the touch all the same.
        desktop.finger.drag(Point{50, 25}, Point{c.to, 25}, 2);
        EXPECT_EQ(listener.log, c.log);
        root->clear();
    }
}

/// A switch is drawn anew each time.
TEST_F(TouchTest, QuickTapsAreAllHeardByWhatIsBuiltAnewUnderThem) {
    Listener listener;
    for (int tap = 0; tap < 4; ++tap) {
        root->clear();
        const auto button = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress));
        // A new button with the old name counts as the same one and hears every tap, though just
        // 0.2 seconds lie between them. The fourth has another name, so it is taken for something
        // new and stays silent.
        button->setName(tap < 3 ? "sound" : "buy");
        button->add(pad("art", {0, 0, 100, 50}));
        root->add(button);
        desktop.finger.tap(Point{50, 25});
        desktop.clock().advance(0.2);
    }
    EXPECT_EQ(listener.log, "press press press ");
}

TEST_F(TouchTest, AFingerOnItsWayPressesNothingThatHasJustComeByItself) {
    // The periods are the same as after a tap: more than 0.25 seconds for a plain button and more
    // than 0.5 for one that costs. The last case presses at once, because what has come lies
    // behind the button and surprises nobody.
    const struct {
        bool costs;
        double after;
        bool isPressed;
        bool isBehind = false;  // what has come
    } cases[] = {
        {false, 0.25, false}, {false, 0.3, true}, {true, 0.5, false}, {true, 0.6, true}, {true, 0, true, true}};
    for (const auto& c : cases) {
        desktop.clock().advance(1);
        Listener listener;
        const auto button =
            std::make_shared<Button>(Callback<>(&listener, &Listener::onPress), ButtonOptions{.costs = c.costs});
        button->add(pad("art", {0, 0, 100, 50}));
        const NodePtr come = pad("come", {0, 0, 100, 50});
        for (const NodePtr& node : {come, NodePtr(button)}) root->add(node);
        // Reports that a node has just come or changed, with no tap before it.
        touch().changed(c.isBehind ? *come : *button);
        desktop.clock().advance(c.after);
        desktop.finger.tap(Point{50, 25});
        EXPECT_EQ(listener.log, c.isPressed ? "press " : "") << c.costs << ' ' << c.after;
        root->clear();
    }
}

TEST_F(TouchTest, WhatCostsIsPressedWhereTheFingerCameDown) {
    Listener listener;
    const auto button =
        std::make_shared<Button>(Callback<>(&listener, &Listener::onPress),
                                 ButtonOptions{.acts = ButtonOptions::OnReleaseAnywhere, .costs = true});
    button->add(pad("offer", {0, 0, 600, 400}));
    root->add(button);
    // The drag begins and ends on the offer, and a release anywhere would do, yet 300 pixels are
    // too far for something that costs.
    desktop.finger.drag(Point{100, 100}, Point{400, 100});
    EXPECT_EQ(listener.log, "");
    // The same short drag is made twice. The first follows the long one without a pause and is
    // ignored; 0.4 seconds later the second one presses.
    for (const char* log : {"", "press "}) {  // nobody sees so soon what the last touch has done
        desktop.finger.drag(Point{100, 100}, Point{110, 100});
        EXPECT_EQ(listener.log, log);
        desktop.clock().advance(0.4);
    }
}

TEST_F(TouchTest, AFingertipFindsASmallButtonAndAPointerDoesNot) {
    // Around the button's middle at 310, a width of 109 reaches from 255.5 to 364.5. So a finger
    // at 355 hits it and one at 380 misses. The point at 260 is in reach of both buttons, but 40
    // from the middle of the other and 50 from this one.
    device().dotsPerInch = 400;  // 109 pixels are a fingertip
    const struct {
        const char* what;
        Point place;
        bool byMouse;
        const char* log;
    } cases[] = {{"on it", {310, 210}, false, "press "},
                 {"beside it", {355, 210}, false, "press "},
                 {"too far", {380, 210}, false, ""},
                 {"by mouse", {355, 210}, true, ""},
                 {"nearer to the next one", {260, 210}, false, "below "},
                 {"above it", {310, 160}, false, "press "}};
    for (const auto& c : cases) {
        desktop.clock().advance(1);
        Listener listener;
        const auto add = [&](Node& parent, const Rect& box, void (Listener::*press)()) {
            const auto button = std::make_shared<Button>(Callback<>(&listener, press));
            // The art starts at zero and the button is moved, so box is in the parent's measure.
            button->add(pad("art", {0, 0, box.width, box.height}));
            button->setPosition({box.x, box.y});
            parent.add(button);
            return button;
        };
        root->add(pad("ground", {0, 0, 800, 600}));
        add(*root, {300, 200, 20, 20}, &Listener::onPress);
        add(*root, {210, 200, 20, 20}, &Listener::onPressBelow);
        desktop.finger.isMouse = c.byMouse;
        desktop.finger.tap(c.place);
        EXPECT_EQ(listener.log, c.log) << c.what;
        root->clear();
    }
}

TEST_F(TouchTest, APressLeavesTheButtonsOwnMovementAlone) {
    Listener listener;
    const auto button = std::make_shared<Button>(&listener, &Listener::onPress);
    button->add(pad("art", {0, 0, 100, 50}));
    button->setScale(0);
    root->add(button);
    tween(button, 1).to({.scale = 1}).ease(Ease::Linear);
    // Halfway through the linear movement the button has half its width, 50. The press takes its
    // share of what is there at the moment, about 47.5, and doesn't set a size of its own.
    desktop.clock().advance(0.5);
    desktop.finger.press({2, 2});
    EXPECT_NEAR(button->width(), 0.95 * 50, 2);
    desktop.clock().advance(0.1);
    desktop.finger.release();
    desktop.clock().advance(1);
    // The movement has run to its end after the release, and nothing of the press is left over.
    EXPECT_EQ(button->width(), 100);
}

TEST_F(TouchTest, ATestsFingerPressesOnlyWhatAPersonCould) {
    const NodePtr holder = std::make_shared<Node>(), tile = pad("tile", {0, 0, 50, 50});
    holder->setName("holder");
    holder->add(tile);
    const NodePtr label = pad("label", {10, 10, 5, 5}), cover = pad("cover", {200, 0, 50, 50});
    // Touches go through the label to the tile around it, so naming the label still finds
    // something to press.
    label->setTouchable(false);
    tile->add(label);
    root->add(holder);
    root->add(cover);
    // The expected reason is part of the error's text; an empty one means that the tap must
    // succeed.
    const struct {
        const char *path, *why;
        void (*change)(Node& holder, Node& cover);
    } cases[] = {{"holder/tile", "", [](Node&, Node&) {}},
                 {"tile/label", "", [](Node&, Node&) {}},
                 {"nobody", "Nothing on the stage is called nobody", [](Node&, Node&) {}},
                 {"tile", "It is covered by cover", [](Node&, Node& cover) { cover.setX(0); }},
                 {"tile", "holder around it is hidden", [](Node& holder, Node&) { holder.setVisible(false); }},
                 {"tile", "outside the clip of holder", [](Node& holder, Node&) { holder.setClip(Rect{0, 0, 9, 9}); }},
                 {"tile", "outside the stage", [](Node& holder, Node&) { holder.setX(-100); }},
                 {"tile", "Touches go through it", [](Node& holder, Node&) { holder.setTouchable(false); }}};
    for (const auto& c : cases) {
        // Each change spoils one condition, on the holder around the tile or on the cover, and is
        // taken back at the end of the round.
        c.change(*holder, *cover);
        std::string why;
        try {
            desktop.finger.tap(c.path);
        } catch (const std::invalid_argument& error) {
            why = error.what();
        }
        // Looks for the reason if there is one, and otherwise insists that nothing was thrown.
        EXPECT_TRUE(*c.why ? why.find(c.why) != std::string::npos : why.empty()) << c.path << ": " << why;
        cover->setX(200);
        holder->setX(0);
        holder->setVisible(true);
        holder->setTouchable(true);
        holder->setClip({});
    }
}

TEST_F(TouchTest, ATestsFingerNamesWhatItCouldPress) {
    Listener listener;
    const auto add = [&](const NodePtr& parent, const char* name, const char* art, double x) {
        const auto button = std::make_shared<Button>(&listener, &Listener::onPress);
        button->setName(name);
        button->add(pad(art, {0, 0, 50, 50}));
        button->setX(x);
        parent->add(button);
        return button;
    };
    // Two windows have a button of the same name, so the name alone can't tell them apart.
    for (const double x : {0.0, 100.0}) {
        const auto window = std::make_shared<Node>();
        window->setName(x == 0 ? "gifts" : "settings");
        root->add(window);
        add(window, "ok", "stop_raster_button", x);
    }
    add(root, "item_0", "practice", 200);
    add(root, "disabled", "", 300)->setLook(Button::Disabled);
    add(root, "covered", "", 400);
    root->add(pad("cover", {400, 0, 50, 50}));
    // The first "ok" keeps its short name and the second gets its window in front. The button
    // called item_0 is offered by the name of its art. Disabled and covered buttons are left out.
    EXPECT_EQ(TestFinger::choices(), (std::set<std::string>{"ok", "practice", "settings/ok"}));
    // Taps every name that was offered, so the list and the finger must agree on what a name
    // means.
    for (const std::string& path : TestFinger::choices()) desktop.finger.tap(path);
    EXPECT_EQ(listener.log, "press press press ");
}

TEST_F(TouchTest, AListTakesTheTouchOver) {
    Listener outer, list, button;
    const NodePtr holder = std::make_shared<Node>(), tile = pad("t", {0, 0, 50, 50});
    holder->setName("l");
    holder->add(tile);
    root->add(holder);
    root->onTouch(&outer, &Listener::onTouch);
    holder->onTouch(&list, &Listener::onTouch);
    tile->onTouch(&button, &Listener::onTouch);
    desktop.finger.press({5, 5});
    // The holder takes over in mid-touch: tile and root are told of a cancel, and the rest goes to
    // the holder under its own name. The root hears no more of it, although it lies further up the
    // tree.
    touch().claim(*holder);
    // Releasing at another place brings a move first and then the end.
    desktop.finger.release({90, 5});
    EXPECT_EQ(list.log, "bt ml el ");
    EXPECT_EQ(button.log, "bt ct ");
    EXPECT_EQ(outer.log, "bt ct ");
}

TEST_F(TouchTest, AButtonsLooksLeaveItsOwnersFilterAlone) {
    Listener listener;
    const auto button = std::make_shared<Button>(Callback<>(&listener, &Listener::onPress),
                                                 ButtonOptions{.disabled = {.scale = 0.5, .filter = Filter().blur(3)}});
    button->add(pad("art", {0, 0, 100, 50}));
    const Filter glow = Filter().glow(0xFF0000);
    button->setFilter(glow);
    button->setLook(Button::Disabled);
    // The look halves the width, but its blur isn't reported as the button's filter, which is
    // still the glow set from outside.
    EXPECT_EQ(button->width(), 50);
    EXPECT_EQ(button->filter(), glow);
    button->setLook(Button::Enabled);
    EXPECT_EQ(button->width(), 100);
    EXPECT_EQ(button->filter(), glow);
}

TEST_F(TouchTest, Gestures) {
    Listener listener;
    const NodePtr board = pad("board", {0, 0, 800, 600});
    root->add(board);
    Gesture twice(board, Gesture::DoubleTap, &listener, &Listener::onGesture);
    desktop.finger.tap({100, 100});
    // Too long for a double tap, so the second tap starts a new pair. The third follows at once, 5
    // pixels aside, and completes it.
    desktop.clock().advance(0.6);
    desktop.finger.tap({100, 100});
    EXPECT_EQ(listener.log, "");
    desktop.finger.tap({105, 100});
    EXPECT_EQ(listener.log, "gesture ");
    Gesture left(board, Gesture::SwipeLeft, &listener, &Listener::onGesture);
    // A drag to the right must not count as a swipe to the left. The log keeps growing, so every
    // later expectation includes the gestures before it.
    desktop.finger.drag({100, 100}, {400, 120});
    EXPECT_EQ(listener.log, "gesture ");
    // 300 pixels to the left with 20 downwards is still a swipe to the left.
    desktop.finger.drag({400, 100}, {100, 120});
    EXPECT_EQ(listener.log, "gesture gesture ");
    left.isOn = false;
    desktop.finger.drag({400, 100}, {100, 120});
    EXPECT_EQ(listener.log, "gesture gesture ");
}

}  // namespace
}  // namespace tilvora
