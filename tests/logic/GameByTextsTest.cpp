/*
 * Plays games through the models with texts as a server would send them, and keeps a second
 * account of the same game beside them. The fixture holds the pool, the racks and the expected
 * table; turn() changes these and lets player 0 move in the models, and passTurn() sends the new
 * state as text. After each step the tables or the number of tiles are compared, so a tile that is
 * lost or doubled shows at once. Further tests throw random moves at the models and undo a move
 * after the rack was sorted.
 */
#include <gtest/gtest.h>

#include "base/Platform.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "logic/rules/Dealer.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

// Writes each tile as value, comma, deck and semicolon: value 5 of deck 1 becomes "5,1;". No tiles
// give an empty text.
std::string textOf(const std::vector<Tile>& tiles) {
    std::string text;
    for (const Tile& tile : tiles) text += std::to_string(tile.value) + "," + std::to_string(tile.deck) + ";";
    return text;
}

/// A game as a server deals it. We are player 0, the only one whose rack the models know.
struct GameByTexts : testing::Test {
    static constexpr int PLAYERS = 3;

    // The models are single instances and would carry this game into the next test. The platform
    // is a member and so still exists while they are taken down.
    ~GameByTexts() override { Singles::takeDown(); }

    // Player IDs count from 0 and seats from 1, so we are player "0" on seat 1. The refresh comes
    // last, when session, players, table and rack have all been told of the start.
    void begin(uint64_t seed) {
        Random random(seed);
        cards = deal(PLAYERS, random);
        hasMelded = std::vector<bool>(PLAYERS);
        GameModel& game = models().game;
        game.updateNewSession("Login", "token", "0");
        for (int i = 0; i < PLAYERS; ++i) {
            models().table.getPlayerBySeat(i + 1)->updateAllProperties({.playerID = std::to_string(i)});
        }
        game.updateStartGame({.gameID = 1, .turnTime = 60, .nextTurnPlayerID = "0"});
        models().table.updateStartGame(static_cast<int>(cards.pool.size()));
        models().rack.updateStartGame(textOf(cards.racks[0]));
        models().refresh();
    }

    // The history gets the move first. Then the same move passes through both models, lifted from
    // the rack before it is put on the table.
    static void play(Move move) {
        HistoryManager::instance().addMove(move);
        ASSERT_TRUE(models().rack.updateTileMove(move, Step::Lift));
        ASSERT_TRUE(models().table.updateTileMove(move, Step::Put));
    }
    // The way back of play(): the move is turned round, lifted from the table and put on the rack.
    // The history must not be empty.
    static void undo() {
        Move move = HistoryManager::instance().removeLastMove();
        move.setUndoMove();
        ASSERT_TRUE(models().table.updateTileMove(move, Step::Lift));
        ASSERT_TRUE(models().rack.updateTileMove(move, Step::Put));
    }

    /// One turn; answers whether the player is done.
    bool turn(int player) {
        // A reference, so that laying and drawing below change the deal itself.
        std::vector<Tile>& rack = cards.racks[static_cast<size_t>(player)];
        const bool isSelf = player == 0;
        const auto laid = laySets(table, rack, hasMelded[static_cast<size_t>(player)]);
        if (laid) {
            if (isSelf) {
                // Copies, since the models change with each move. Our moves are played, all
                // undone, compared with these, and played again, so each turn in which we lay
                // tiles also tests the undo.
                const Matrix before = models().table.matrix(), rackBefore = models().rack.matrix();
                const std::vector<Move> moves = movesTo(*laid);
                for (const Move& move : moves) play(move);
                while (!HistoryManager::instance().isEmpty()) undo();
                EXPECT_EQ(models().table.matrix().getMatrixAsString(), before.getMatrixAsString());
                EXPECT_EQ(models().rack.matrix().getMatrixAsString(), rackBefore.getMatrixAsString());
                for (const Move& move : moves) play(move);
            }
            table = *laid;
            // What now lies on the table leaves the rack. For the other players the models learn
            // of it only through the text in passTurn().
            rack = withoutTable(rack, table);
            hasMelded[static_cast<size_t>(player)] = true;
        } else if (!cards.pool.empty()) {
            rack.push_back(cards.pool.back());
            cards.pool.pop_back();
            // The models know only our tiles, so for the others they get an empty text and the
            // number 1.
            models().rack.addTiles(isSelf ? textOf({rack.back()}) : "", 1);
        }
        return rack.empty();
    }

    // The history goes first, for nothing can be undone once the turn has passed. The models then
    // get the whole table as text and have to arrive at the same one.
    void passTurn(int next) {
        HistoryManager::instance().resetHistory();
        models().game.updatePassTurn(std::to_string(next));
        models().table.updatePassTurn(static_cast<int>(cards.pool.size()), table.getMatrixAsString());
        models().rack.updatePassTurn(textOf(cards.racks[0]), {.currentSelfTurn = next == 0});
        models().refresh();
    }

    // The pool and the other racks are counted in the deal, the table and our rack in the models.
    // A tile that the models lose is therefore missing from the sum.
    size_t tilesInPlay() const {
        size_t count = cards.pool.size() + models().table.matrix().tiles().size();
        for (int i = 1; i < PLAYERS; ++i) count += cards.racks[static_cast<size_t>(i)].size();
        return count + models().rack.matrix().tiles().size();
    }

    ScriptedPlatform platform;
    Deal cards;
    std::vector<bool> hasMelded;
    Matrix table = Matrix::table();
};

// Counts how often the models ask for the whole table. In a game whose texts fit together they
// have no need to.
struct CountsViews : GameRequests {
    void getTableView() override { ++count; }
    int count = 0;
};

TEST_F(GameByTexts, GoesThroughTheModelsToTheSameEnd) {
    CountsViews views;
    models().setRequests(&views);
    begin(11);
    int turns = 0;
    // Ends when a rack is empty or the pool has run out, whichever comes first.
    for (bool isOver = false; !isOver && !cards.pool.empty(); ++turns) {
        isOver = turn(turns % PLAYERS);
        passTurn((turns + 1) % PLAYERS);
        ASSERT_EQ(tilesInPlay(), 106) << "after turn " << turns;
        ASSERT_EQ(models().table.matrix().getMatrixAsString(), table.getMatrixAsString());
    }
    // Guards against a game that ends so early that the comparisons above would show little.
    EXPECT_GE(turns, 40);
    EXPECT_EQ(views.count, 0);
    EXPECT_FALSE(table.isEmpty());
    // The models outlive this function, and views does not.
    models().setRequests(nullptr);
}

TEST_F(GameByTexts, NonsenseNeverLosesATile) {
    begin(5);
    Random random(9);
    // Reaches below zero and far to the right and down, so that many places lie outside the rack
    // and the table.
    const auto number = [&] { return random.whole(-3, 40); };
    for (int i = 0; i < 20'000; ++i) {
        Move move;
        for (int tile = random.whole(0, 3); tile > 0; --tile) {
            move.entries.push_back({random.whole(-1, 54),
                                    random.whole(0, 3),
                                    random.whole(0, 5),
                                    {number(), number()},
                                    {number(), number()}});
        }
        // What the rack lets go, the table must take, or it goes back.
        const Move asked = move;
        // If the rack refuses, nothing has happened and the move must be as it was asked. If the
        // rack lets go and the table refuses, the turned move must fit back into the rack, whose
        // places have just become free.
        if (models().rack.updateTileMove(move, Step::Lift) && !models().table.updateTileMove(move, Step::Put)) {
            move.setUndoMove();
            ASSERT_TRUE(models().rack.updateTileMove(move, Step::Put));
        } else if (move.tiles.empty()) {
            ASSERT_EQ(move, asked);
        }
        ASSERT_EQ(tilesInPlay(), 106);
    }
}

TEST_F(GameByTexts, ASortedRackCanStillBeUndone) {
    begin(3);
    RackModel& rack = models().rack;
    const Matrix before = rack.matrix();
    Tile tile;
    Cell cell;
    // Each visit overwrites the one before, so the last tile of the rack is the one that is
    // played.
    before.forEach([&](Tile its, Cell place) { tile = its, cell = place; });
    play({{{tile.value, tile.deck, RACK_TO_TABLE, cell, {3, 3}}}, {}});
    bool hasHistory = false;
    struct Listener : Owner {
        bool* hasHistory;
        void on(RackModelEvent::Buttons& buttons) { *hasHistory = buttons.hasHistory; }
    } listener;
    listener.hasHistory = &hasHistory;
    rack.listen(RackModelEvent::GAME_BUTTONS_CHANGED, &listener, &Listener::on);
    rack.sortByNumber();
    rack.updateGameButtons(RackModel::When::AtOnce);
    EXPECT_TRUE(hasHistory);

    // Last in, first out: the sorting goes back before the tile does, because the tile's old place
    // belongs to the unsorted rack. Sorting stays within the rack, so the table has no part in it.
    Move sorting = HistoryManager::instance().removeLastMove();
    sorting.setUndoMove();
    ASSERT_TRUE(rack.updateTileMove(sorting));
    undo();
    EXPECT_EQ(rack.matrix().getMatrixAsString(), before.getMatrixAsString());
    rack.updateGameButtons(RackModel::When::AtOnce);
    EXPECT_FALSE(hasHistory);
}

}  // namespace
}  // namespace tilvora
