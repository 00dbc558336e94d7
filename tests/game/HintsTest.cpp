/*
 * Plays the game with a simulated finger and checks which hint stands on the stage at chosen
 * moments. A test fixes the deal through the rules' seed and, where the tiles matter, a given
 * rack; it enters the game, then taps, waits and reads hint(). That helper turns the state of the
 * stage into one string that the checks compare. The waits are part of what is checked: a hint
 * needs time to come, gives way to windows and held tiles, and depends on how far the turn has
 * run. The stage, the models and the managers are shared state that is read directly, so the game
 * has to be entered before they are asked.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "device/Shapes.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/table/RackManager.h"
#include "game/windows/WindowsManager.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// Three tens that stand apart, and nothing else that goes together.
std::vector<Tile> threeTens() {
    // The tens lie at the first, third and fifth place, so a sort has to bring them together. They
    // count 30, just what a first meld needs. The loops fill up to 5 + 3 + 6 = 14 tiles whose
    // numbers occur once each and form no run: the 8 and 9 of colour 3 are only two in a row.
    std::vector<Tile> rack = {tileOf(0, 10), tileOf(0, 1), tileOf(1, 10), tileOf(1, 3), tileOf(2, 10)};
    for (const int number : {5, 7, 12}) rack.push_back(tileOf(2, number));
    for (const int number : {2, 4, 6, 8, 9, 13}) rack.push_back(tileOf(3, number));
    return rack;
}

/// Of the hint that is shown: "-" for an arrow alone, "" without one.
std::string hint() {
    // The node is looked up anew at each call, so the answer is about this moment. A missing node
    // and a node without words must stay apart, hence the "-": otherwise an arrow alone would read
    // like no hint at all.
    const NodePtr shown = stage().find("hint");
    if (!shown) return "";
    const std::string words = FingerPlayer::wordsOf(*shown);
    return words.empty() ? "-" : words;
}

/// Until the first turn of somebody who has never played.
bool enterAsBeginner(FingerPlayer& player) {
    // The skill is written after the entry, so it replaces whatever the entry left in the account.
    // The result of the entry is kept and handed on, so that a test can stop if the game was not
    // reached.
    const bool isOnTurn = player.enterGame();
    models().game.account.level.skill = 1;
    return isOnTurn;
}

TEST(Hints, LeadABeginnerThroughTheFirstTurn) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    // Each step names what is pressed and a piece of the words that must follow. The order is that
    // of a first turn: read the goal, sort, lay the 30 points, end the turn. A step works only if
    // the one before it has brought its hint.
    const struct {
        const char *press, *words;
    } steps[] = {{"", "Your goal"},
                 {"btnGotIt", "sort your tiles"},
                 {"stop_raster_btn_sort_777", "30 points!"},
                 {"autoMeld", "to end your"}};
    for (const auto& step : steps) {
        // The first step has an empty name, whose first character is the terminating zero, so
        // nothing is tapped: the goal has to come by itself.
        if (*step.press) player.finger().tap(step.press);
        player.wait(2.5);
        EXPECT_NE(hint().find(step.words), std::string::npos) << hint() << " after " << step.press;
    }
    // Going home in the middle of the turn must take the hint away too, although its step was not
    // finished.
    ASSERT_TRUE(player.goHome());
    EXPECT_EQ(hint(), "");
}

TEST(Hints, LeadToAFirstMeldOfARunAndAGroup) {
    // The run 6, 7, 8 of colour 0 counts 21 and the three fours count 12. Neither reaches 30
    // alone, together they make 33, so this beginner has to lay two sets. The other eight tiles
    // add no further set.
    std::vector<Tile> rack = {tileOf(0, 6), tileOf(1, 4), tileOf(0, 7), tileOf(2, 4), tileOf(0, 8), tileOf(3, 4)};
    for (const int number : {1, 9, 11, 13}) rack.push_back(tileOf(1, number));
    for (const int number : {2, 6, 10, 12}) rack.push_back(tileOf(2, number));
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {rack}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    // After the first sort the words speak of a set and not of 30 points, as the run has only 21.
    // The first autoMeld lays it, the second sort brings the fours together, and the second
    // autoMeld makes 21 + 12 = 33, after which the hint turns to ending the turn.
    const struct {
        const char *press, *words;
    } steps[] = {{"btnGotIt", "sort your tiles"},
                 {"stop_raster_btn_sort_123", "You have a set!"},
                 {"autoMeld", "-"},  // words would cover the tiles of those who lay them by hand
                 {"stop_raster_btn_sort_777", "-"},
                 {"autoMeld", "to end your"}};
    for (const auto& step : steps) {
        player.finger().tap(step.press);
        player.wait(2.5);
        EXPECT_NE(hint().find(step.words), std::string::npos) << hint() << " after " << step.press;
    }
}

TEST(Hints, LeadToAFirstMeldWithAJokerInItsRun) {
    // The 11 and 12 count 23, so 30 points are reached only if the joker counts as the tile it
    // replaces: 33 with a 10, 36 with a 13. Smaller sets are possible as well, such as the two
    // twos with the joker, which make 6; the hint must go by the better one.
    std::vector<Tile> rack = {tileOf(1, 11), tileOf(0, 2), jokerOf(1), tileOf(1, 12)};
    for (const int number : {2, 4, 6, 8, 10}) rack.push_back(tileOf(2, number));
    for (const int number : {1, 3, 5, 7, 9}) rack.push_back(tileOf(3, number));
    // The turn of 25 seconds is short enough for its end to be seen. The steps below use up about
    // 8.5 seconds, and the wait of up to 20 seconds for the reminder covers the rest.
    FingerPlayer player(
        {.rules = {.countdown = 5, .turnSeconds = 25, .robotPause = 5, .robots = 2, .seed = 7, .racks = {rack}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    const struct {
        const char *press, *words;
    } steps[] = {{"btnGotIt", "sort your tiles"}, {"stop_raster_btn_sort_123", "30 points!"}};
    for (const auto& step : steps) {
        player.finger().tap(step.press);
        player.wait(2.5);
        EXPECT_NE(hint().find(step.words), std::string::npos) << hint() << " after " << step.press;
    }
    player.finger().tap(SizeManager::i().table.centre());  // away with the words
    player.wait(1);
    // No hint may be left here, so that the arrow awaited next is surely a new one and not the
    // rest of the words just closed.
    ASSERT_EQ(hint(), "");
    const auto heightOf = [](const char* name) { return stage().find(name)->stageBounds().centre().y; };
    ASSERT_TRUE(player.waitFor(20, [] { return hint() == "-"; }));
    // With the set still on the rack the reminder has to point at the button that lays it, not at
    // the one that ends the turn. Equal height, within 5 units, shows which button is meant.
    EXPECT_NEAR(heightOf("hint"), heightOf("autoMeld"), 5) << "the reminder at the turn's end";
    player.finger().tap("autoMeld");
    player.finger().tap("submit");
    player.wait(1);
    EXPECT_TRUE(models().table.selfPlayer()->hasMelded);
}

TEST(Hints, SayTheGoalWhenTheTilesAreDealtWhoeverBegins) {
    // Counts the deals in which somebody else begins. The seeds are there to vary this, and the
    // check after the loop fails if the player began all four games, because then the harder case
    // would not have been tried.
    int others = 0;
    for (const unsigned seed : {7, 8, 9, 10}) {
        FingerPlayer player({.rules = {.countdown = 5, .robotPause = 9, .robots = 2, .seed = seed}});
        // The way into the room is gone step by step here, since the test needs the moment at
        // which the game begins and must not wait for the player's own turn.
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("practice");
        ASSERT_TRUE(player.waitFor(60, [] { return models().game.isGameProgressStatus(); }));
        others += !models().game.isSelfTurn();
        player.wait(2);
        EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
        TilesContainer::i().bigTable.makeTableBigger(true);  // on small screens the own turn does it
        player.wait(0.5);
        EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
    }
    EXPECT_GT(others, 0);
}

TEST(Hints, ComeAfterWhatWasLaidIsCelebrated) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 9, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    // Each press follows a wait in which its hint can come. After autoMeld the loop ends at once,
    // so submit is tapped half a second later, before the next hint gets its usual time.
    for (const char* press : {"btnGotIt", "stop_raster_btn_sort_777", "autoMeld"}) {
        player.wait(2.5);
        player.finger().tap(press);
    }
    player.wait(0.5);
    player.finger().tap("submit");
    player.wait(2.5);
    // Other hints are there 2.5 seconds after their cause. This one must still be missing then and
    // come within the next 4 seconds, which leaves room for the celebration.
    EXPECT_EQ(hint(), "");
    EXPECT_TRUE(player.waitFor(4, [] { return hint().find("Mix and match") != std::string::npos; })) << hint();
}

TEST(Hints, AnExplanationWaitsUntilANoticeIsRead) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    WindowsManager::i().showNotice("note", {"UI_PlayerLeft"});
    // Without a notice the goal stands after 2.5 seconds, so silence after 4 shows that the notice
    // holds it back. Another 4 seconds later the notice has had its time and the goal must be
    // there.
    player.wait(4);
    EXPECT_EQ(hint(), "");
    player.wait(4);
    EXPECT_NE(hint().find("Your goal"), std::string::npos);
}

TEST(Hints, ANoticeThatComesLaterLeavesTheTitleFree) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    ASSERT_NE(hint().find("Your goal"), std::string::npos);
    // Here the order is the other way round: the hint is already shown, so the notice cannot delay
    // it and has to keep its place above the table instead.
    WindowsManager::i().showNotice("note", {"UI_PlayerLeft"});
    player.wait(1);
    EXPECT_LT(stage().find("note")->stageBounds().bottom(), SizeManager::i().table.y);
}

TEST(Hints, AreAboutTheBoughtTilesNotTheOldOnes) {
    // Each odd number from 1 to 13 in two colours gives 7 x 2 = 14 tiles. Two of a number are no
    // group, and odd numbers alone form no run, so the old rack has nothing to lay.
    std::vector<Tile> pairs;
    for (int number = 1; number <= 13; number += 2) pairs.insert(pairs.end(), {tileOf(0, number), tileOf(1, number)});
    // The seed matters for the end of this test: it decides the tiles that are bought, and the
    // expected words fit only tiles with 30 points. Another seed may call for other words.
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 3, .racks = {pairs}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    player.finger().tap("btnGotIt");
    player.wait(1.5);
    player.finger().tap("reshuffle");
    player.wait(8);
    EXPECT_NE(hint().find("sort your tiles"), std::string::npos) << hint();  // the new ones have 30 points
}

TEST(Hints, SetsAreMarkedOnlyWhereTheyLie) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    // Looks for a BorderBox among the direct children of the tiles' holder. A border nested deeper
    // would not be found.
    const auto isMarked = [] {
        return std::ranges::any_of(GameManager::i().tilesHolder->children(),
                                   [](const NodePtr& node) { return !!std::dynamic_pointer_cast<BorderBox>(node); });
    };
    player.finger().tap("btnGotIt");
    player.wait(2.5);
    player.finger().tap("stop_raster_btn_sort_777");
    EXPECT_TRUE(player.waitFor(3, isMarked));
    player.finger().tap("autoMeld");
    // There is no wait after the tap, so the mark has to go together with the tiles that leave the
    // rack. A mark that faded later would stand around empty places.
    EXPECT_FALSE(isMarked());
}

TEST(Hints, APressInTheDarkCountsUnlessItPays) {
    // Both buttons are pressed while the goal is shown. The press on submit goes through and one
    // tile is drawn, while the press on reshuffle, which costs something, merely closes the hint
    // and sends nothing.
    const struct {
        const char *button, *message;
        int sent;
    } cases[] = {{"submit", "GetTileFromPool", 1}, {"reshuffle", "ReShuffleMessage", 0}};
    for (const auto& c : cases) {
        // A new game for each button, because the first press ends the turn and the second one has
        // to meet the goal in a first turn as well.
        FingerPlayer player(
            {.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
        ASSERT_TRUE(enterAsBeginner(player));
        player.wait(2.5);
        ASSERT_NE(hint().find("Your goal"), std::string::npos) << hint();
        // Taps a point instead of a name, like a finger that aims at the place of the button
        // whatever lies over it.
        player.finger().tap(TestFinger::centreOf(c.button));
        player.wait(0.5);
        EXPECT_EQ(hint(), "") << c.button;
        // Gives a late message time to arrive; without this wait the expected 0 could be counted
        // too early.
        player.wait(5);
        EXPECT_EQ(player.messages(c.message), c.sent) << c.button;
    }
}

TEST(Hints, LetTheTilesBeSortedBelowThem) {
    for (const char* button : {"stop_raster_btn_sort_123", "stop_raster_btn_sort_777"}) {
        FingerPlayer player(
            {.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
        ASSERT_TRUE(enterAsBeginner(player));
        player.wait(2.5);
        ASSERT_NE(hint().find("Your goal"), std::string::npos) << hint();
        // The rack is dealt with its tens apart, so either way of sorting must change this string.
        // That is why each button also gets a game of its own: a rack sorted before might stay as
        // it is.
        const std::string before = models().rack.matrix().getMatrixAsString();
        const Rect box = stage().find(button)->stageBounds();
        player.finger().tap({box.centre().x, box.y + 0.15 * box.height});  // the upper one stands above the tiles
        EXPECT_NE(models().rack.matrix().getMatrixAsString(), before) << button;
    }
}

/// Their tiles can be moved from below the words, which is no refusal of help.
TEST(Hints, DisturbNobodyWhoArrangesTheirTilesByHand) {
    // The long turn keeps the reminder at the turn's end out of this test, which needs well over
    // 15 seconds.
    FingerPlayer player(
        {.rules = {.countdown = 5, .turnSeconds = 600, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    const auto cell = [](int column) { return TilesContainer::i().boxOf(Side::Rack, {column, 0}).centre(); };
    const auto isTileAt = [](int column) { return models().rack.matrix().getFrom({column, 0}).isThere(); };
    for (const char* press : {"btnGotIt", "stop_raster_btn_sort_777"}) {
        player.wait(2.5);
        player.finger().tap(press);
    }
    // Carries one tile to and fro: even rounds drag it from column 5 to 18, odd rounds back. After
    // round 0 column 18 is taken, after round 1 it is free again. The words may show only before
    // the first drag, yet some hint must remain in all six rounds. Column 5 has to hold a tile
    // after the sort, and column 18 none.
    for (int moved = 0; moved < 6; ++moved) {
        player.wait(2.5);
        EXPECT_EQ(hint().find("30 points!") != std::string::npos, moved == 0) << moved;
        EXPECT_NE(hint(), "") << moved;
        player.finger().drag(cell(moved % 2 ? 18 : 5), cell(moved % 2 ? 5 : 18));
        EXPECT_EQ(isTileAt(18), moved % 2 == 0) << moved;
    }
}

TEST(Hints, StayWithWhoeverOnlyTouchesATile) {
    FingerPlayer player({.rules = {.countdown = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    player.finger().tap("btnGotIt");
    player.wait(2.5);
    ASSERT_NE(hint().find("sort your tiles"), std::string::npos) << hint();
    player.finger().tap(TilesContainer::i().boxOf(Side::Rack, {0, 0}).centre());
    player.wait(2.5);
    // A touch without a drag takes the words away but not the help: the arrow remains.
    EXPECT_EQ(hint(), "-");
}

TEST(Hints, LetAFingerThroughThatWasOnItsWay) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    // The place of the menu is taken before the hint appears, and the tap follows in the very
    // moment it does. Such a finger had aimed at the menu, so the tap must open it and not count
    // as an answer to the hint.
    const Point menu = TestFinger::centreOf("menuOpener");
    ASSERT_TRUE(player.waitFor(3, [] { return !hint().empty(); }));
    player.finger().tap(menu);
    player.wait(1);
    EXPECT_TRUE(player.canPress("leave_room"));
    // The second tap closes the menu again. As nobody has confirmed the goal, it has to come back.
    player.finger().tap(menu);
    player.wait(3);
    EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
}

TEST(Hints, WordsThatCameInAnothersTurnStayInTheOwn) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 1, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    // Both taps follow each other without a wait, so the turn is over before the next words come.
    // They then appear during the robot's turn, which its pause of 5 seconds keeps open beyond the
    // 3 seconds waited here.
    for (const char* press : {"btnGotIt", "submit"}) player.finger().tap(press);
    player.wait(3);
    ASSERT_FALSE(models().game.isSelfTurn());
    ASSERT_NE(hint().find("sort your tiles"), std::string::npos) << hint();
    ASSERT_TRUE(player.waitFor(9, [] { return models().game.isSelfTurn(); }));
    player.wait(3);
    EXPECT_NE(hint().find("sort your tiles"), std::string::npos) << hint();
}

TEST(Hints, WaitForAPlayerWhoIsBusy) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    // Three things keep the player busy one after the other: a held tile, an open window, an open
    // menu. Each lasts 4 seconds, longer than a hint needs to come, and the next begins right
    // after the last, so no gap lets the hint in.
    player.finger().press(TilesContainer::i().boxOf(Side::Rack, {0, 0}).centre());
    player.wait(4);
    EXPECT_EQ(hint(), "");
    player.finger().release();
    WindowsManager::i().setupGeneralWindow({.name = "question", .words = {"UI_Yes"}, .ok = Message::Button{}});
    player.wait(4);
    EXPECT_EQ(hint(), "");
    openPopups().closeAll();
    player.finger().tap("menuOpener");
    player.wait(4);
    EXPECT_EQ(hint(), "");
    player.finger().tap("menuOpener");
    player.wait(3);
    EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
}

TEST(Hints, GoBeforeAWindowAndComeBackAfterIt) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    ASSERT_NE(hint().find("Your goal"), std::string::npos) << hint();
    WindowsManager::i().setupGeneralWindow({.name = "question", .words = {"UI_Yes"}, .ok = Message::Button{}});
    player.wait(4);
    // The hint has to leave the stage, not just lie below the window, since hint() would still
    // find it there. It was not confirmed, so the same words return once the window is closed.
    EXPECT_EQ(hint(), "");
    openPopups().closeAll();
    player.wait(3);
    EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
}

TEST(Hints, ComeBackAtALargerTableUnlessATileIsHeld) {
    FingerPlayer player({.rules = {.countdown = 5, .robotPause = 5, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    player.wait(2.5);
    player.finger().tap("btnGotIt");  // the goal points at nothing
    player.wait(2.5);
    ASSERT_NE(hint(), "");
    TilesContainer::i().bigTable.makeTableBigger(true);
    player.wait(0.5);
    EXPECT_EQ(hint(), "");  // its button is on the way
    player.wait(1);
    EXPECT_NE(hint(), "");
    TilesContainer::i().bigTable.makeTableBigger(false);
    // The tile is pressed right after the table changes, before the hint can return. While it is
    // held, the hint must stay away for longer than the 1.5 seconds that were enough above.
    player.finger().press(TilesContainer::i().boxOf(Side::Rack, {0, 0}).centre());
    player.wait(3);
    EXPECT_EQ(hint(), "");
}

TEST(Hints, PointAtTheirButtonThoughTheTableChangesAsTheyCome) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robots = 2, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    TilesContainer::i().bigTable.makeTableBigger(true);
    player.wait(0.1);
    // The signal is sent by hand a tenth of a second after the table begins to grow, so the arrow
    // is placed while its button is still moving. The following second lets both come to rest
    // before they are measured.
    RackManager::i().send(RackManager::TURN_NEARLY_OVER);
    ASSERT_TRUE(player.waitFor(3, [] { return !hint().empty(); }));
    player.wait(1);
    const Rect arrow = stage().find("hint")->stageBounds(), button = stage().find("submit")->stageBounds();
    EXPECT_NEAR(arrow.centre().y, button.centre().y, 5);
    // The right end of the arrow must meet the left edge of the button, with a fifth of the
    // arrow's width as tolerance.
    EXPECT_NEAR(arrow.right(), button.x, 0.2 * arrow.width);
}

TEST(Hints, AnArrowThatIsTappedAwayFourTimesComesNoMore) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robotPause = 1, .robots = 1, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    for (int turn = 1; turn <= 5; ++turn) {
        ASSERT_TRUE(player.waitForTurn());
        // The wait must succeed in turns 1 to 4 and fail in turn 5. It lasts 19 of the 20 seconds,
        // so it covers the reminder's time and still leaves a moment to end the turn by hand.
        EXPECT_EQ(player.waitFor(19, [] { return !hint().empty(); }), turn <= 4) << turn;
        if (turn <= 4) player.finger().tap(TestFinger::centreOf("hint"));
        player.finger().tap("submit");
        player.wait(1);
    }
}

TEST(Hints, ATileBelowAnArrowCanBeMovedAsOftenAsWanted) {
    FingerPlayer player(
        {.rules = {.countdown = 5, .turnSeconds = 600, .robots = 2, .seed = 7, .racks = {threeTens()}}});
    ASSERT_TRUE(enterAsBeginner(player));
    for (int explained = 0; explained < 2; ++explained) {  // the goal, and how to sort
        player.wait(2.5);
        player.finger().tap("btnGotIt");
    }
    const auto cell = [](int column) { return TilesContainer::i().boxOf(Side::Rack, {column, 0}).centre(); };
    // Puts a tile where the arrow will lie. Column 0 must be taken and column 18 free for this to
    // work.
    player.finger().drag(cell(0), cell(18));
    // Four rounds of two drags are more than the four taps after which an arrow stays away. A drag
    // that begins on the arrow is therefore not counted as a refusal.
    for (int moved = 0; moved < 4; ++moved) {
        player.wait(3);
        ASSERT_EQ(hint(), "-") << moved;
        ASSERT_TRUE(stage().find("hint")->stageBounds().contains(cell(18)));
        player.finger().drag(cell(18), cell(16));
        player.finger().drag(cell(16), cell(18));
    }
}

TEST(Hints, RemindOthersOnlyWhenTheirTurnIsNearlyOver) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robots = 2, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    // The waits add up: the hint is read 13, 16 and 19.5 seconds after the entry into a turn of
    // 20. The arrow has to come in between and be gone again just before the end.
    const struct {
        double after;
        const char* hint;
    } cases[] = {{13, ""}, {3, "-"}, {3.5, ""}};
    for (const auto& c : cases) {
        player.wait(c.after);
        EXPECT_EQ(hint(), c.hint) << c.after;
    }
}

TEST(Hints, RemindWhoHoldsATileAsSoonAsItIsPutDown) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robots = 2, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    player.wait(13);
    player.finger().press(TilesContainer::i().boxOf(Side::Rack, {0, 0}).centre());
    // The tile is held from second 13 to 16, when the reminder would otherwise be seen. It must
    // not be lost but follow within half a second of the release.
    player.wait(3);
    EXPECT_EQ(hint(), "");
    player.finger().release();
    player.wait(0.5);
    EXPECT_EQ(hint(), "-");
}

TEST(Hints, WordsThatNobodyClosesGiveWayToTheReminder) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robots = 2, .seed = 7}});
    ASSERT_TRUE(enterAsBeginner(player));
    // Nobody answers the goal, so it stays until second 13. By second 16 the reminder must have
    // taken its place, as ending the turn in time matters more.
    player.wait(13);
    EXPECT_NE(hint().find("Your goal"), std::string::npos) << hint();
    player.wait(3);
    EXPECT_EQ(hint(), "-");
}

}  // namespace
}  // namespace tilvora
