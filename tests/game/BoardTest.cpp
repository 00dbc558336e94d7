/*
 * Plays single moves and whole games by finger and checks that the board on the screen agrees with
 * the models. TilePlayer adds dragging, laying and taking turns to FingerPlayer, and its
 * wrongTiles() compares the tiles of both models with their sprites. Many tests deal a fixed rack,
 * act, let the game's time pass with wait(), and then ask the models, the open windows, the frames
 * and wrongTiles(). The waits carry meaning: tiles fly, messages last for a while and turns run
 * out, so another duration can move a check into another phase of the game.
 */
#include <gtest/gtest.h>

#include "base/Device.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "device/Button.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "framework/protocol/MethodName.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/windows/GeneralView.h"
#include "tests/game/FingerPlayer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {
namespace {

/// A player who moves tiles.
class TilePlayer : public FingerPlayer {
public:
    using FingerPlayer::FingerPlayer;

    static TilesContainer& board() { return TilesContainer::i(); }

    static Point middleOf(Side side, Cell cell) { return board().boxOf(side, cell).centre(); }
    // Leaves the finger set to a mouse. A test that needs a touching finger, with the held tile
    // drawn above it, has to set isMouse back to false after its last drag.
    void drag(Side from, Cell source, Side to, Cell target) {
        finger().isMouse = true;  // the tile stays under the pointer
        finger().drag(middleOf(from, source), middleOf(to, target));
    }
    /// The rack's first two tiles, side by side: a long press on {10, 1} lifts both.
    void makePair() {
        // The first move leaves the second tile where it was, so the next line can still name it
        // by {1, 0}.
        drag(Side::Rack, {0, 0}, Side::Rack, {9, 1});
        drag(Side::Rack, {1, 0}, Side::Rack, {10, 1});
        wait(1);
    }
    /// From the rack, side by side.
    void lay(const std::vector<Tile>& tiles, Cell first) {
        // The sprite is asked for its cell, so the rack may be sorted in any way, but each tile
        // must be in the stock. The target is a copy that moves on by one column: three tiles from
        // {4, 3} take {4, 3}, {5, 3} and {6, 3}.
        for (const Tile& tile : tiles) {
            drag(Side::Rack, board().stock.find(tile)->cell, Side::Table, first);
            ++first.column;
        }
    }
    /// Lays what the rack gives, or draws.
    void takeTurnByFinger() {
        // laySets() gets the table, the rack and whether the first meld is done, and gives a
        // result only if something can be laid. movesTo() turns that into moves, and the first
        // entry of each is dragged from the rack to the table. Without a result nothing is laid,
        // and "submit" alone draws a tile.
        const auto laid =
            laySets(models().table.matrix(), models().rack.matrix().tiles(), models().table.selfPlayer()->hasMelded);
        if (laid) {
            for (const Move& move : movesTo(*laid)) {
                const Move::Entry& entry = move.entries.front();
                drag(Side::Rack, entry.source, Side::Table, entry.destination);
            }
        }
        finger().tap("submit");
    }
    static long frames() {
        // Frames are known by their type among the direct children of the tiles' holder; one that
        // hung elsewhere would not be counted.
        return std::ranges::count_if(GameManager::i().tilesHolder->children(), [](const NodePtr& node) {
            return std::dynamic_pointer_cast<BorderBox>(node) != nullptr;
        });
    }
    /// Whether each tile lies where the models have it, and no other is seen.
    static std::string wrongTiles() {
        std::string wrong;
        size_t count = 0;
        for (const Side side : {Side::Rack, Side::Table}) {
            const Matrix& tiles = side == Side::Rack ? models().rack.matrix() : models().table.matrix();
            tiles.forEach([&](Tile tile, Cell cell) {
                ++count;
                const auto sprite = board().stock.find(tile);
                const Rect box = board().boxOf(side, cell);
                // A tile that is still in flight, half faded or on its old side counts as wrong,
                // so callers wait until the movements are over. Less than one unit of difference
                // in each direction is allowed.
                const bool isThere = sprite && sprite->isVisible() && sprite->alpha() == 1 && sprite->side == side &&
                                     std::abs(sprite->x() - box.x) < 1 && std::abs(sprite->y() - box.y) < 1;
                if (!isThere) wrong += StarTile::tileName(tile) + " ";
            });
        }
        // The other direction: a sprite left over that no model knows can only be found by
        // counting. With 14 tiles in the models and 15 sprites seen, the text ends in "15 tiles in
        // place of 14".
        size_t seen = 0;
        for (const NodePtr& node : GameManager::i().tilesHolder->children())
            seen += node->isVisible() && std::dynamic_pointer_cast<StarTile>(node);
        return wrong + (seen == count ? "" : std::to_string(seen) + " tiles in place of " + std::to_string(count));
    }
};

TEST(Board, AWholeGameByFinger) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    int turns = 0;
    // A round takes at least a second, and the limit ends the test if a game never does.
    for (int seconds = 0; seconds < 4000 && models().game.isGameProgressStatus(); ++seconds) {
        player.wait(1);
        // Acts only in the player's own turn and with a complete rack, so that a turn already
        // under way isn't begun twice.
        if (!models().game.isSelfTurn() || !models().rack.matrix().noTileRemoved()) continue;
        openPopups().close("multiDragTip");         // a lesson for whoever has laid sets
        player.wait(2);                             // all have landed
        if (!models().game.isSelfTurn()) continue;  // the game may have ended meanwhile
        ASSERT_EQ(player.wrongTiles(), "") << "turn " << turns;
        player.takeTurnByFinger();
        ++turns;
    }
    EXPECT_GT(turns, 3);
    EXPECT_FALSE(models().game.isGameProgressStatus());
}

TEST(Board, ATileBetweenOthersIsOneMove) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    const Matrix before = models().rack.matrix();
    // The target lies among the other tiles, which have to make way in the same move. The number
    // of tiles below shows that none was lost or doubled.
    player.drag(Side::Rack, {0, 0}, Side::Rack, {3, 0});
    player.wait(1);
    EXPECT_EQ(models().rack.matrix().getFrom({3, 0}), before.getFrom({0, 0}));
    EXPECT_EQ(models().rack.matrix().tiles().size(), before.tiles().size());
    EXPECT_EQ(player.wrongTiles(), "");
}

TEST(Board, ARackUsesTheWidthOfItsScreen) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    const Tile tile = models().rack.matrix().getFrom({0, 0});
    // Columns count from 0, so this is the eighteenth cell of the second row.
    player.drag(Side::Rack, {0, 0}, Side::Rack, {17, 1});
    EXPECT_EQ(models().rack.matrix().getFrom({17, 1}), tile);
}

TEST(Board, ManyTilesLeaveTheSortButtonsFree) {
    TilePlayer player({.width = 1024, .height = 768});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    const std::vector<Tile> held = models().rack.matrix().tiles();
    std::string more;
    for (int number = 1; number <= 26; ++number) {
        const Tile tile{static_cast<int16_t>(number), 2};
        // Tiles already held are left out: a sprite is looked up by its tile, so two equal ones
        // couldn't be told apart.
        if (std::ranges::find(held, tile) == held.end()) more += std::to_string(number) + ",2;";
    }
    models().rack.addTiles(more, 26);
    player.wait(3);
    ASSERT_GT(models().rack.matrix().tiles().size(), 34u);
    EXPECT_TRUE(player.canPress("stop_raster_btn_sort_777") && player.canPress("stop_raster_btn_sort_123"));
    EXPECT_EQ(player.wrongTiles(), "");
    // A crowded rack must still take a tile from one row into the other.
    player.drag(Side::Rack, {16, 0}, Side::Rack, {4, 1});
    player.wait(1);
    EXPECT_EQ(player.wrongTiles(), "");
}

/// Until the result shows, its last set is framed, and nothing asks for another turn.
TEST(Board, AFinishedGameBeginsNoTurn) {
    std::vector<Tile> winning;
    // Two runs from 1 to 7 in two colours, 14 tiles that can all be laid in one turn: whoever
    // holds them wins with the first one.
    for (int number = 1; number <= 7; ++number) winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
    for (const bool isOurs : {true, false}) {
        const std::vector<Tile> poor = {tileOf(3, 1)};
        TilePlayer player({.rules = {.countdown = 5,
                                     .robotPause = 1,
                                     .robots = 1,
                                     .seed = 7,
                                     .racks = {isOurs ? winning : poor, isOurs ? poor : winning}}});
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        // With the poor rack the player just draws, and the robot then lays the winning one.
        isOurs ? player.takeTurnByFinger() : player.finger().tap("submit");
        ASSERT_TRUE(player.waitFor(60, [&] { return models().table.matrix().tiles().size() == winning.size(); }));
        EXPECT_TRUE(player.waitFor(2.5, [&] { return player.frames() > 0; })) << isOurs;
        EXPECT_EQ(std::dynamic_pointer_cast<Button>(stage().find("submit"))->look(), Button::Disabled) << isOurs;
        // A tap on a laid tile must not move it, although the game still counts as in progress.
        const auto touched = player.board().stock.find(models().table.matrix().tiles().front());
        player.finger().tap(player.middleOf(Side::Table, touched->cell));
        EXPECT_EQ(player.wrongTiles(), "") << isOurs;
        EXPECT_TRUE(models().game.isGameProgressStatus());
        EXPECT_TRUE(stage().find("finale")) << isOurs;
        // The frames have to last until the status changes; a look every 0.05 seconds finds a gap
        // in between.
        for (; models().game.isGameProgressStatus(); player.wait(0.05)) ASSERT_GT(player.frames(), 0) << isOurs;
        // Screen and models disagree for a moment when the status changes, and agree again 1.5
        // seconds later.
        EXPECT_NE(player.wrongTiles(), "") << isOurs;
        player.wait(1.5);
        EXPECT_EQ(player.frames(), 0) << isOurs;
        EXPECT_FALSE(stage().find("finale")) << isOurs;
        EXPECT_EQ(player.wrongTiles(), "") << isOurs;
    }
}

/// The penalty for a refused set may empty the pool: that ends the game, but wins nothing.
TEST(Board, ARefusedLastTurnIsNotCelebrated) {
    const std::vector<Tile> tens = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10)};
    TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 600, .robots = 1, .racks = {tens}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.lay(tens, {4, 3});
    const std::string self = models().table.selfPlayer()->playerID;
    // The reply is made by hand and given straight to its handler: a refused meld that carries a
    // result all the same, with 9 for "other" and -9 for the player. So the handler sees scores
    // without a winning turn of the player.
    logic().replies.handleMeldError(
        {.methodName = "Meld", .isRefused = true, .result = {.ids = {"other", self}, .scores = {"9", "-9"}}});
    player.wait(1);
    EXPECT_FALSE(stage().find("finale"));
    EXPECT_EQ(player.frames(), 0);
}

TEST(Board, AWrongFirstMeldIsToldBeforeItCosts) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(0.9);  // the tiles have just landed
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(0.5);
    player.finger().tap("submit");
    player.wait(0.3);
    player.finger().tap("submit");  // an impatient second tap
    player.wait(0.8);
    EXPECT_TRUE(openPopups().isOpen("invalidSet"));
    // Had the second tap counted as a new "Done", the meld would have been sent and the turn would
    // be over.
    EXPECT_TRUE(models().game.isSelfTurn());
    player.wait(1);
    player.finger().tap("undo");
    player.wait(1);
    EXPECT_FALSE(openPopups().isOpen("invalidSet"));  // it would hide the turn that follows
    EXPECT_EQ(player.frames(), 0);
    EXPECT_TRUE(models().table.matrix().isEmpty());
    EXPECT_EQ(player.wrongTiles(), "");
    // The same mistake once more, now to see that playing on closes the warning just as "undo"
    // did.
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(0.5);
    player.finger().tap("submit");
    player.wait(2);
    player.drag(Side::Rack, {1, 0}, Side::Table, {7, 7});  // beside the warning
    player.wait(0.3);
    EXPECT_FALSE(openPopups().isOpen("invalidSet"));
    EXPECT_EQ(player.wrongTiles(), "");
}

/// A "Done" that got lost has melded nothing: too low a meld is still told before it costs, also after a new start.
TEST(Board, OnlyAnAcceptedMeldIsTheFirst) {
    // The three tens add up to 30, the run of 2, 3 and 4 only to 9, which is too low for a first
    // meld.
    const std::vector<Tile> tens = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10)},
                            low = {tileOf(3, 2), tileOf(3, 3), tileOf(3, 4)};
    std::vector<Tile> rack = tens;
    rack.insert(rack.end(), low.begin(), low.end());
    for (const bool isRestarted : {false, true}) {
        TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 600, .robots = 1, .racks = {rack}}});
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        player.lay(tens, {4, 3});
        // Makes the connection break at the meld, so "Done" is pressed but not accepted. The six
        // seconds leave the game time to come back.
        player.servers.games.dropAt(MethodName::MELD);
        player.finger().tap("submit");
        player.wait(6);
        if (isRestarted) {
            player.end();
            player.start();
        }
        ASSERT_TRUE(player.waitForTurn());
        player.wait(6);
        // One undo for each of the three tens, which would otherwise lie where the low run goes,
        // from {4, 3} on.
        for (size_t i = 0; i < tens.size(); ++i) player.finger().tap("undo");
        player.wait(1);
        player.lay(low, {4, 3});
        player.finger().tap("submit");
        player.wait(1.5);
        // The warning shows that the game doesn't take the lost meld for the first one; otherwise
        // the low run would be allowed.
        EXPECT_TRUE(openPopups().isOpen("invalidInitial")) << isRestarted;
    }
}

TEST(Board, TooLowAFirstMeldSaysWhatItCostsOnceItCosts) {
    const std::vector<Tile> low = {tileOf(3, 2), tileOf(3, 3), tileOf(3, 4)};
    TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 600, .robots = 1, .racks = {low}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.lay(low, {4, 3});
    // The first "Done" warns and leaves the turn to the player; the second, with the same tiles,
    // is sent and ends it. The words about extra tiles belong to the second round alone.
    for (const bool costs : {false, true}) {
        player.finger().tap("submit");
        player.wait(2);
        ASSERT_TRUE(openPopups().isOpen("invalidInitial"));
        EXPECT_EQ(models().game.isSelfTurn(), !costs);
        EXPECT_EQ(contains(FingerPlayer::seen(), "you get extra tiles"), costs);
    }
}

/// However quick the robots are. It covers no tile that the player holds, and not much of the next turn.
TEST(Board, WhyAMeldWasRefusedCanBeRead) {
    // In the first round nobody touches the board, and the message goes by itself within 5
    // seconds. In the second a press on a tile of the rack has to close it within half a second.
    for (const bool isHeld : {false, true}) {
        TilePlayer player({.rules = {.countdown = 5, .robotPause = 1, .robots = 1}});
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
        player.finger().tap("submit");
        player.wait(2);
        player.finger().tap("submit");
        player.wait(0.5);
        ASSERT_TRUE(player.waitForTurn());
        // The robot needs only a second, so the message has to outlast its turn and still be open
        // here, 1.5 seconds into the player's own.
        player.wait(1.5);
        ASSERT_TRUE(openPopups().isOpen("invalidSet"));
        if (isHeld) player.finger().press(TilePlayer::middleOf(Side::Rack, {0, 0}));
        player.wait(isHeld ? 0.5 : 5);
        EXPECT_FALSE(openPopups().isOpen("invalidSet")) << isHeld;
    }
}

TEST(Board, WhoeverSortsTheirRackStillReadsWhyAMeldWasRefused) {
    TilePlayer player({.rules = {.countdown = 5, .robotPause = 6, .robots = 1}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    for (const double pause : {2.0, 0.5}) {  // the first "Done" only warns
        player.finger().tap("submit");
        player.wait(pause);
    }
    ASSERT_FALSE(models().game.isSelfTurn());
    // Moving a tile within the rack in another's turn says nothing about having read the message,
    // so it must stay.
    player.drag(Side::Rack, {1, 0}, Side::Rack, {9, 1});
    player.wait(2);
    EXPECT_TRUE(openPopups().isOpen("invalidSet"));
}

TEST(Board, PutTilesAreSeenAfterARefusedMeld) {
    const std::vector<Tile> rack = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10), tileOf(3, 2)};
    TilePlayer player({.rules = {.countdown = 5, .robotPause = 1, .robots = 1, .racks = {rack}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // Only the single 2 is laid and refused. The three tens stay in the rack, so that "autoMeld"
    // has a set to lay in the next turn.
    player.lay({rack.back()}, {6, 3});
    for (const double pause : {2.0, 0.5}) {  // the first "Done" only warns
        player.finger().tap("submit");
        player.wait(pause);
    }
    ASSERT_TRUE(player.waitForTurn());
    player.wait(1.5);
    ASSERT_TRUE(openPopups().isOpen("invalidSet"));
    player.finger().tap("stop_raster_btn_sort_777");
    player.wait(0.5);
    player.finger().tap("autoMeld");
    player.wait(0.5);
    EXPECT_FALSE(openPopups().isOpen("invalidSet"));
}

/// What was said of the turn before goes after a moment; what is said of this one stays.
TEST(Board, AWarningAtTheTurnsBeginStays) {
    std::vector<Tile> rack = {tileOf(3, 1), tileOf(3, 2), tileOf(3, 3), tileOf(3, 4)};  // not enough
    // Adds 5, 7, 9, 11 and 13 in two colours, ten tiles that fill the rack up to 14. Odd numbers
    // make no run and two colours no group, so the run above, worth 1 + 2 + 3 + 4 = 10, is the
    // only set dealt.
    for (int number = 5; rack.size() < 14; number += 2) rack.insert(rack.end(), {tileOf(0, number), tileOf(1, number)});
    TilePlayer player({.rules = {.countdown = 5,
                                 .turnSeconds = 600,
                                 .robotPause = 1,
                                 .robots = 1,
                                 .robotsDo = localserver::HouseRules::Robots::Draw,
                                 .racks = {rack}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.finger().tap("stop_raster_btn_sort_123");
    player.wait(0.5);
    player.finger().tap("submit");
    ASSERT_TRUE(player.waitFor(9, [] { return !models().game.isSelfTurn(); }) && player.waitForTurn());
    player.wait(0.5);
    player.finger().tap("autoMeld");
    player.wait(0.5);
    player.finger().tap("submit");
    // The warning came about a second after the turn began, which is when messages of the turn
    // before are cleared away. Three seconds later it must still be there.
    player.wait(3);
    EXPECT_TRUE(openPopups().isOpen("invalidInitial"));
}

TEST(Board, AWarningEndsWithItsTurn) {
    TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 12, .robotPause = 6, .robots = 1}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // A single tile is no set, so "submit" brings up the warning while the turn of 12 seconds runs
    // on.
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.finger().tap("submit");
    player.wait(2);
    ASSERT_TRUE(openPopups().isOpen("invalidSet"));
    ASSERT_TRUE(player.waitFor(12, [] { return !models().game.isSelfTurn(); }));
    player.wait(0.5);
    EXPECT_FALSE(openPopups().isOpen("invalidSet"));
    EXPECT_TRUE(openPopups().isOpen("selfTimeOut"));
    // Taken up in another's turn and still held when the player's own begins, so the window has to
    // be gone by then without another press.
    player.finger().press(TilePlayer::middleOf(Side::Rack, {1, 0}));
    player.finger().moveTo(Point{640, 300});
    ASSERT_TRUE(player.waitForTurn());
    player.wait(0.5);
    EXPECT_FALSE(openPopups().isOpen("selfTimeOut")) << "it would hide the held tile";
}

TEST(Board, NobodyReadsInTheirTurnThatItIsNotTheirs) {
    TilePlayer player(
        {.rules = {.countdown = 5, .robotPause = 2, .robots = 1, .robotsDo = localserver::HouseRules::Robots::Draw}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.finger().tap("submit");
    player.wait(1);
    // Laying a tile in the robot's turn brings up the note "notTurn". The robot pauses for just 2
    // seconds, so the player's turn begins while the note may still be on the screen.
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(0.5);
    ASSERT_TRUE(stage().find("notTurn"));
    ASSERT_TRUE(player.waitForTurn());
    player.wait(2.5);
    EXPECT_FALSE(stage().find("notTurn"));
}

TEST(Board, SetsThatTouchAreToBePutApart) {
    const std::vector<Tile> sets = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10),
                                    tileOf(3, 4),  tileOf(3, 5),  tileOf(3, 6)};
    TilePlayer player({.rules = {.countdown = 5, .robots = 1, .racks = {sets}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // The six tiles fill the columns 4 to 9 without a gap. Each three are a valid set, but as one
    // row they are not, and the message has to name the missing gap.
    player.lay(sets, {4, 3});
    player.finger().tap("submit");
    player.wait(1.5);
    ASSERT_TRUE(openPopups().isOpen("invalidSet"));
    EXPECT_TRUE(contains(TilePlayer::wordsOf(*openPopups().find("invalidSet")), text("UI_SetsWithoutGap")));
}

/// While it is held, a tile is drawn above the finger; that alone must not move it, however long the finger rests.
TEST(Board, OnlyADragMovesATile) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(1);
    const Tile tile = models().table.matrix().getFrom({6, 3});
    // The height of one row, measured between the centres of two cells, so the cases fit a table
    // of any size.
    const double row = player.middleOf(Side::Table, {6, 4}).y - player.middleOf(Side::Table, {6, 3}).y;
    // The finger is held for that many seconds and moved down by way; -3 is a mere tremble. The
    // drag goes two rows down and yet ends one row below its start, because a held tile is drawn
    // above the finger.
    const struct {
        const char* what;
        double held, way;
        Cell cell;
    } cases[] = {{"a tap", 0.1, -3, {6, 3}}, {"a rest", 1, -3, {6, 3}}, {"a drag", 1, 2 * row, {6, 4}}};
    // The drag above has made it a mouse, under which the tile would stay.
    player.finger().isMouse = false;
    for (const auto& c : cases) {
        const Point middle = player.middleOf(Side::Table, {6, 3});
        player.finger().press(middle);
        player.finger().moveTo({middle.x, middle.y + c.way});
        player.wait(c.held);
        // Half a row below the sprite's upper edge is about its centre. This may be at most half a
        // row away from the cell in which the tile will land, or the player would see it in one
        // row and find it in another.
        const double seen = player.board().stock.find(tile)->y() + row / 2;
        EXPECT_NEAR(seen, player.middleOf(Side::Table, c.cell).y, row / 2) << c.what << " ends where it is seen";
        player.finger().release();
        player.wait(1);
        EXPECT_EQ(models().table.matrix().getFrom(c.cell), tile) << c.what;
    }
}

TEST(Board, ALostTurnLeavesTheRackAsItWasSorted) {
    // A turn that runs out costs one tile and a refused meld three, so the rack ends with
    // RACK_SIZE + more tiles once those on the table have come back.
    const struct {
        const char* how;
        void (*end)(TilePlayer&);
        size_t more;  // tiles
    } cases[] = {{"out of time", [](TilePlayer& player) { player.wait(25); }, 1},
                 {"out of time, with a tile in the hand",
                  [](TilePlayer& player) {
                      player.finger().press(TilePlayer::middleOf(Side::Rack, {3, 0}));
                      player.finger().moveTo(TilePlayer::middleOf(Side::Table, {9, 5}));
                      player.wait(25);
                  },
                  1},
                 {"refused",
                  [](TilePlayer& player) {
                      // Calls the action itself in place of a tap on "submit", whose first press
                      // would only warn.
                      logic().actions.meld();
                      player.wait(2);
                  },
                  3}};
    for (const auto& c : cases) {
        TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 25, .robotPause = 9, .robots = 1, .seed = 7}});
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
        player.wait(1);
        player.finger().tap("stop_raster_btn_sort_777");
        player.drag(Side::Rack, {1, 0}, Side::Table, {7, 3});
        // A copy, taken while two tiles lie on the table. It holds just the tiles left in the
        // rack, and each of them has to keep its cell; those that come back and the new ones may
        // go wherever there is room.
        const Matrix sorted = models().rack.matrix();
        c.end(player);
        const Matrix& after = models().rack.matrix();
        sorted.forEach([&](Tile tile, Cell cell) { EXPECT_EQ(after.getFrom(cell), tile) << c.how; });
        EXPECT_EQ(after.tiles().size(), RACK_SIZE + c.more) << c.how;
        EXPECT_EQ(player.wrongTiles(), "") << c.how;
    }
}

/// A held tile is seen above the finger: when that points at the table's first row, beside the table.
TEST(Board, AFingerReachesTheFirstRow) {
    TilePlayer player({.width = 2400, .height = 1080});
    // At 480 dots per inch a screen of 2400 dots is 5 inches wide, the size of a phone.
    device().dotsPerInch = 480;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // Not the drag() of TilePlayer, which would turn the finger into a mouse and keep the tile
    // right under it.
    player.finger().drag(player.middleOf(Side::Rack, {0, 0}), player.middleOf(Side::Table, {6, 0}));
    player.wait(1);
    EXPECT_TRUE(models().table.matrix().getFrom({6, 0}).isThere());
    EXPECT_EQ(player.wrongTiles(), "");
}

TEST(Board, EachUndoTakesSomethingBack) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.finger().tap("stop_raster_btn_sort_777");
    player.wait(1);
    player.finger().tap("stop_raster_btn_sort_777");  // changes nothing
    // There were three presses but only two real changes: the tile laid and the first sorting. If
    // the second sorting had left a step of its own, two undos would not empty the table.
    for (int undos = 0; undos < 2; ++undos) logic().actions.undo();
    EXPECT_TRUE(models().table.matrix().isEmpty());
}

TEST(Board, ALongPressLiftsASet) {
    for (const bool isOn : {true, false}) {
        TilePlayer player;
        ASSERT_TRUE(player.enterGame());
        AssetsManager::instance().switches.isMultipleDragging = isOn;
        player.wait(2);
        player.makePair();
        player.finger().press(player.middleOf(Side::Rack, {10, 1}));
        player.wait(0.8);
        player.finger().release(player.middleOf(Side::Table, {9, 3}));
        player.wait(1);
        // With the switch on, the neighbour from makePair() comes along; with it off, only the
        // pressed tile does.
        EXPECT_EQ(models().table.matrix().tiles().size(), isOn ? 2u : 1u);
        EXPECT_EQ(player.wrongTiles(), "");
    }
}

/// Wherever it touches the tile, which moves above it then.
TEST(Board, ATremblingFingerLiftsASetOfTheTable) {
    // Near the upper and near the lower edge of the tile, as parts of its height.
    for (const double part : {0.2, 0.8}) {
        TilePlayer player;
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
        player.drag(Side::Rack, {1, 0}, Side::Table, {7, 3});
        player.wait(1);
        player.finger().isMouse = false;
        const Rect tile = player.board().boxOf(Side::Table, {7, 3});
        const Point place{tile.centre().x, tile.y + part * tile.height};
        player.finger().press(place);
        // Two units to the side are a tremble: they must neither count as a drag nor end the long
        // press.
        player.finger().moveTo({place.x + 2, place.y});
        player.wait(0.8);
        player.finger().release(player.middleOf(Side::Table, {12, 6}));
        player.wait(1);
        // This is the neighbour of the pressed tile. That it has left its cell shows that the
        // whole set was lifted.
        EXPECT_FALSE(models().table.matrix().getFrom({6, 3}).isThere()) << part;
        EXPECT_EQ(player.wrongTiles(), "");
    }
}

TEST(Board, HeldTilesAreInTheAirNowhere) {
    const struct {
        const char* what;
        std::function<void(TilePlayer&)> happens;
    } cases[] = {
        {"the finger lets go outside", [](TilePlayer& player) { player.finger().release({2, 2}); }},
        {"the turn ends", [](TilePlayer& player) { player.wait(70); }},
        {"the player looks away", [](TilePlayer& player) { player.lookAway(5); }},
        {"the connection drops", [](TilePlayer& player) { player.network().breakAll(); }},
        {"the rack is sorted", [](TilePlayer&) { models().rack.sortByColor(); }},
        {"the table grows", [](TilePlayer& player) { player.board().bigTable.makeTableBigger(true); }},
        {"the player goes home", [](TilePlayer&) { logic().home.goingHome1(); }},
    };
    // Each interruption meets a single held tile and then a pair. The pair needs the 0.8 seconds
    // of a long press before the finger moves, or only one tile would be in the air.
    for (const auto& c : cases) {
        for (const bool isSet : {false, true}) {
            TilePlayer player;
            ASSERT_TRUE(player.enterGame()) << c.what;
            player.wait(2);
            if (isSet) player.makePair();
            player.finger().press(player.middleOf(Side::Rack, isSet ? Cell{10, 1} : Cell{0, 0}));
            player.wait(isSet ? 0.8 : 0);
            player.finger().moveTo(player.middleOf(Side::Table, {6, 3}));
            c.happens(player);
            // Also in the case that has let go already, so that each ends with no finger on the
            // screen.
            player.finger().release();
            player.wait(8);
            EXPECT_EQ(player.wrongTiles(), "") << c.what << (isSet ? ", a set" : "");
        }
    }
}

TEST(Board, TheTableChangesItsSizeOnceASecond) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    const bool wasBig = SizeManager::i().isBigTableMode();
    // The first call changes the size. The second comes 0.5 seconds later, within the same second,
    // and is ignored. The third comes at 0.5 + 0.6 = 1.1 seconds and asks for the size that is
    // already there. As it changes nothing, it starts no new second, and the fourth may change the
    // size at once.
    const struct {
        double after;
        bool isBig, isBigThen;
    } cases[] = {{0, !wasBig, !wasBig}, {0.5, wasBig, !wasBig}, {0.6, !wasBig, !wasBig}, {0, wasBig, wasBig}};
    for (const auto& c : cases) {
        player.wait(c.after);
        player.board().bigTable.makeTableBigger(c.isBig);
        EXPECT_EQ(SizeManager::i().isBigTableMode(), c.isBigThen) << c.after;
    }
}

/// On a phone it is enlarged in the player's own turn. Whoever ends that, or taps for the normal table, needn't wait
/// for the end of the change.
TEST(Board, ALargeTableBecomesNormalWheneverItShould) {
    for (const char* press : {"submit", "exit"}) {
        TilePlayer player;
        // Set before the game is entered, so that the table is already enlarged for the first
        // turn.
        device().dotsPerInch = 300;
        ASSERT_TRUE(player.enterGame());
        // Goes on as soon as the table counts as big, so the tap below falls into the change and
        // not behind it.
        ASSERT_TRUE(player.waitFor(1, [] { return SizeManager::i().isBigTableMode(); }));
        player.finger().tap(press);
        EXPECT_TRUE(player.waitFor(1.1, [] { return !SizeManager::i().isBigTableMode(); })) << press;
    }
}

/// Also for a player who looked away as their turn began, or before.
TEST(Board, WhoComesBackInTheirTurnFindsALargeTable) {
    std::vector<Tile> winning;
    for (const int colour : {0, 1}) {
        for (int number = 1; number <= 7; ++number) winning.push_back(tileOf(colour, number));
    }
    // play() brings the player to the moment of leaving, and away is how many seconds they stay
    // away. It has to be long enough for the player's turn to be running at the return or to begin
    // soon after.
    const struct {
        const char* leaves;
        void (*play)(TilePlayer&);
        double away;
    } cases[] = {{"as it begins", [](TilePlayer&) {}, 2},
                 {"in another's",
                  [](TilePlayer& player) {
                      player.wait(2);
                      player.finger().tap("submit");
                      player.wait(1.5);
                      ASSERT_FALSE(models().game.isSelfTurn() || SizeManager::i().isBigTableMode());
                  },
                  20},
                 {"before the next game, having won",
                  [](TilePlayer& player) {
                      player.wait(2);
                      TilePlayer::takeTurn();
                      ASSERT_TRUE(player.waitFor(20, [] { return TilePlayer::canPress("resultsWindow/btn_ok"); }));
                      player.finger().tap("resultsWindow/btn_ok");
                      ASSERT_TRUE(player.waitFor(20, [] { return models().game.isGamePendingStatus(); }));
                  },
                  8}};
    for (const auto& c : cases) {
        TilePlayer player({.rules = {.countdown = 5, .robots = 1, .racks = {winning}}});
        device().dotsPerInch = 300;
        ASSERT_TRUE(player.enterGame()) << c.leaves;
        // A failed ASSERT inside play() leaves only that function; the test then goes on with
        // lookAway().
        c.play(player);
        player.lookAway(c.away);
        EXPECT_TRUE(player.waitFor(5, [] { return SizeManager::i().isBigTableMode(); })) << c.leaves;
    }
}

/// On a phone, in the player's own turn. A tile that a finger holds meanwhile lands where it is seen.
TEST(Board, ALargeTableStaysLargeAsLongAsItIsWanted) {
    // Whether a tile is held, and the latency in seconds. With a held tile the connection breaks;
    // without one the player looks away.
    constexpr std::pair<bool, double> CASES[] = {{true, 0.05}, {true, 0.8}, {false, 0.05}, {false, 0.8}};
    for (const auto& [isHolding, latency] : CASES) {
        TilePlayer player;
        device().dotsPerInch = 300;
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        player.network().latency = latency;
        // Measured on the large table. A change of size would move the cell away from this point,
        // so a tile let go here lands in {17, 6} only if the table is still large.
        const Point place = player.middleOf(Side::Table, {17, 6});
        player.finger().isMouse = true;
        if (isHolding) player.finger().press(player.middleOf(Side::Rack, {0, 0}));
        if (isHolding) player.finger().moveTo(place);
        isHolding ? player.network().breakAll() : player.lookAway(2);
        // The wait is meant to run out: at no moment of the 12 seconds may the table become
        // normal.
        EXPECT_FALSE(player.waitFor(12, [] { return !SizeManager::i().isBigTableMode(); })) << isHolding << latency;
        if (isHolding) player.finger().release(place);
        EXPECT_EQ(models().table.matrix().getFrom({17, 6}).isThere(), isHolding);
    }
}

TEST(Board, TheTableFollowsItsSwitchAtOnce) {
    TilePlayer player;
    device().dotsPerInch = 300;
    ASSERT_TRUE(player.enterGame());
    for (const bool isOn : {false, true, false}) {  // first as the turn begins, before it is enlarged
        generalView().updateSettings({{"enable_turn_zoom", isOn}});
        player.wait(1.5);
        EXPECT_EQ(SizeManager::i().isBigTableMode(), isOn);
    }
    ASSERT_TRUE(player.goHome());
    // Nobody has a turn at home, so the switch alone must not enlarge the table.
    generalView().updateSettings({{"enable_turn_zoom", true}});
    EXPECT_FALSE(SizeManager::i().isBigTableMode());
}

TEST(Board, AnotherRackOrTheButtonsBack) {
    // isOther says whether the player ends up with another rack, isTold whether the window
    // "onReshuffle" opens. It opens when the purchase is refused or stays without an answer. If
    // the purchase succeeds but the table refuses or ignores the exchange, the old rack stays and
    // the button comes back without a word.
    const struct {
        const char* what;
        std::optional<localserver::Mishap> mishap;
        bool isOther, isTold;
        bool isRefusedAtTable = false, isTableSilent = false;
    } cases[] = {
        {"bought", {}, true, false},
        {"paid in vain", {}, false, false, true},
        {"never brought", {}, false, false, false, true},
        {"refused", localserver::Mishap::refusal(), false, true},
        {"silent", localserver::Mishap{.isSilent = true, .isDone = false}, false, true},
    };
    for (const auto& c : cases) {
        TilePlayer player;
        ASSERT_TRUE(player.enterGame()) << c.what;
        player.wait(2);
        const std::vector<Tile> before = models().rack.matrix().tiles();
        // Measured before a tile is laid, since the button gives way to "undo" then. The second
        // tap comes 1.2 seconds after the first, when that tile has been taken back, and it must
        // not buy a rack by accident.
        const Point place = TestFinger::centreOf("reshuffle");
        player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
        for (const double pause : {1.2, 4.0}) {  // "Undo" stands there now; some tap once more than they need
            player.finger().tap(place);
            player.wait(pause);
        }
        EXPECT_EQ(models().rack.matrix().tiles(), before) << c.what;
        if (c.mishap) player.servers.community.mishap("products", *c.mishap);
        if (c.isRefusedAtTable) player.servers.games.refuseNext(MethodName::RESHUFFLE, 1);
        if (c.isTableSilent) player.servers.games.ignoreNext(MethodName::RESHUFFLE);
        player.finger().tap("reshuffle");
        player.wait(12);
        EXPECT_EQ(models().rack.matrix().tiles() != before, c.isOther) << c.what;
        EXPECT_EQ(openPopups().isOpen("onReshuffle"), c.isTold) << c.what;
        EXPECT_EQ(player.wrongTiles(), "") << c.what;
        EXPECT_TRUE(models().table.matrix().isEmpty()) << c.what;
    }
}

/// The coins are gone by then.
TEST(Board, ATileThatIsLaidWhileAnotherRackIsPaidForIsExchangedToo) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    const std::vector<Tile> before = models().rack.matrix().tiles();
    // With a second of latency the answer is still on its way when the tile is laid 0.9 seconds
    // after the tap.
    player.network().latency = 1;
    player.finger().tap("reshuffle");
    player.wait(0.9);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(10);
    EXPECT_NE(models().rack.matrix().tiles(), before);
    EXPECT_EQ(models().rack.matrix().tiles().size(), before.size());
    EXPECT_EQ(player.wrongTiles(), "");
    // The laid tile belonged to the old rack, so it has to leave the table as well.
    EXPECT_TRUE(models().table.matrix().isEmpty());
    EXPECT_FALSE(openPopups().isOpen("onReshuffle"));
}

/// Another one is paid for while the last one still flies in, and the table refuses it.
TEST(Board, ARackThatFliesBackAndForthIsSeenInTheEnd) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // Three calls, 0.1 seconds apart, so each one meets tiles that are still flying from the one
    // before. The last one draws the rack, so the tiles have to end there and be visible.
    player.board().drawTilesAfterReshuffle(models().rack.matrix());
    player.wait(0.1);
    player.board().disposeRackTiles();
    player.wait(0.1);
    player.board().drawTiles(Side::Rack, models().rack.matrix());
    player.wait(2);
    EXPECT_EQ(player.wrongTiles(), "");
}

TEST(Board, ARackThatGrewDuringAnAbsenceIsNotExchanged) {
    using localserver::HouseRules;
    TilePlayer player(
        {.rules = {.turnSeconds = 30, .robots = 2, .robotsDo = HouseRules::Robots::Silent, .seed = 3}});  // we begin
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    ASSERT_TRUE(stage().find("reshuffle")->isVisible());
    // Two seconds longer than a turn, so the player's first turn runs out unseen. The silent robot
    // has the turn after that, which the check below relies on.
    player.lookAway(32);
    player.wait(5);
    ASSERT_FALSE(models().game.isSelfTurn());
    EXPECT_FALSE(stage().find("reshuffle")->isVisible());
}

TEST(Board, WhoMissedTheStartIsOfferedAnotherRackToo) {
    std::vector<Tile> winning;
    for (const int colour : {0, 1}) {
        for (int number = 1; number <= 7; ++number) winning.push_back(tileOf(colour, number));
    }
    TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 30, .robots = 1, .racks = {winning}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // The rack holds two complete runs, so this one turn wins, and the next game can be waited
    // for.
    player.takeTurnByFinger();  // and the game is over
    ASSERT_TRUE(player.waitFor(20, [] { return TilePlayer::canPress("resultsWindow/btn_ok"); }));
    player.finger().tap("resultsWindow/btn_ok");
    ASSERT_TRUE(player.waitFor(20, [] { return models().game.isGamePendingStatus(); }));
    // The countdown takes 5 seconds, so the next game starts while the player is away.
    player.lookAway(8);
    ASSERT_TRUE(player.waitForTurn());
    player.wait(2);
    ASSERT_TRUE(stage().find("reshuffle")->isVisible());
    const std::vector<Tile> before = models().rack.matrix().tiles();
    player.finger().tap("reshuffle");
    player.wait(5);
    EXPECT_NE(models().rack.matrix().tiles(), before);
    EXPECT_EQ(player.wrongTiles(), "");
    // Nothing is laid, so this draws a tile and ends the first turn. The absence that follows must
    // not bring the offer back.
    player.finger().tap("submit");
    player.lookAway(2);
    player.wait(4);
    EXPECT_FALSE(stage().find("reshuffle")->isVisible()) << "after the first turn";
}

/// The player is back in another's turn.
TEST(Board, AnotherRackIsOfferedUntilTheFirstTurnIsOver) {
    int others = 0;
    // The seeds give different deals, and not in each is it another's turn when the player
    // returns. others counts those where it is, and the last check makes sure that there was at
    // least one, or the test would say nothing about that case.
    for (const unsigned seed : {7, 8, 9}) {
        TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 30, .robotPause = 8, .robots = 2, .seed = seed}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("practice");
        ASSERT_TRUE(player.waitFor(20, [] { return models().game.isGamePendingStatus(); }));
        // The game is still pending here and its countdown takes 5 seconds, so it begins during
        // these 8.
        player.lookAway(8);
        player.wait(4);
        others += !models().game.isSelfTurn();
        EXPECT_TRUE(stage().find("reshuffle")->isVisible()) << "at the return, seed " << seed;
        ASSERT_TRUE(player.waitForTurn());
        player.wait(2);
        EXPECT_TRUE(stage().find("reshuffle")->isVisible()) << "in the first turn, seed " << seed;
    }
    EXPECT_GT(others, 0);
}

TEST(Board, PutTilesLaysMoreAfterADoneThatOnlyWarned) {
    // Two sets, three ones and three twos: 3 + 6 = 9 points.
    const std::vector<Tile> rack = {tileOf(0, 1), tileOf(1, 1), tileOf(2, 1), tileOf(0, 2), tileOf(1, 2), tileOf(2, 2)};
    TilePlayer player({.rules = {.countdown = 5, .robots = 2, .seed = 7, .racks = {rack}}});
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    models().game.account.level.skill = 3;
    // Allows one set for each use, so that "autoMeld" becomes Limited after the first and leaves
    // the second set in the rack.
    RoomTypesManager::instance().setRoomTypesXML(
        *parseXml("<content><mobile><autoMeldLimitSets>1</autoMeldLimitSets></mobile></content>"));
    // The rows are steps of one turn and build on each other: the "submit" of the last one only
    // warns, and that must free "autoMeld" again for the other set.
    const struct {
        const char* press;
        Button::Look putTiles;
    } cases[] = {{"stop_raster_btn_sort_777", Button::Enabled},
                 {"autoMeld", Button::Limited},
                 {"submit", Button::Enabled}};  // too few points for a first meld
    for (const auto& c : cases) {
        player.finger().tap(c.press);
        player.wait(1);
        EXPECT_EQ(std::dynamic_pointer_cast<Button>(stage().find("autoMeld"))->look(), c.putTiles) << c.press;
    }
}

/// Once, also when the turn began in the background.
TEST(Board, WhatThePlayerHasLaidIsFramed) {
    for (const bool isUnseen : {false, true}) {
        const std::vector<Tile> rack = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10), tileOf(0, 1), tileOf(1, 3)};
        TilePlayer player({.rules = {.countdown = 5,
                                     .robotPause = 2,
                                     .robots = 2,
                                     .robotsDo = localserver::HouseRules::Robots::Draw,
                                     .seed = 7,
                                     .racks = {rack}}});
        ASSERT_TRUE(player.enterGame());
        player.wait(2);
        if (isUnseen) {
            player.finger().tap("submit");
            player.wait(1);
            // Two robots with a pause of 2 seconds each are done long before, so the player's next
            // turn begins during the absence.
            player.lookAway(20);
            player.wait(3);
            ASSERT_TRUE(models().game.isSelfTurn());
        }
        player.finger().tap("stop_raster_btn_sort_777");
        player.wait(0.5);
        player.finger().tap("autoMeld");
        player.wait(1);
        EXPECT_EQ(player.frames(), 0);
        player.finger().tap("submit");
        // The frame comes between 0.45 and 0.65 seconds after "Done". A second later there must
        // still be exactly one, not a second for the same set, and after three more it is gone.
        player.wait(0.45);
        EXPECT_EQ(player.frames(), 0);
        player.wait(0.2);
        EXPECT_EQ(player.frames(), 1) << "not as if another player had laid them";
        player.wait(1);
        EXPECT_EQ(player.frames(), 1);
        player.wait(3);
        EXPECT_EQ(player.frames(), 0);
    }
}

TEST(Board, AReshuffleIsAwaitedNoLongerThanItsTurn) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(2);
    // The purchase is neither carried out nor answered, so the game is left waiting for it.
    player.servers.community.mishap("products", {.isSilent = true, .isDone = false});
    player.finger().tap("reshuffle");
    player.wait(1);
    // Drawing ends the turn and with it the wait: in the ten seconds that follow no window may
    // report the failed purchase.
    logic().actions.getTileFromPool();
    player.wait(10);
    EXPECT_FALSE(openPopups().isOpen("onReshuffle"));
    EXPECT_EQ(player.wrongTiles(), "");
}

/// As they come back "Done" is still seen for a moment, though that turn has run out and the next one has begun.
TEST(Board, APressThatWasMeantForTheLostTurnDoesNotEndTheNext) {
    TilePlayer player({.rules = {.countdown = 5, .turnSeconds = 20, .robotPause = 0.3, .robots = 1, .seed = 7}});
    ASSERT_TRUE(player.enterGame());
    player.wait(3);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    // Longer than a turn of 20 seconds. The robot needs only 0.3, so the player's next turn has
    // begun by the time they are back or begins right after.
    player.lookAway(25);
    player.wait(0.4);
    // The tile that was laid is back in the rack, so the lost turn is over and a tap now falls
    // into the next one.
    ASSERT_TRUE(models().rack.matrix().noTileRemoved());
    // The first tap comes 0.4 seconds after the return and must be ignored; the second, 0.6
    // seconds later, is meant and draws. isMeant is compared as a number: 0 messages after the
    // first tap, 1 after the second.
    for (const bool isMeant : {false, true}) {
        player.finger().tap(TestFinger::centreOf("submit"));
        player.wait(0.6);
        EXPECT_EQ(player.messages(MethodName::GET_TILE_FROM_POOL), isMeant);
    }
}

TEST(Board, ATurnThatBeganUnseenIsWarnedAndTakenBackToo) {
    TilePlayer player;
    ASSERT_TRUE(player.enterGame());
    player.wait(1);
    player.drag(Side::Rack, {0, 0}, Side::Table, {6, 3});
    player.wait(0.5);
    // The game has to pick up the running turn and the laid tile again after this. Warning, frame
    // and taking back must then work as in a turn that was watched from its start.
    player.lookAway(5);
    player.wait(1);
    player.finger().tap("submit");
    player.wait(1.1);
    EXPECT_TRUE(openPopups().isOpen("invalidSet"));
    player.wait(3);
    player.finger().tap("btn_ok");
    player.wait(1);
    EXPECT_EQ(player.frames(), 1) << "what the window was about, and lay over";
    // Taking back the only laid tile removes what was wrong, so the frame has to go without
    // another "Done".
    player.drag(Side::Table, {6, 3}, Side::Rack, {12, 1});
    player.wait(1);
    EXPECT_EQ(player.frames(), 0) << "the tile was taken back";
    EXPECT_TRUE(models().table.matrix().isEmpty());
    EXPECT_EQ(player.wrongTiles(), "");
}

}  // namespace
}  // namespace tilvora
