/*
 * Plays whole games against a local server to test that tiles, turns, results and automatic play
 * survive broken connections, late answers and absences. A test sends clicks through `screen` or
 * plays moves through the controllers, moves the clock, and then compares the tiles on rack and
 * table, the messages that the server heard, and `news`, where the fixture's handlers write a word
 * for each event. Some server messages are handed straight to the logic, and the server knows
 * nothing of those. Before each test of the fixture the room is entered and a game begun, so
 * `news` already holds "start " unless the test clears it.
 */
#include <gtest/gtest.h>

#include "base/Time.h"
#include "framework/protocol/Messages.h"
#include "logic/controllers/PlayerViewEvent.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/RackModelEvent.h"
#include "logic/model/TableModelEvent.h"
#include "tests/TestClient.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

// Both ends belong to the run: from 1 to 7 makes seven tiles. If `from` is greater than `to`,
// there are none.
std::vector<Tile> run(int colour, int from, int to) {
    std::vector<Tile> tiles;
    for (int number = from; number <= to; ++number) tiles.push_back(tileOf(colour, number));
    return tiles;
}

/// Two runs of seven tiles: a game that ends with the first turn.
std::vector<Tile> winningRack() {
    std::vector<Tile> tiles = run(0, 1, 7);
    std::ranges::copy(run(1, 1, 7), std::back_inserter(tiles));
    return tiles;
}

/// In a game against robots that do nothing; the player's turn is the first.
struct TableTest : testing::Test, TestClient {
    // Seed and rack are fixed, so that each game runs alike. The listeners are added here because
    // SetUp begins the game, and its start must already be heard.
    explicit TableTest(int robots = 1)
        : TestClient({.rules = {.countdown = 5,
                                .robots = robots,
                                .robotsDo = localserver::HouseRules::Robots::Silent,
                                .seed = 7,
                                .racks = {winningRack()}}}) {
        GameModel& game = models().game;
        game.listen(GameModelEvent::START_GAME, this, &TableTest::onStart);
        game.listen(GameModelEvent::GAME_END, this, &TableTest::onEnd);
        models().rack.listen(RackModelEvent::START_AUTO_MODE, this, &TableTest::onAutoMode);
        models().rack.listen(RackModelEvent::END_AUTO_MODE, this, &TableTest::onAutoModeEnd);
        models().rack.listen(RackModelEvent::RESHUFFLE_BUYING_RESULT, this, &TableTest::onReshuffle);
        // From here on the two controllers take their clicks from `screen`, as they would from a
        // real view.
        controllers().game.setView(screen);
        controllers().rack.setView(screen);
    }
    void SetUp() override { ASSERT_TRUE(enterRoom() && beginGame()); }
    void onStart() { news += models().table.isSelfInGame() ? "start " : "start-without-us "; }
    void onEnd() { news += "result "; }
    void onAutoMode(RackModelEvent::AutoMode& mode) { news += mode.success ? "auto " : "no-auto "; }
    void onAutoModeEnd() { news += "end "; }
    void onRedrawn() { news += "redrawn "; }
    void onProfile() { news += "profile "; }
    void onQuestion() { news += "question "; }
    void onReshuffle(RackModelEvent::Bought& bought) { news += bought.success ? "shuffle " : "no-shuffle "; }

    /// The rack's first tile goes to that cell of the table.
    static void lay(Cell to) {
        std::vector<Move::Entry> tiles;
        models().rack.matrix().forEach(
            [&](Tile tile, Cell from) { tiles.push_back({tile.value, tile.deck, RACK_TO_TABLE, from, to}); });
        controllers().table.play({{tiles.front()}, {}});
    }
    /// The player wins without a deed of theirs.
    static void loseOpponent() {
        logic().handleServerEvent({.methodName = "LeaveGame",
                                   .departure = {.fromGame = models().table.getPlayerBySeat(2)->playerID},
                                   .result = {.ids = {models().game.playerID}, .scores = {"9"}}});
    }
    /// On the rack and on the table.
    static std::string tiles() {
        return std::to_string(models().rack.matrix().tiles().size()) + "+" +
               std::to_string(models().table.matrix().tiles().size());
    }
    /// What the game server hears in that time.
    std::string heard(double seconds = 2) {
        const int before = servers.games.heardInAll();
        desktop.clock().advance(seconds);
        const auto& messages = servers.games.heard();
        std::string names;
        for (auto i = messages.end() - (servers.games.heardInAll() - before); i != messages.end(); ++i) {
            if (i->methodName != MethodName::KEEP_ALIVE) names += i->methodName + " ";
        }
        return names;
    }

    // Stands in for the views: tests send clicks from it.
    struct : EventSource {
    } screen;
    std::string news;
};

TEST_F(TableTest, ABreakDoublesNoTile) {
    for (int column = 3; column < 6; ++column) lay({column, 2});
    EXPECT_EQ(tiles(), "11+3");
    // The second break meets tiles that have already been restored once, and they must not be
    // doubled then either.
    for (int i = 0; i < 2; ++i) {
        desktop.clock().advance(1);
        network().breakAll();
        desktop.clock().advance(4);
        EXPECT_EQ(tiles(), "11+3");
    }
    screen.send(RackViewEvent::UNDO_CLICKED);
    EXPECT_EQ(tiles(), "12+2");
    screen.send(RackViewEvent::UNDO_CLICKED);
    screen.send(RackViewEvent::UNDO_CLICKED);
    EXPECT_EQ(tiles(), "14+0");
    // Each of the three steps taken back is told to the server as a move. With nothing left to
    // take back, a further click sends nothing.
    EXPECT_EQ(heard(), "MoveTile MoveTile MoveTile ");
    screen.send(RackViewEvent::UNDO_CLICKED);
    EXPECT_EQ(heard(), "");
    // The view after this break must not bring back what was taken back.
    network().breakAll();
    desktop.clock().advance(4);
    EXPECT_EQ(tiles(), "14+0");
}

TEST_F(TableTest, WhatIsLaidWithoutAConnectionStaysOnTheTable) {
    lay({3, 2});
    desktop.clock().advance(1);
    network().breakAll();
    // A tenth of a second after the break there is no connection yet, so the next two tiles are
    // laid offline.
    desktop.clock().advance(0.1);
    lay({4, 2});
    lay({5, 2});
    // The order matters: a view comes first, then the two moves that had to wait, then another
    // view to compare with. The first tile was told before the break and is not sent again.
    EXPECT_EQ(heard(5), "GetTableView MoveTile MoveTile GetTableView ");
    EXPECT_EQ(tiles(), "11+3");
    screen.send(RackViewEvent::UNDO_CLICKED);
    // The view is asked for right after the undo, and must not put the tile back on the table.
    logic().getTableView();
    desktop.clock().advance(1);
    EXPECT_EQ(tiles(), "12+2");
}

TEST_F(TableTest, ATakenCellLosesNoUndo) {
    lay({3, 2});
    // The cell is taken, so this second tile stays on the rack. It must leave no step behind, or
    // the one undo below would be spent on it and the first tile would stay on the table.
    lay({3, 2});
    desktop.clock().advance(1);
    EXPECT_EQ(tiles(), "13+1");
    screen.send(RackViewEvent::UNDO_CLICKED);
    EXPECT_EQ(tiles(), "14+0");
}

TEST_F(TableTest, NoTileOfOursMovesByWhatAnotherPlayerSends) {
    const Tile held = models().rack.matrix().tiles().front();
    // INSERT_TO_TABLE is the move of a tile that comes from somebody else. This one is on our own
    // rack, so the move is turned down and nothing changes.
    EXPECT_FALSE(logic().actions.moveTilesSwitch({{{held.value, held.deck, INSERT_TO_TABLE, {}, {3, 2}}}, {}}));
    EXPECT_EQ(tiles(), "14+0");
}

/// The server does not hear how a rack is arranged, and tells of tiles that moved together one after the other.
TEST_F(TableTest, AViewLosesNoMove) {
    const auto arrange = [](Cell from, Cell to) {
        const Tile tile = models().rack.matrix().getFrom(from);
        controllers().rack.play({{{tile.value, tile.deck, RACK_TO_RACK, from, to}}, {}});
    };
    // The first tile goes to the second row and its neighbour takes the free place, so the rack
    // now differs from the order that the server knows.
    arrange({0, 0}, {9, 1});
    arrange({0, 1}, {0, 0});
    for (int column = 3; column < 6; ++column) lay({column, 2});
    Move shift;
    // All three move one column to the right, in the order 5, 3, 4. Told one by one, the tile from
    // 3 lands on column 4 before the tile there has left it, and the view must still come out
    // right.
    for (const int column : {5, 3, 4}) {
        const Tile tile = models().table.matrix().getFrom({column, 2});
        shift.entries.push_back({tile.value, tile.deck, TABLE_TO_TABLE, {column, 2}, {column + 1, 2}});
    }
    controllers().table.play(shift);
    const std::string before = models().table.matrix().getMatrixAsString();
    desktop.clock().advance(1);
    logic().getTableView();
    desktop.clock().advance(1);
    EXPECT_EQ(models().table.matrix().getMatrixAsString(), before);
    // Two views are asked for 0.06 seconds apart, and a tile is laid at 0.12. A view from before
    // that tile must not take it away again.
    for (const double seconds : {0.06, 0.06}) {
        logic().getTableView();
        desktop.clock().advance(seconds);
    }
    lay({9, 5});  // when one is here, and the next is on its way
    desktop.clock().advance(1);
    EXPECT_EQ(tiles(), "10+4");
    // Seven moves were played: two on the rack, three tiles laid, one shift and one more tile.
    // After as many undos the table must be empty.
    for (int moves = 0; moves < 7; ++moves) screen.send(RackViewEvent::UNDO_CLICKED);
    EXPECT_EQ(tiles(), "14+0");
}

TEST_F(TableTest, WhatWasTakenBackIsNotTakenBackAgainAfterAView) {
    for (int column = 3; column < 6; ++column) lay({column, 2});
    const Tile tile = models().table.matrix().getFrom({3, 2});
    controllers().table.play({{{tile.value, tile.deck, TABLE_TO_TABLE, {3, 2}, {9, 2}}}, {}});
    // The first undo returns the shifted tile from column 9 to 3, the second takes up the last of
    // the three laid tiles, which leaves 12+2.
    for (int moves = 0; moves < 2; ++moves) screen.send(RackViewEvent::UNDO_CLICKED);
    desktop.clock().advance(1);
    logic().getTableView();
    desktop.clock().advance(1);
    EXPECT_EQ(tiles(), "12+2");
    // Only the two lays are left to take back. If the view had revived the undone steps, a click
    // would be lost on them and the counts would not fall one by one.
    for (const char* left : {"13+1", "14+0"}) {
        screen.send(RackViewEvent::UNDO_CLICKED);
        EXPECT_EQ(tiles(), left);
    }
}

TEST_F(TableTest, ATileThatWasLaidBeforeANewRackCameIsNotThereTwice) {
    lay({3, 2});
    // The tile is on the table when the new rack is asked for. It must come back as one of the 14
    // and leave the table.
    logic().actions.reshuffle();
    desktop.clock().advance(2);
    EXPECT_EQ(tiles(), "14+0");
    lay({3, 2});
    desktop.clock().advance(2);
    EXPECT_EQ(tiles(), "13+1") << "that place is free again";
}

/// Tiles that change places cannot be told one after the other.
TEST_F(TableTest, ManyMovesAreDrawnOnce) {
    lay({3, 2});
    lay({5, 2});
    const Matrix before = models().table.matrix();
    const Tile left = before.getFrom({3, 2}), right = before.getFrom({5, 2});
    // Even passes swap the two tiles and odd ones swap them back, so after 60 both lie where they
    // began, and the view must equal `before`.
    for (int i = 0; i < 60; ++i) {
        const Cell from{i % 2 ? 5 : 3, 2}, to{i % 2 ? 3 : 5, 2};
        controllers().table.play(
            {{{left.value, left.deck, TABLE_TO_TABLE, from, to}, {right.value, right.deck, TABLE_TO_TABLE, to, from}},
             {}});
    }
    desktop.clock().advance(1);
    // Both events share one handler, so drawing the table anew and moving tiles on it count alike.
    // The listeners come after the swaps, and so only the view is counted.
    models().table.listen(TableModelEvent::SET_TILES, this, &TableTest::onRedrawn);
    models().table.listen(TableModelEvent::TILES_MOVE, this, &TableTest::onRedrawn);
    news.clear();
    logic().getTableView();
    desktop.clock().advance(1);
    EXPECT_EQ(news, "redrawn ");
    EXPECT_EQ(models().table.matrix(), before);
}

TEST_F(TableTest, AMeldThatIsRefusedWithoutWordsLosesNoTile) {
    // Just the next Meld is refused. The tiles must stay on the table meanwhile, so that the
    // second try below can end the game with the same 14.
    servers.games.refuseNext("Meld", 9999);
    ASSERT_TRUE(takeTurn());
    desktop.clock().advance(2);
    EXPECT_EQ(tiles(), "0+14");
    logic().actions.meld();
    desktop.clock().advance(5);
    EXPECT_EQ(news, "start result ");
}

TEST_F(TableTest, ATurnThatBeginsLaterTakesNothingFromANewerView) {
    ServerMessage turn{.methodName = "Meld"};
    // The turn begins three seconds after the message. In between, a view arrives and a tile is
    // laid at second 1. When the turn begins at second 3, it must not bring back the older state.
    turn.turn = {.nextPlayerID = models().game.playerID, .secondsAdded = {3}};
    logic().handleServerEvent(turn);
    logic().getTableView();
    desktop.clock().advance(1);
    lay({3, 2});
    desktop.clock().advance(3);
    EXPECT_EQ(tiles(), "13+1");
}

TEST_F(TableTest, ABreakAfterTheLastMoveStillShowsTheResult) {
    EXPECT_EQ(news, "start ");
    ASSERT_TRUE(takeTurn());
    // The last tile is down, but the result is not shown yet. The break falls into this gap, and
    // the result must come once all the same, with the balance that the server holds.
    desktop.clock().advance(0.3);
    network().breakAll();
    desktop.clock().advance(10);
    EXPECT_EQ(news, "start result ");
    EXPECT_EQ(models().game.account.userBalance, servers.accounts.member(logic().membershipID)->balance);
    // The next game begins when the player has read it.
    EXPECT_FALSE(models().table.selfPlayer()->playerIsActive);
    // The player counts as active for the next game only after this answer.
    screen.send(GameViewEvent::STILL_IN_GAME_RESULT, {"YES", "JOIN_GAME"});
    desktop.clock().advance(1);
    EXPECT_TRUE(models().table.selfPlayer()->playerIsActive);
}

/// Others at the table may have joined it already. A start without a countdown would not be believed.
TEST_F(TableTest, ANextGameIsAwaitedAlsoWhenItIsToldBeforeTheResultShows) {
    ServerMessage end{.methodName = "Meld", .result = {.ids = {"other"}, .scores = {"9"}}};
    ServerMessage next{.methodName = "JoinGame", .countdown = {.playerID = "watcher", .seconds = {15}}};
    for (const bool isToldWithResult : {false, true}) {
        // In the second pass the countdown comes inside the message that ends the game; in the
        // first it follows as a message of its own.
        if (isToldWithResult) end.countdown = next.countdown;
        // The end is believed only for a running game that we play in, so both are set again for
        // the second pass.
        models().game.gameStatus = GameStatus::PROGRESS;
        models().table.selfPlayer()->playerInGame = true;
        logic().handleServerEvent(end);
        if (!isToldWithResult) logic().handleServerEvent(next);
        // The result has shown by then, while 12 of the 15 seconds of the countdown are left.
        desktop.clock().advance(3);
        EXPECT_TRUE(models().game.isGamePendingStatus()) << isToldWithResult;
    }
}

TEST_F(TableTest, AResultThatIsLostLeadsIntoNoOtherGame) {
    ASSERT_TRUE(takeTurn());
    desktop.clock().advance(0.06);  // the server's answer is on its way
    network().breakAll();
    const int joined = messages("JoinGame");
    // Longer than the countdown of 5 seconds, so a next game would have had time to draw the
    // player in. No further JoinGame may be sent.
    desktop.clock().advance(20);
    EXPECT_EQ(messages("JoinGame"), joined);
    EXPECT_EQ(models().game.account.userBalance, servers.accounts.member(logic().membershipID)->balance);
}

TEST_F(TableTest, WhoIsThrownOutUnseenReadsWhyAtHome) {
    // Waits until the player's turn comes, and then until it has passed unused. A failed ASSERT
    // leaves just this lambda, not the test.
    const auto missTurn = [&] {
        ASSERT_TRUE(waitFor(70, [] { return models().game.isSelfTurn(); }));
        ASSERT_TRUE(waitFor(70, [] { return !models().game.isSelfTurn(); }));
    };
    for (const bool isOnWayBack : {false, true}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        missTurn();
        missTurn();
        ASSERT_TRUE(waitFor(70, [] { return models().game.isSelfTurn(); }));
        // Two turns have been missed and the third has just begun. The times below are counted
        // from here.
        const double turnBegan = time().now();
        // Goes to a second of the turn, not on by that many seconds. The second must still lie
        // ahead, since the clock is moved by the difference.
        const auto waitUntil = [&](double second) { desktop.clock().advance(turnBegan + second - time().now()); };
        // In this pass the line is dead from second 58 to 62, so the turn runs out while nobody
        // can tell the player.
        if (!isOnWayBack) waitUntil(58);
        network().isUnreachable = true;
        network().breakAll();
        // Here the line is back at second 54 and the player enters the room again, but the
        // question for the table gets no answer, so they sit there without knowing how things
        // stand.
        if (isOnWayBack) {
            waitUntil(54);
            network().isUnreachable = false;
            wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
            ASSERT_TRUE(waitFor(5, ScreenState::inGame));
            servers.games.ignoreNext(MethodName::GET_TABLE_VIEW);
        }
        waitUntil(62);
        network().isUnreachable = false;
        const std::string road = wait(30);
        EXPECT_NE(road.find("home "), std::string::npos) << isOnWayBack << road;
        EXPECT_NE(road.find("informUserWithReasonMessage2"), std::string::npos) << isOnWayBack << road;
    }
}

TEST_F(TableTest, WhoLeavesBeforeTheResultShowsHasWonAllTheSame) {
    const auto standsUp = [] { logic().leaving.leaveTable(); };
    const auto goesElsewhere = [] { GeneralController::instance().navigate("rooms", 1); };
    // The plus turns a lambda without captures into a plain function pointer, which gives both
    // ways of leaving the same type.
    for (void (*leave)() : {+standsUp, +goesElsewhere}) {
        ASSERT_TRUE(enterRoom() && beginGame() && takeTurn());
        // The game is won but its result has not shown. Leaving now must not cost the player the
        // prize.
        desktop.clock().advance(0.3);
        leave();
        desktop.clock().advance(4);
        EXPECT_EQ(models().game.account.userBalance, servers.accounts.member(logic().membershipID)->balance);
    }
}

TEST_F(TableTest, AGameThatIsWonDuringAnAbsenceCountsForTheMission) {
    constexpr int TWO_WON_GAMES = 700;
    const auto counted = [] { return CampaignsDataManager::instance().getCounterFromCachByCampID(TWO_WON_GAMES); };
    ASSERT_EQ(counted(), std::vector{0});
    app().setActive(false);
    // The win arrives while the app is inactive. The counter must rise from 0 to 1 before the
    // return, which then tells of the win at home.
    loseOpponent();
    desktop.clock().advance(5);
    EXPECT_EQ(counted(), std::vector{1});
    app().setActive(true);
    EXPECT_EQ(wait(8), "home WinLastGame ");
}

/// Also without a prize, as in practice, and when the last opponent has left.
TEST_F(TableTest, AWinDuringAnAbsenceIsKnownAtOnceAndToldAtTheReturn) {
    app().setActive(false);
    loseOpponent();
    // Asked before the clock moves: the win must be noted while the message is handled, not when a
    // result would show.
    EXPECT_TRUE(logic().hasWonWhileAway);
    desktop.clock().advance(5);
    app().setActive(true);
    EXPECT_EQ(wait(8), "home WinLastGame ");
}

TEST_F(TableTest, WhoIsJustBackSeesTheResult) {
    ASSERT_TRUE(takeTurn());
    // An absence of no length must not count as one: the player stays in the game and sees the
    // result there.
    lookAway(0);
    desktop.clock().advance(8);
    EXPECT_EQ(news, "start result ");
    EXPECT_TRUE(ScreenState::inGame());
}

TEST_F(TableTest, AGameHasOneResult) {
    ASSERT_TRUE(takeTurn());
    desktop.clock().advance(4);
    // The first result has been shown. A second end of the same game must not show another.
    loseOpponent();
    desktop.clock().advance(4);
    EXPECT_EQ(news, "start result ");
}

/// They show the levels from before the game.
TEST_F(TableTest, TheNextResultsKnowTheNewLevel) {
    desktop.clock().advance(2);
    // The level waits here during the game and reaches the player's seat with the result. Of the
    // pair, the first text is the level.
    models().game.account.futureSkillVector = {{"7", "10"}};
    ASSERT_TRUE(takeTurn());
    desktop.clock().advance(4);
    EXPECT_EQ(models().table.selfPlayer()->skill(), 7);
}

/// It has ended, though its last turn was yet to begin, or the player looks away before the result shows.
TEST_F(TableTest, AGameThatIsOverIsNotLookedForAgain) {
    for (const bool isTurnHeldBack : {false, true}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        if (isTurnHeldBack) {
            ServerMessage turn{.methodName = "Meld", .rack = {.tiles = "1,1;"}};
            // This turn would begin after 2 seconds. The clock stops 2.3 seconds after the last
            // move, so the held turn has had its time and must not have revived the finished game.
            turn.turn = {.nextPlayerID = models().game.playerID, .secondsAdded = {2}};
            logic().handleServerEvent(turn);
        }
        ASSERT_TRUE(takeTurn());
        desktop.clock().advance(0.5);
        if (!isTurnHeldBack) lookAway(0.2);
        desktop.clock().advance(1.8);
        EXPECT_FALSE(ScreenState::wasLastInGamePresenceInTheLast()) << isTurnHeldBack;
    }
}

TEST_F(TableTest, AViewWithoutTilesLeavesTheTableOfARunningGame) {
    lay({3, 2});
    desktop.clock().advance(1);
    const GameModel& game = models().game;
    // The view names the running game and its player, but no tiles. The rack follows it and
    // becomes empty, while the tile on the table stays.
    logic().snapshots.handleGetTableView({.players = {.seats = {"1"}, .ids = {game.playerID}, .arePlaying = {"true"}},
                                          .table = {.status = game.gameStatus, .gameID = game.gameID}});
    EXPECT_EQ(tiles(), "0+1");
}

TEST_F(TableTest, ADropIsPlayedByTheSideWhereItFell) {
    const Tile tile = models().rack.matrix().tiles().front();
    RackController& rack = controllers().rack;
    TableController& table = controllers().table;
    // Looks for the tile on both sides and names the side and the cell where it lies, or
    // "nowhere".
    const auto picture = [&] {
        std::string place = "nowhere";
        const auto note = [&](const char* side) {
            // `side` is copied, because the inner lambda is used after `note` has returned.
            // `place` is shared with picture and may be a reference.
            return [&place, tile, side](Tile other, Cell cell) {
                if (other == tile) place = side + std::to_string(cell.column) + "," + std::to_string(cell.row);
            };
        };
        models().rack.matrix().forEach(note("rack "));
        models().table.matrix().forEach(note("table "));
        return place;
    };
    // Takes either controller, since both have a play for the same kind of move.
    const auto drop = [&](auto& controller, TileMoveType kind, Cell from, Cell to) {
        controller.play({{{tile.value, tile.deck, kind, from, to}}, {}});
        return picture() + ": " + heard();
    };
    EXPECT_EQ(picture(), "rack 0,0");
    EXPECT_EQ(drop(rack, RACK_TO_RACK, {0, 0}, {14, 1}), "rack 14,1: ");
    // A tile that falls on the table is not the rack's business: nothing moves and nothing is
    // sent. The same drop works when the table plays it, and the way back works just the other way
    // round.
    EXPECT_EQ(drop(rack, RACK_TO_TABLE, {14, 1}, {5, 2}), "rack 14,1: ");
    EXPECT_EQ(drop(table, RACK_TO_TABLE, {14, 1}, {5, 2}), "table 5,2: MoveTile ");
    EXPECT_EQ(drop(table, TABLE_TO_TABLE, {5, 2}, {6, 2}), "table 6,2: MoveTile ");
    EXPECT_EQ(drop(table, TABLE_TO_RACK, {6, 2}, {0, 0}), "table 6,2: ");
    EXPECT_EQ(drop(rack, TABLE_TO_RACK, {6, 2}, {0, 0}), "rack 0,0: MoveTile ");
}

TEST_F(TableTest, APurchaseIsUsedForWhatItWasMade) {
    news.clear();
    // Both purchases are under way at the same time, and neither may take effect before it is paid
    // for.
    screen.send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = false});
    screen.send(RackViewEvent::RESHUFFLE_CLICKED);
    EXPECT_EQ(news, "");
    // Called for the two seconds that pass, not for what it returns.
    heard();
    // 13 characters are "auto " and "shuffle ". Automatic play goes on and may add more words
    // after them.
    EXPECT_EQ(news.substr(0, 13), "auto shuffle ");
    // 490 less the prices 5 and 3 leaves 482, and the refused purchase below must not change that.
    EXPECT_EQ(models().game.account.userBalance, 490 - 5 - 3);

    news.clear();
    servers.community.mishap("products", localserver::Mishap::refusal());
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = false});
    heard();
    EXPECT_EQ(news, "no-auto ");
    EXPECT_EQ(models().game.account.userBalance, 482);
}

TEST_F(TableTest, AutomaticPlayLeavesThePlayersOwnMovesAlone) {
    models().rack.listen(RackModelEvent::SET_TILES, this, &TableTest::onRedrawn);
    news.clear();
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
    // Laid while the question for the best turn is still open. The move is sent, and the rack is
    // not drawn anew, as the missing "redrawn " shows.
    lay({3, 2});
    EXPECT_EQ(heard(0.5), "FindNextTurn MoveTile ");
    EXPECT_EQ(news, "auto ");
}

TEST_F(TableTest, ASingleTurnIsPlayedAndNoMore) {
    news.clear();
    // Three ways to the same end: the server refuses the question, it knows no turn, or the turn
    // is played out. In each case "end " must come once, so that the mode does not stay on.
    servers.games.refuseNext("FindNextTurn", 9999);
    screen.send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = true});
    desktop.clock().advance(1);
    EXPECT_EQ(news, "auto end ");

    news.clear();
    logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::SingleMove);
    logic().autoPlay.handleFindNextTurn({.methodName = "FindNextTurn"});  // the server knows no turn
    EXPECT_EQ(news, "auto end ");

    news.clear();
    screen.send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = true});
    desktop.clock().advance(30);
    EXPECT_EQ(news, "auto end result ");
    // The winning rack was laid to its last tile, and the table is empty once the result has been
    // shown.
    EXPECT_EQ(tiles(), "0+0");
}

TEST_F(TableTest, AutomaticPlayEndsWithWhatItWasFor) {
    const auto leaves = [](TableTest&) { logic().home.goingHome1(); };
    const auto resets = [](TableTest&) { logic().home.onlyReset(); };
    for (void (*end)(TableTest&) : {+leaves, +resets}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        news.clear();
        screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
        desktop.clock().advance(0.5);
        end(*this);
        // Time enough for moves that were still planned. The mode must end once, and nothing may
        // follow.
        desktop.clock().advance(5);
        EXPECT_EQ(news, "auto end ");
        EXPECT_FALSE(logic().autoPlay.isFindNextTurnMode());
        goHome();
    }
}

TEST_F(TableTest, AutomaticPlayGoesOnAfterALostConnection) {
    for (const double seconds : {0.1, 0.5, 3.5}) {  // before an answer, and in the middle of a turn
        ASSERT_TRUE(enterRoom() && beginGame());
        news.clear();
        screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
        desktop.clock().advance(seconds);
        network().breakAll();
        desktop.clock().advance(40);
        // "auto " appears once: going on after the break is not announced as a new beginning.
        EXPECT_EQ(news, "auto end result ") << seconds;
        goHome();
    }
}

/// The player sees nothing of what was lost on its way, and would be left with half a turn. No tile is laid twice.
TEST_F(TableTest, ASingleTurnIsPlayedToItsEndThoughTheConnectionIsLost) {
    // A pointer to a member function, so that the same test runs for a line that breaks and for
    // one that falls silent.
    for (void (MemoryNetwork::*lose)() : {&MemoryNetwork::breakAll, &MemoryNetwork::silenceAll}) {
        for (const size_t left : {14, 1}) {  // before its first move, and before its end
            ASSERT_TRUE(enterRoom() && beginGame());
            // The count runs on over the passes, so each one compares with its own beginning.
            const int before = messages("MoveTile");
            news.clear();
            screen.send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = true});
            desktop.clock().advance(0.5);
            ASSERT_TRUE(waitFor(30, [&] { return models().rack.matrix().tiles().size() == left; }));
            (network().*lose)();
            desktop.clock().advance(50);
            EXPECT_EQ(news, "auto end result ") << left;
            // The winning rack has 14 tiles and each is told once. A move repeated after the break
            // would make it more.
            EXPECT_EQ(messages("MoveTile") - before, 14) << left;
            goHome();
        }
    }
}

/// When the line is back it is the player's turn again.
TEST(AutoPlay, ASingleTurnIsNotFollowedByAnotherWhenItsEndWasNotHeard) {
    TestClient player(
        {.rules = {.countdown = 5, .robots = 1, .robotsDo = localserver::HouseRules::Robots::Draw, .seed = 7}});
    ASSERT_TRUE(player.enterRoom() && player.beginGame());
    logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::SingleMove);
    // A turn ends either with a Meld or with a tile from the pool. Which one it is depends on the
    // tiles dealt, so both are counted.
    const auto ends = [&] { return player.messages("Meld") + player.messages("GetTileFromPool"); };
    ASSERT_TRUE(player.waitFor(60, [&] { return ends() > 0; }));
    // Cut off as soon as the end of the turn was sent, so the answer to it cannot arrive. The
    // robot draws meanwhile, and the turn comes back to the player.
    player.network().isUnreachable = true;
    player.network().breakAll();
    player.wait(10);
    player.network().isUnreachable = false;
    player.wait(20);
    EXPECT_TRUE(models().game.isSelfTurn());
    // The mode was for one turn, so the player's new turn must be left to the player.
    EXPECT_EQ(ends(), 1);
}

/// What is left of it would come into the player's next turn.
TEST_F(TableTest, AutomaticPlayEndsWithATurnThatRunsOutUnseen) {
    screen.send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = true});
    EXPECT_EQ(heard(3), "FindNextTurn MoveTile MoveTile ");
    app().setActive(false);
    // The turn passes to somebody else after two moves. What was still to be laid must be dropped,
    // and not kept for the player's next turn.
    logic().handleServerEvent({.methodName = "TimerExpiration", .turn = {.nextPlayerID = "other"}});
    EXPECT_EQ(heard(5), "");
    EXPECT_FALSE(logic().autoPlay.isFindNextTurnMode());
}

TEST_F(TableTest, AutomaticPlayThatWasStoppedIgnoresTheLateAnswer) {
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
    // Stopped before any time has passed, so the answer to FindNextTurn comes when nobody waits
    // for it. No MoveTile may follow.
    screen.send(RackViewEvent::STOP_AUTO_MODE_CLICKED);
    EXPECT_EQ(heard(5), "FindNextTurn ");
}

TEST_F(TableTest, AutomaticPlayGoesOnAfterARefusedEndOfItsTurn) {
    servers.games.refuseNext("Meld", 1803);
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
    ASSERT_TRUE(waitFor(30, [&] { return messages("Meld") > 0; }));
    desktop.clock().advance(3);
    // One question for the turn itself, and a second one after the refusal: the mode asks afresh
    // and does not stand still.
    EXPECT_EQ(messages("FindNextTurn"), 2);
}

/// Also when a move of it was refused, and counts all the same: else a tile would be seen twice until the next view.
TEST_F(TableTest, AfterAutomaticPlayTheRackIsWhatTheServerSays) {
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
    logic().handleServerEvent({.methodName = "Meld", .rack = {.tiles = "1,1;2,1;"}, .turn = {.nextPlayerID = "other"}});
    // The message lists two tiles, and the rack must be just those, whatever automatic play had on
    // its way.
    EXPECT_EQ(tiles(), "2+0");
}

/// The server refuses a wish that came when its turn was over.
TEST_F(TableTest, AutomaticPlayThatBeginsTooLateForATurnPlaysTheNext) {
    screen.send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true});
    // The turn goes to the other player before the refusal arrives, so the refusal belongs to a
    // turn that is over, and the mode must stay on.
    models().game.updatePassTurn("other");
    logic().handleServerEvent({.methodName = "FindNextTurn", .isRefused = true});
    EXPECT_TRUE(logic().autoPlay.isFindNextTurnMode());
}

TEST_F(TableTest, WhoWantsToLeaveAGameThatIsOverSeesItsResult) {
    ASSERT_TRUE(takeTurn());
    desktop.clock().advance(0.5);
    news.clear();
    // The wish comes while the result is still held back. It brings the result forward, and the
    // player stays in the game to see it.
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"home"});
    EXPECT_EQ(news, "result ");
    EXPECT_TRUE(ScreenState::inGame());
}

TEST_F(TableTest, TheAnswerToAQuestionIsWhatTheQuestionGaveForIt) {
    // The cases build on one another: the game is left first, then the table, then both are joined
    // again, and at last the player logs out. An answer without an action sends nothing.
    const struct {
        const char *result, *action, *heard;
    } cases[] = {{"YES", "", ""},
                 {"IGNORE", "LEAVE_GAME", "LeaveGame "},
                 {"IGNORE", "LEAVE_TABLE", "LeaveTable "},
                 {"YES", "JOIN_GAME", "JoinTable JoinGame "},
                 {"IGNORE", "BACK_TO_LOBBY", "Logout "}};
    for (const auto& c : cases) {
        screen.send(GameViewEvent::STILL_IN_GAME_RESULT, {c.result, c.action});
        EXPECT_EQ(heard(1), c.heard) << c.result << ' ' << c.action;
    }
    EXPECT_EQ(wait(5), "home informUserWithReasonMessage ");
}

TEST_F(TableTest, OnlyARunningGameIsNotLeftForAnotherRoomUnasked) {
    models().game.listen(GameModelEvent::QUIT_POPUP, this, &TableTest::onQuestion);
    news.clear();
    screen.send(GameViewEvent::PLAY_NOW);
    // The question is shown, and until it is answered nothing is sent. Once the game has been
    // left, the same click leaves the room at once.
    EXPECT_EQ(heard(1), "");
    EXPECT_EQ(news, "question ");
    logic().leaving.leaveGame();
    heard(1);
    news.clear();
    screen.send(GameViewEvent::PLAY_NOW);
    EXPECT_EQ(heard(0.2), "LeaveRoom ");
    EXPECT_EQ(news, "");
}

TEST_F(TableTest, AfterAGameThatWasLeftTheSkillIsWatched) {
    screen.send(GameViewEvent::BACK_TO_LOBBY_CLICKED);
    ASSERT_TRUE(waitFor(5, [] { return !ScreenState::inGame(); }));
    // The count starts a second after the game was left, so a call made while leaving does not
    // help to reach the four.
    desktop.clock().advance(1);
    const int before = callsTo("playerInfo");
    desktop.clock().advance(40);
    EXPECT_GE(callsTo("playerInfo") - before, 4);
}

TEST_F(TableTest, ATapOnASeatTakesItOrBringsARobotOrAProfile) {
    struct Panel : EventSource {
    } panels[4];
    for (size_t i = 0; i < 4; ++i) {
        // The controllers are named from "player1" to "player4", so panel 0 belongs to seat 1.
        controllers().getPlayerControllerByID("player" + std::to_string(i + 1)).setStarView(panels[i]);
    }
    models().table.getPlayerBySeat(1)->listen(PlayerModelEvent::INFO_POPUP, this, &TableTest::onProfile);
    news.clear();
    // The player's own seat shows the profile. After they have stood up, a free seat is taken by a
    // tap, and once they sit at seat 3, a tap on seat 4 calls a robot.
    panels[0].send(PlayerViewEvent::INFO_CLICKED);
    EXPECT_EQ(news, "profile ");
    logic().leaving.leaveTable();
    heard();
    panels[2].send(PlayerViewEvent::INFO_CLICKED);
    EXPECT_EQ(heard(0.5), "JoinTable JoinGame ");
    EXPECT_EQ(models().table.selfSeatNumber(), 3);
    desktop.clock().advance(2);  // the game that was left has ended
    panels[3].send(PlayerViewEvent::INFO_CLICKED);
    EXPECT_EQ(heard(0.5), "StartTilvoraRobot ");
}

struct ThreeAtTheTable : TableTest {
    // A second robot, so that three sit at the table.
    ThreeAtTheTable() : TableTest(2) {}
};

TEST_F(ThreeAtTheTable, ThreeMissedTurnsEndAtHomeWithAWord) {
    // With three players and the first turn ours, our third turn is the seventh of the game. The
    // time must cover all of them and the way home.
    EXPECT_EQ(wait(480), "home informUserWithReasonMessage2 ");
}

/// Another person who plays at our table.
struct Opponent : localserver::RawPlayer {
    // The account is opened on the same server. The player must already be in a room, because
    // JoinRoom finds it by following the player's membership ID.
    Opponent(TestClient& player, int seat) : RawPlayer(player.servers.accounts.open({.userName = "other"}, "pw")) {
        player.wait(1);
        login();
        player.wait(1);
        say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
        // A second passes before each step, so that the server can answer the one before. Together
        // with the login, joining takes five seconds of the shared clock.
        for (const char* step : {"GetTableView", "JoinTable", "JoinGame"}) {
            player.wait(1);
            say(step, {{"SeatNumber", seat}});
        }
    }
};

/// The result is shown when the last tile has landed; the other player does not wait for that.
TEST(NextGame, WhoJoinsItAtOnceIsSeenToHaveJoined) {
    // No robot, so seat 2 is free for the opponent.
    TestClient player({.rules = {.countdown = 5, .robots = 0, .seed = 7, .racks = {winningRack()}}});
    ASSERT_TRUE(player.enterRoom());
    Opponent other(player, 2);
    ASSERT_TRUE(player.beginGame() && TestClient::takeTurn());
    // The other joins while our result is still held back. Showing it later must not undo that
    // they have joined.
    player.wait(0.3);
    other.say("JoinGame");
    player.wait(4);
    EXPECT_TRUE(models().table.getPlayerBySeat(2)->playerIsActive);
}

/// The server tells how many tiles the other had before, and what they have laid since.
TEST(OthersTurn, WhoComesBackInTheMiddleOfItSeesHowManyTilesAreLeft) {
    // We hold a single tile and the robot a whole winning rack, which it lays with pauses. That
    // leaves time to look away in the middle of its turn.
    TestClient client(
        {.rules = {.countdown = 5, .robotPause = 2, .robots = 1, .seed = 7, .racks = {{tileOf(3, 1)}, winningRack()}}});
    ASSERT_TRUE(client.enterRoom() && client.beginGame() && client.takeTurn());
    client.wait(6);
    client.lookAway(4);
    client.wait(2);
    const size_t laid = models().table.matrix().tiles().size();
    EXPECT_GT(laid, 2);
    // Holds because the tiles on the table are the robot's own: with five laid, RACK_SIZE less
    // five are left. Counting the laid tiles twice or not at all would give another number.
    EXPECT_EQ(models().table.getPlayerBySeat(2)->numberOfItems_temp, RACK_SIZE - laid);
}

TEST(GameOfThree, WhoLeavesItIsMissedAtOnceAndHasNoTilesAfterIt) {
    struct Listener : Owner {
        void onLeft() { hasHeard = true; }
        bool hasHeard = false;
    };
    // A robot is there from the start, so the countdown of 20 leaves room for the five seconds
    // that the opponent needs to join.
    TestClient player({.rules = {.countdown = 20,
                                 .robots = 1,
                                 .robotsDo = localserver::HouseRules::Robots::Silent,
                                 .seed = 7,
                                 .racks = {winningRack()}}});
    ASSERT_TRUE(player.enterRoom());
    Opponent other(player, 3);
    ASSERT_TRUE(player.beginGame());
    Listener listener;
    models().game.listen(GameModelEvent::FORCE_LEAVE, &listener, &Listener::onLeft);
    other.say("LeaveGame");
    // Half a second is enough to hear of the leaving, while the game goes on with the robot.
    player.wait(0.5);
    EXPECT_TRUE(listener.hasHeard);
    ASSERT_TRUE(TestClient::takeTurn());
    player.wait(4);
    // -1 is the count of a player without tiles. The result must not give back a number to the one
    // who left.
    EXPECT_EQ(models().table.getPlayerBySeat(3)->numberOfItems, -1);
}

}  // namespace
}  // namespace tilvora
