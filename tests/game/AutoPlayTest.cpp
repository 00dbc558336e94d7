/*
 * Checks the auto mode, in which the game plays the player's turns: when it is offered after a
 * lost turn, when the offer has to stay away, and how the player takes over again. Beginner loses
 * the first turn to the clock and hands over some seconds later, so many waits here count from
 * that loss or from the closing of its message. The tests read AutoModePanel, the models and the
 * open windows, and letPlay() is the short way into a game that plays by itself.
 */
#include <gtest/gtest.h>

#include "framework/GeneralCachManager.h"
#include "game/board/TilesContainer.h"
#include "game/table/AutoModePanel.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// Has just lost a turn of the first game to the clock.
struct Beginner : FingerPlayer {
    // The skill is set while the first turn still runs, so it is in place when that turn is lost.
    // A turn has 40 seconds, so a wait of 60 is enough to see its end.
    explicit Beginner(double secondsAgo = 2)
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 40, .robotPause = 5, .robots = 2, .seed = 7}}) {
        EXPECT_TRUE(enterGame());
        models().table.selfPlayer()->updateCommunity({.gameSkill = 1});
        EXPECT_TRUE(waitFor(60, [] { return !models().game.isSelfTurn(); }));
        wait(secondsAgo);
    }
    static bool isOffered() { return openPopups().isOpen("autoModeOptions"); }
    /// For some minutes.
    void letPlay() {
        // Asks for the offer instead of losing another turn for it, waits until it opens, and
        // accepts it.
        AutoModePanel::i().offerSoon();
        EXPECT_TRUE(waitFor(60, isOffered));
        wait(1);
        finger().tap("btn_ok");
        wait(0.5);
        EXPECT_TRUE(AutoModePanel::i().isActive());
    }
    /// From the rack, and drops it after that time.
    void pullTileToTable(double held = 0) {
        const TilesContainer& board = TilesContainer::i();
        // The rack must hold a tile: forEach() runs through all of them, so from ends as the last
        // one visited. The target moves to the right past taken cells until one is free.
        Cell from, to;
        models().rack.matrix().forEach([&](Tile, Cell cell) { from = cell; });
        while (models().table.matrix().getFrom(to).isThere()) ++to.column;
        finger().press(board.boxOf(Side::Rack, from).centre());
        wait(0.1);
        finger().moveTo(board.boxOf(Side::Table, to).centre());
        // The finger stays down over the table meanwhile, so that a turn can begin under a held
        // tile.
        wait(held);
        finger().release();
        wait(0.5);
    }
};

TEST(AutoPlay, IsOfferedOnceTheLostTurnWasReadAndCountsWhenSeen) {
    Beginner player;
    EXPECT_FALSE(Beginner::isOffered());  // the message about the lost turn is still open
    player.finger().tap("btn_ok");
    player.wait(1.4);
    EXPECT_FALSE(Beginner::isOffered());  // a finger may be on its way to that message
    // Now 1.4 + 1.7 = 3.1 seconds have passed since the message was closed.
    player.wait(1.7);
    ASSERT_TRUE(Beginner::isOffered());
    EXPECT_EQ(GeneralCachManager::instance().getValueByKey("autoModePopupOpened").number(), 1);
    // Nobody answers, so the offer goes by itself, and that must not count as consent.
    player.wait(6);
    EXPECT_FALSE(Beginner::isOffered());
    EXPECT_FALSE(AutoModePanel::i().isActive());
}

TEST(AutoPlay, IsNotOfferedAsSoonAsTheMessageIsClosed) {
    Beginner player(1.4);  // a moment before the offer is due
    player.finger().tap("btn_ok");
    // That makes 2.6 seconds since the lost turn, but just 1.2 since the tap, and the tap is what
    // counts: the offer is there only a second later.
    player.wait(1.2);
    EXPECT_FALSE(Beginner::isOffered());
    player.wait(1);
    EXPECT_TRUE(Beginner::isOffered());
}

TEST(AutoPlay, BeginsAndEndsInTheMenu) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // The same way through the menu switches the mode on in the first round and off in the second.
    for (const bool isActive : {true, false}) {
        player.finger().tap("menuOpener");
        player.wait(1);
        player.finger().tap("auto_mode");
        player.wait(1);
        player.finger().tap("btn_ok");
        player.wait(0.5);
        EXPECT_EQ(AutoModePanel::i().isActive(), isActive);
    }
    EXPECT_FALSE(GeneralCachManager::instance().valueExists("autoModePopupOpened")) << "nobody has offered it unasked";
}

/// The server can give a turn some seconds before it begins.
TEST(AutoPlay, CanBeWishedForBetweenTwoTurns) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    ServerMessage turn{.methodName = "Meld"};
    turn.turn = {.nextPlayerID = "another", .secondsAdded = {3}};
    // The rack is sent back as it is, each tile as "value,deck;", so that the message changes
    // nothing in the player's hand.
    for (const Tile& tile : models().rack.matrix().tiles())
        turn.rack.tiles += toText(tile.value) + "," + toText(tile.deck) + ";";
    logic().handleServerEvent(turn);
    AutoModePanel::i().showAutoModeOptions();
    player.wait(1);
    player.finger().tap("btn_ok");
    player.wait(2.5);
    EXPECT_TRUE(AutoModePanel::i().isActive());
}

TEST(AutoPlay, IsOfferedForTheTurnThatRuns) {
    FingerPlayer player({.rules = {.countdown = 5, .turnSeconds = 15, .robotPause = 3, .robots = 1, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    // Uses up most of a turn of 15 seconds, so that the window is open when the turn is lost.
    player.wait(13);
    AutoModePanel::i().showAutoModeOptions();
    player.wait(1);
    EXPECT_NE(player.seen().find("This turn"), std::string::npos);
    ASSERT_TRUE(player.waitFor(5, [] { return !models().game.isSelfTurn(); }));
    player.wait(0.5);
    EXPECT_FALSE(Beginner::isOffered()) << "under the message about the lost turn";
    AutoModePanel::i().showAutoModeOptions();
    player.wait(1);
    EXPECT_NE(player.seen().find("Next turn"), std::string::npos);
    // The one robot pauses for 3 seconds, so the turn comes back within 5. The window is still
    // open then and has to change its words from the next turn to this one.
    ASSERT_TRUE(player.waitFor(5, [] { return models().game.isSelfTurn(); }));
    player.wait(0.5);
    EXPECT_NE(player.seen().find("This turn"), std::string::npos);
}

TEST(AutoPlay, IsNotOfferedOnToWhoPlays) {
    Beginner player;
    player.finger().tap("btn_ok");
    player.wait(3.1);
    ASSERT_TRUE(Beginner::isOffered());
    // Sorting the rack shows that somebody is there, which closes the offer at once.
    player.finger().tap("stop_raster_btn_sort_777");
    EXPECT_FALSE(Beginner::isOffered());
}

TEST(AutoPlay, IsNotOfferedOverATileThatThePlayerLays) {
    // The tile is pulled once in the player's own turn, and once taken up in another's and held
    // for 4 seconds.
    for (const bool isTakenEarly : {false, true}) {
        Beginner player;
        if (!isTakenEarly) player.waitFor(60, [] { return models().game.isSelfTurn(); });
        player.wait(0.5);
        player.pullTileToTable(isTakenEarly ? 4 : 0);  // the turn begins meanwhile
        EXPECT_FALSE(Beginner::isOffered()) << isTakenEarly;
        player.wait(3);
        EXPECT_FALSE(Beginner::isOffered()) << isTakenEarly;
    }
}

TEST(AutoPlay, IsTakenOverWhileOthersHaveTheirTurn) {
    Beginner player;
    player.finger().tap("btn_ok");
    player.letPlay();
    ASSERT_TRUE(player.waitFor(60, [] { return !models().game.isSelfTurn(); }));
    player.wait(2);  // the tile that was drawn has landed
    player.pullTileToTable();
    EXPECT_TRUE(openPopups().isOpen("autoModeStop"));
    // Declines to stop, so the mode goes on and the next attempt has to ask again.
    player.finger().tap("btn_cancel");
    player.wait(1);
    ASSERT_FALSE(openPopups().isOpen("autoModeStop"));
    // Tapped by its place on the screen, not by its name.
    player.finger().tap(TestFinger::centreOf("submit"));
    EXPECT_TRUE(openPopups().isOpen("autoModeStop")) << "the greyed button";
}

TEST(AutoPlay, PlaysToTheEndAndIsTakenOverInBetweenOnBothTableSizes) {
    for (const bool isBig : {false, true}) {
        Beginner player;
        player.finger().tap("btn_ok");
        player.letPlay();
        TilesContainer& board = TilesContainer::i();
        board.bigTable.makeTableBigger(isBig);

        // In the middle of a turn: a tile pulled to the table is the wish to play on.
        const Matrix& rack = models().rack.matrix();
        // A tile missing from the rack in the player's own turn means that the game is laying
        // right now.
        ASSERT_TRUE(player.waitFor(280, [&] { return models().game.isSelfTurn() && !rack.noTileRemoved(); }));
        EXPECT_FALSE(FingerPlayer::canPress("submit"));
        player.pullTileToTable();
        ASSERT_TRUE(openPopups().isOpen("autoModeStop"));
        player.finger().tap("btn_ok");
        player.wait(1);
        EXPECT_FALSE(AutoModePanel::i().isActive());
        // The limit of 20 ends the loop if an undo should bring nothing back.
        for (int i = 0; i < 20 && !rack.noTileRemoved(); ++i) {  // what the server has laid can be taken back
            player.finger().tap("undo");
            player.wait(0.5);
        }
        EXPECT_TRUE(rack.noTileRemoved());
        ASSERT_TRUE(models().game.isSelfTurn());
        player.finger().tap("submit");
        player.wait(1);
        EXPECT_FALSE(models().game.isSelfTurn());

        int minutes = 0;
        // A round waits for 60 seconds at most, so 60 rounds give the game an hour of its own time
        // before the test fails.
        for (; minutes < 60 && models().game.isGameProgressStatus(); ++minutes) {
            // The take-over above has ended the mode, so the first round switches it on again.
            if (!AutoModePanel::i().isActive()) player.letPlay();
            player.waitFor(60, [] { return !models().game.isGameProgressStatus(); });
            // No turn may count as skipped while the game plays for its player.
            EXPECT_EQ(models().table.selfPlayer()->skippedCounter, 0);
        }
        EXPECT_LT(minutes, 60);
        player.wait(5);
        EXPECT_FALSE(AutoModePanel::i().isActive());
    }
}

}  // namespace
}  // namespace tilvora
