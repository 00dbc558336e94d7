/*
 * Leads players from home into rooms, through games and back, and checks that an interruption
 * leaves the table whole and that a finished visit leaves nothing behind. Wanderer holds the two
 * halves of most tests: play() brings the player into a turn from wherever they are, and faults()
 * compares the stage with the models and returns an empty text when all is in place. Small step
 * functions and conditions are combined in a table of cases to stop the way into a room at a
 * precise moment. Other tests break the connection, release art, or count nodes and memory over
 * twenty rooms.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include "base/TextTools.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/Refusal.h"
#include "game/board/TilesContainer.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "tests/game/FingerPlayer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/sound/SoundManager.h"

// Weak, so that the program links without it; its address is then null, which memoryInUse() tests
// before calling.
extern "C" size_t __sanitizer_get_current_allocated_bytes() __attribute__((weak));  // a plain build has none

namespace tilvora {
namespace {

// Searches all levels below the node but does not count the node itself. Two children called
// "seat1", one of them holding a third, give 3.
int countOf(const Node& node, std::string_view name) {
    int count = 0;
    for (const NodePtr& child : node.children()) count += (child->name() == name) + countOf(*child, name);
    return count;
}

/// A player who goes from room to room.
struct Wanderer : FingerPlayer {
    // EXPECT and not ASSERT, because ASSERT returns from the function and a constructor does not
    // allow that. A failure here is recorded, but the test goes on.
    Wanderer() {
        EXPECT_TRUE(goHome());
        takeBonus();
    }

    /// In a game, from wherever the player is.
    bool play() {
        // The player may be between screens, so one of the two has to be reached first. The 3
        // seconds after it keep the decision below from resting on a screen that is about to
        // change.
        waitFor(10, [] { return ScreenState::inGame() || ScreenState::atHome(); });
        wait(3);
        if (!ScreenState::inGame()) {
            // Counts cannot be negative, so a sum of 0 means that neither piece of a table is left
            // at home.
            EXPECT_EQ(countOf(*stage().root(), "submit") + countOf(*stage().root(), "seat1"), 0);
            EXPECT_FALSE(ui().isGameDMTReady());
            finger().tap("practice");
        }
        return waitForTurn();
    }
    /// Until just then: some steps are over in an instant.
    void waitExactly(bool (*isReached)()) {
        // At most 10,000 steps of 2 milliseconds, 20 seconds in all. The condition is asked before
        // the first step, so one that already holds costs no time.
        for (int i = 0; i < 10'000 && !isReached(); ++i) desktop.clock().advance(0.002);
        EXPECT_TRUE(isReached());
    }

    /// What is wrong with the table: each piece stands there once and can be pressed, each tile lies where it belongs.
    static std::string faults() {
        std::string all;
        for (const char* name : {"submit", "undo", "autoMeld", "menuOpener", "room_icon", "ornament_holder",
                                 "turn_timer", "sort_panel", "seat1", "seat4"}) {
            // Anything but 1 is a fault: 0 means the piece is missing, 2 that an old table was
            // left beside the new one.
            if (countOf(*stage().root(), name) != 1) all += name + std::string(" ");
        }
        try {
            // The button can fail in two ways: an empty point counts as covered, while an
            // exception brings its own reason.
            if (TestFinger::reachable("submit") == Point{}) all += "covered ";
        } catch (const std::invalid_argument& error) {
            const std::string why = error.what();
            if (!contains(why, "covered by hint")) all += why + " ";  // the player's turn may just begin
        }
        const TilesContainer& board = TilesContainer::i();
        const auto check = [&](Side side, const Matrix& tiles) {
            // Goes from the models to the stage: each tile there needs a visible sprite on the
            // same side and in the same cell. A tile moved in the model but not on the stage adds
            // "tile " to the text.
            tiles.forEach([&](Tile tile, Cell cell) {
                const auto sprite = board.stock.find(tile);
                if (!sprite || !sprite->isVisible() || sprite->side != side || sprite->cell != cell) all += "tile ";
            });
        };
        check(Side::Rack, models().rack.matrix());
        check(Side::Table, models().table.matrix());
        return all;
    }
};

// --- Steps of a room

void tapRoom(Wanderer& player) {
    player.finger().tap("practice");
}
void play(Wanderer& player) {
    EXPECT_TRUE(player.play());
}
void leave(Wanderer& player) {
    // No wait follows the call, so the case itself chooses how far the way home gets before the
    // player looks away.
    play(player);
    logic().home.goingHome1();
}
// For cases that need no further moment: waitExactly() then returns without moving the clock.
bool isAnything() {
    return true;
}
// True only in the gap after the panel's art is ready and before the rack's is, which is why it is
// looked for in steps of 2 milliseconds.
bool isArtBegun() {
    return GameButtonsPanelStar::i().art.isReady() && !RackManager::i().art.isReady();
}

TEST(RoomLife, AReturnFindsAWholeTable) {
    // Each case pairs a way to begin with the moment to stop at. Whoever names no time looks away
    // for 4 seconds; the long absence sets 200.
    const struct {
        const char* step;
        void (*begin)(Wanderer&);
        bool (*isReached)();
        double away = 4;
    } cases[] = {
        {"the room is chosen", tapRoom, isAnything},
        {"art is being made", tapRoom, isArtBegun},
        {"the art is there", tapRoom, [] { return ui().isGameDMTReady(); }},
        {"the room is looked for", tapRoom, [] { return !models().game.token.empty(); }},
        {"a game is waited for", tapRoom, [] { return ScreenState::inGame() && models().table.isSelfPlayer(); }},
        {"playing", play, isAnything},
        {"playing, and gone for long", play, isAnything, 200},
        {"playing, and the device took the art",
         [](Wanderer& player) {
             play(player);
             ui().removeGameDMT();
         },
         isAnything},
        {"leaving", leave, isAnything},
        {"the art is gone", leave, [] { return !ui().isGameDMTReady(); }},
        {"the start leads into an open game", [](Wanderer&) { ui().prepareDMTOnOpenSession(); }, isArtBegun},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.step);
        Wanderer player;
        c.begin(player);
        player.waitExactly(c.isReached);
        player.lookAway(c.away);
        // The absence may have ended at home or at the table; play() copes with both and taps a
        // room only if needed.
        EXPECT_TRUE(player.play());
        player.wait(3);
        EXPECT_EQ(Wanderer::faults(), "");
    }
}

/// They read why, stand at home, and can try again.
TEST(RoomLife, ArtThatDoesNotComeKeepsThePlayerAtHome) {
    Wanderer player;
    tapRoom(player);
    player.waitExactly(isArtBegun);
    RackManager::i().art.release();  // whatever was on its way
    TilesContainer::i().stock.art.release();
    // Together with the 2.5 seconds below this brackets the moment of giving up: after 14 the room
    // button is still blocked, by 16.5 the reason can be read.
    player.wait(14);
    EXPECT_FALSE(ScreenState::inGame());
    EXPECT_FALSE(player.canPress("practice"));  // the game is still busy
    player.wait(2.5);
    EXPECT_NE(player.seen().find(text("UI_CheckInternet")), std::string::npos);
    play(player);
    EXPECT_EQ(Wanderer::faults(), "");
}

/// The pool is not empty before a game: nothing warns of it. And no sound of a game goes on at home.
TEST(RoomLife, HolidayFilmsStandInTheLowerCornersOfTheTable) {
    Wanderer player;
    ASSERT_TRUE(player.play());
    const Rect& table = SizeManager::i().table;
    for (const bool isLeft : {true, false}) {
        // A plain box of 100 by 100 takes the place of the film, since only its position matters.
        const auto film = std::make_shared<ColourBox>(Size{100, 100});
        AssetsManager::instance().promotion.send(HolidayPromotion::CLIP, {film, isLeft});
        const Rect place = film->stageBounds();
        EXPECT_TRUE(film->isOnStage());
        EXPECT_NEAR(place.bottom(), table.bottom(), 1);
        // The left film is measured by its left edge and the right one by its right edge, each
        // against the same edge of the table, with 1 of tolerance.
        EXPECT_NEAR(isLeft ? place.x : place.right(), isLeft ? table.x : table.right(), 1);
    }
    EXPECT_EQ(Wanderer::faults(), "");
}

TEST(RoomLife, WhoWaitsForOthersReadsItAlsoAfterABreak) {
    FingerPlayer player({.rules = {.countdown = 5, .robots = 1, .robotWait = 15, .seed = 7}});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    localserver::Accounts& accounts = player.servers.accounts;
    accounts.noteHere(accounts.open({.userName = "bob"}, "").id, 2);  // who could come
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("WaitingForGameWindow"); }));
    // The break comes while the window is open, and 6 seconds leave time to connect again. The
    // window must be there afterwards and must give way once the game is announced.
    player.network().breakAll();
    player.wait(6);
    EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindow"));
    EXPECT_TRUE(player.waitFor(15, [] { return openPopups().isOpen("staringGame"); }));
    EXPECT_FALSE(openPopups().isOpen("WaitingForGameWindow"));
}

/// The offer of another table closes with the connection.
TEST(RoomLife, WhoIsAloneIsToldSoAfterABreak) {
    FingerPlayer player({.rules = {.seed = 7}});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(50, [] { return openPopups().isOpen("fullRoom"); }));
    player.network().breakAll();
    player.wait(6);
    EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindow"));
}

/// Nobody seats them there any more.
TEST(RoomLife, WhoGotNoSeatIsStillOfferedAnotherTableAfterABreak) {
    FingerPlayer player({.rules = {.seed = 7}});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Refused three times, so that further tries at a seat fail as well and the offer of another
    // table appears.
    for (int seat = 0; seat < 3; ++seat) player.servers.games.refuseNext(MethodName::JOIN_TABLE, Refusal::NoSeat);
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(20, [] { return openPopups().isOpen("fullRoom"); }));
    player.network().breakAll();
    player.wait(6);
    // Asks for the button and not just the window, so an offer that is open but covered would
    // fail.
    EXPECT_TRUE(player.canPress("fullRoom/btn_ok"));
}

TEST(RoomLife, BetweenGamesAllIsCalm) {
    Wanderer player;
    // Sound is switched on because the last check could otherwise pass for want of any sound.
    SoundManager::instance().playSound = SoundManager::instance().soundEffects = true;
    tapRoom(player);
    player.waitExactly([] { return ScreenState::inGame() && models().table.isSelfPlayer(); });
    player.wait(1);
    ASSERT_FALSE(models().game.isGameProgressStatus());
    models().table.updateAllProperties(0, "");
    models().table.refresh();
    // Four looks, half a second apart, so that a figure which blinks is caught in either state.
    for (int i = 0; i < 4; ++i) {
        player.wait(0.5);
        EXPECT_EQ(Wanderer::wordsOf(*stage().find("submit")), "00 Get tile");  // a low pool's figures come and go
    }
    play(player);
    playSound("WonGame");
    EXPECT_TRUE(player.goHome());
    for (const RecordedAudio::Play& sound : player.desktop.audio->plays) {
        EXPECT_FALSE(sound.key == "WonGame" && sound.isPlaying);
    }
}

/// Half a minute alone at a table, and another one is offered there.
TEST(RoomLife, NoOfferOfATableWaitsBehindHome) {
    // The times lie just before the half minute, so the offer falls due while the player is
    // already on the way home.
    for (const double seconds : {28.5, 29.0, 29.5}) {
        FingerPlayer player({.rules = {.seed = 7}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitFor(20, [] { return models().table.isSelfPlayer(); }));
        player.wait(seconds);
        ASSERT_TRUE(player.goHome());
        EXPECT_FALSE(openPopups().isOpen("fullRoom")) << seconds;
    }
}

// Counts the node itself too, unlike countOf(): a node with two leaves gives 3.
int nodesIn(const Node& node) {
    int count = 1;
    for (const NodePtr& child : node.children()) count += nodesIn(*child);
    return count;
}

size_t memoryInUse() {
    // With the sanitizer's own allocator in place the C library's figures do not cover the blocks
    // in use, so the sanitizer is asked first.
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : mallinfo2().uordblks;
}

TEST(RoomLife, TwentyRoomsLeaveNothingBehind) {
    constexpr size_t NOTES = 25'000;  // bytes a room, of what the test's servers and devices note
    Wanderer player;
    int nodes = 0;
    size_t memory = 0;
    for (int room = 1; room <= 20; ++room) {
        play(player);
        // Even rooms include a look away, odd ones do not. Room 2 is therefore the first point at
        // which both kinds have been seen, and the figures are taken there.
        if (room % 2 == 0) player.lookAway(2);
        ASSERT_TRUE(player.goHome());
        player.wait(20);
        const int nodesNow = nodesIn(*stage().root()) + nodesIn(*stage().top());
        if (room == 2) {  // the first one of each kind makes what stays
            nodes = nodesNow;
            memory = memoryInUse();
        }
        // Nodes must match exactly after each later room, so the first room that leaves one behind
        // is named.
        if (room > 2) {
            EXPECT_EQ(nodesNow, nodes) << room;
        }
    }
    // Memory is judged once, over the 18 rooms after the second: 18 times 25,000 allows 450,000
    // bytes. Adding on the right avoids a subtraction that would wrap around if less memory were
    // in use than before.
    EXPECT_LT(memoryInUse(), memory + 18 * NOTES);
}

TEST(RoomLife, AnotherStyleOfTilesBringsTheRunningGameAnew) {
    Wanderer player;
    ASSERT_TRUE(player.play());
    // The count of GetTableView messages tells whether the game was asked for again: it must grow
    // after the new style and stay the same when that style is chosen a second time.
    const int before = player.messages("GetTableView");
    AssetsManager::instance().theme.updateBoneId("3");
    player.wait(5);
    const int after = player.messages("GetTableView");
    EXPECT_GT(after, before);
    EXPECT_TRUE(models().game.isSelfTurn());
    EXPECT_EQ(Wanderer::faults(), "");
    AssetsManager::instance().theme.updateBoneId("3");  // is no other
    player.wait(5);
    EXPECT_EQ(player.messages("GetTableView"), after);
}

}  // namespace
}  // namespace tilvora
