/*
 * Drives a scrolling list with a scripted finger, wheel and clock, and checks which rows are
 * built, how far it scrolls and when a tap counts. Rows write to the fixture's log when they are
 * built and when their button is pressed. wait() advances the clock, hands that log over and
 * empties it, so each comparison sees only what is new.
 */
#include "ui/list/List.h"

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "device/Button.h"
#include "device/Desktop.h"
#include "device/Touches.h"
#include "framework/SizeManager.h"

namespace tilvora {
namespace {

struct ListTest : testing::Test, Owner {
    struct Row : RowOf<std::string> {
        Row(const std::string& text, ListTest* itsTest) : RowOf(text), test(itsTest) { setRow(200, 50); }
        void init() override {
            // Noted here and not in the constructor, because a row is made long before it is
            // built, and one that never comes into view is not built at all.
            test->log += data() + " ";
            const auto button = std::make_shared<Button>(test, &ListTest::onPress, data());
            button->setName(data());
            button->add(std::make_shared<ColourBox>(Size{100, 40}));
            add(button);
        }
        ListTest* test;
    };

    ListTest() {
        // Rows are 50 high in a view of 200, so four fill it; eight make 400 and can scroll from 0
        // to 200.
        list->setParams(220, 200, 200);
        desktop.stage->root()->add(list);
    }
    void fill(const std::string& names) {
        std::vector<List::RowPtr> rows;
        for (const char name : names) rows.push_back(std::make_shared<Row>(std::string(1, name), this));
        list->generateList(rows);
    }
    void onPress(const std::string& name) { log += name + "! "; }
    std::string wait(double seconds) {
        desktop.clock().advance(seconds);
        return std::exchange(log, "");
    }
    /// Moves with a pause at the end, so that nothing is thrown.
    void pull(double from, double to) {
        // Goes the way in four equal steps, 180 to 100 by way of 160, 140 and 120. The finger
        // stays down, so the caller has to release it.
        desktop.finger.press({110, from});
        for (int i = 1; i <= 4; ++i) {
            desktop.clock().advance(0.1);
            desktop.finger.moveTo({110, from + (to - from) * i / 4});
        }
    }

    ScriptedDesktop desktop;
    std::shared_ptr<List> list = std::make_shared<List>();
    std::string log;
};

TEST_F(ListTest, OnlyRowsInViewAreBuiltAndEqualOnesStay) {
    fill("abcdefgh");
    // Rows are built when the clock advances, for which zero seconds are enough.
    EXPECT_EQ(wait(0), "a b c d ");
    const List::RowPtr c = list->rows()[2];
    fill("xbcdefgh");
    EXPECT_EQ(wait(0), "x ");
    // fill() made a new row for "c" too, but the list kept the old object because its data is
    // equal.
    EXPECT_EQ(list->rows()[2], c);
    list->removeRow(0);
    // With "x" gone, the rows move up by one: "e" comes into view and "c" goes from index 2 to 1,
    // so to 50.
    EXPECT_EQ(wait(0), "e ");
    EXPECT_EQ(c->index(), 1);
    EXPECT_EQ(c->y(), 50);
    list->clear();
    EXPECT_EQ(list->numOfItems(), 0u);
    EXPECT_TRUE(c->isDestroyed());
    list->removeMe(c);  // its way out ended late
}

TEST_F(ListTest, FollowsTheFingerAndSpringsBack) {
    fill("abcdefgh");
    const struct {
        const char* what;
        double from, to, held, rests;
    } cases[] = {{"up", 180, 100, 80, 80},
                 {"past the end", 190, -30, 200 + 25, 200},  // 80 + 220 is 100 too far, of which a quarter counts
                 {"down", 10, 60, 150, 150},
                 {"past the top", 0, 250, -20, 0}};
    // The cases build on each other, each starting where the last came to rest. From 200, a pull
    // down by 50 therefore holds at 150.
    for (const auto& c : cases) {
        pull(c.from, c.to);
        EXPECT_NEAR(list->scrolled(), c.held, 1) << c.what;
        desktop.clock().advance(1);
        desktop.finger.release();
        desktop.clock().advance(2);
        EXPECT_NEAR(list->scrolled(), c.rests, 3) << c.what;
    }
    desktop.finger.press({110, 180});
    for (int i = 1; i <= 6; ++i) {
        // Ten units every 0.02 seconds and no pause before the release, so the list is thrown: it
        // has followed by 60 and then goes on by itself.
        desktop.clock().advance(0.02);
        desktop.finger.moveTo({110, 180 - 10.0 * i});
    }
    desktop.finger.release();
    EXPECT_NEAR(list->scrolled(), 60, 1);
    desktop.clock().advance(2);
    EXPECT_GT(list->scrolled(), 100) << "it glides on";
}

TEST_F(ListTest, AButtonFiresUnlessTheFingerScrolled) {
    const double slop = SizeManager::i().mmToPixels(SizeManager::i()._isSmallDevice ? 2.8 : 3.7);
    // Two rows fit the view and eight do not; the same limit must hold whether or not the list can
    // scroll.
    for (const std::string names : {"ab", "abcdefgh"}) {
        fill(names);
        // Empties the log of the built rows, which would otherwise mix with the presses.
        wait(0);
        const struct {
            double way;
            const char* log;
        } cases[] = {{0, "a! "}, {slop, "a! "}, {slop + 1, ""}};
        for (const auto& c : cases) {
            desktop.finger.press({30, 20});
            desktop.finger.moveTo({30, 20 + c.way});
            // The finger returns to where it began, so what counts is the farthest it went and not
            // where it is lifted.
            desktop.finger.moveTo({30, 20});
            desktop.finger.release();
            EXPECT_EQ(wait(2), c.log) << names << " " << c.way;
        }
    }
}

TEST_F(ListTest, ATapPressesARowThatTheWheelTurnsOrThatComesBackFromBeyondTheEnd) {
    fill("abcdefgh");
    desktop.touches->wheel({110, 100}, -1);
    // Long enough for the wheel to set the list moving, too short for it to arrive.
    wait(0.05);
    desktop.finger.tap(Point{30, 100});
    // Only the mark of a press is looked for, since the row under the finger depends on the scroll
    // and built rows are in the log too.
    EXPECT_NE(wait(1).find('!'), std::string::npos);
    desktop.finger.press({110, 180});
    for (int i = 1; i <= 5; ++i) {
        desktop.clock().advance(0.02);
        desktop.finger.moveTo({110, 180 - 20.0 * i});
    }
    desktop.finger.release();
    wait(0.5);
    // Beyond 200 the list is past its end and on the way back, which is when the tap has to work.
    EXPECT_GT(list->scrolled(), 215);
    desktop.finger.tap(Point{30, 100});
    EXPECT_NE(wait(1).find('!'), std::string::npos);
}

TEST_F(ListTest, ARowThatChangedOutOfViewComesBackFull) {
    fill("abcdefgh");
    wait(0);
    const auto a = std::static_pointer_cast<Row>(list->rows().front());
    // One notch is 200 / 6, as the test below shows, so nine would be 300 and the list stops at
    // its end, 200.
    desktop.touches->wheel({110, 100}, -9);
    wait(1);
    EXPECT_EQ(list->scrolled(), 200);
    EXPECT_FALSE(a->isOnStage());
    a->show("A");
    desktop.touches->wheel({110, 100}, 9);
    wait(1);
    EXPECT_TRUE(a->isOnStage());
    EXPECT_FALSE(a->children().empty());
}

TEST_F(ListTest, ARowThatChangesUnderTheFingerDoesNotEndTheScroll) {
    fill("abcdefgh");
    wait(0);
    desktop.finger.press({30, 120});
    desktop.finger.moveTo({30, 60});
    // The finger went down at 120, which is in this row, from 100 to 150. The row is changed by
    // itself here and replaced by fill() below, and the scroll must survive both: 120 to 20 makes
    // 100.
    std::static_pointer_cast<Row>(list->rows()[2])->show("C");
    desktop.clock().advance(0.1);
    fill("abxdefgh");
    desktop.clock().advance(0.1);
    desktop.finger.moveTo({30, 20});
    EXPECT_EQ(list->scrolled(), 100);
    desktop.finger.release();

    desktop.touches->wheel({110, 100}, 1);
    desktop.clock().advance(0.05);
    fill("abydefgh");
    wait(1);
    EXPECT_NEAR(list->scrolled(), 100 - 200.0 / 6, 1) << "nor the way on";
}

TEST_F(ListTest, RowsThatFitDoNotScroll) {
    fill("abcdefgh");
    pull(180, 20);
    desktop.finger.release();
    wait(2);
    EXPECT_GT(list->scrolled(), 100);
    // Four rows of 50 just fill the view, so nothing is left to scroll and the list returns to 0.
    for (int i = 0; i < 4; ++i) list->removeRow(0);
    EXPECT_EQ(list->scrolled(), 0);
    pull(180, 20);
    EXPECT_EQ(list->scrolled(), 0);
    // The finger is still down from pull(), so the release and the time after it must cope with a
    // list that is gone.
    list->destroy();
    desktop.finger.release();
    wait(2);
}

}  // namespace
}  // namespace tilvora
