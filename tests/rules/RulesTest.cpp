/*
 * Checks the rules of the game without any interface: reading and writing grids, moves, valid
 * sets, the first meld, sorting, placing, hints and the dealer's judgement of a turn. Cases are
 * written as words such as 7o or J, which tiles() turns into tiles and nameOf() and picture() turn
 * back, so a failure can be read. Grids and moves also have the text form of the server, with a
 * value of 13 numbers per colour and 0 for a joker. Random rounds and whole games then check that
 * no tile gets lost on the way.
 */
#include <gtest/gtest.h>

#include <string>

#include "base/TextTools.h"
#include "logic/rules/Dealer.h"
#include "logic/rules/LaidSets.h"
#include "logic/rules/Matrix.h"
#include "logic/rules/NextStep.h"
#include "logic/rules/Placing.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/RackSort.h"
#include "logic/rules/Sets.h"

namespace tilvora {
namespace {

/// "7o 7b J" with colours o, b, r, g; a ' is the second copy.
std::vector<Tile> tiles(const std::string& words) {
    std::vector<Tile> result;
    int jokers = 0;
    for (const std::string& word : split(words, " ")) {
        if (word == "J") {
            // Jokers are numbered in the order in which they appear, so two in one text are
            // different tiles.
            result.push_back(jokerOf(++jokers));
        } else {
            // The deck is also the distance of the colour letter from the end of the word: in 7b'
            // it is 2, which finds the b before the mark.
            const int deck = word.ends_with("'") ? 2 : 1;
            // The number needs no cutting out, because stoi stops at the colour letter: 10o gives
            // 10.
            result.push_back(
                tileOf(static_cast<int>(std::string("obrg").find(word[word.size() - static_cast<size_t>(deck)])),
                       std::stoi(word), deck));
        }
    }
    return result;
}

// The reverse of tiles() for a single tile, with a dash for an empty cell. Both rely on the same
// order of the colour letters, obrg, so they must change together.
std::string nameOf(const Tile& tile) {
    if (!tile.isThere()) return "-";
    return tile.isJoker() ? "J" : std::to_string(tile.number()) + "obrg"[tile.colour()] + (tile.deck == 2 ? "'" : "");
}

Matrix rackOf(const std::string& words) {
    Matrix rack = Matrix::rack();
    // The free cell is used without asking whether there is one, so the words must not name more
    // tiles than a rack has cells.
    for (const Tile& tile : tiles(words)) rack.insertAt(tile, *rack.freeCell());
    return rack;
}

/// The shown part of a row, without what is empty at its end.
std::string picture(const Matrix& grid, int row = 0) {
    std::string text;
    for (int column = 0; column < grid.priorityWidth(); ++column) text += nameOf(grid.getFrom({column, row})) + " ";
    // If the whole row is empty, nothing is found, and npos + 1 wraps to 0, which gives an empty
    // text.
    return text.substr(0, text.find_last_not_of("- ") + 1);
}

// Points of -1 stand for no valid set. A joker counts as the tile whose place it takes: J 5o 6o is
// 4 + 5 + 6 = 15, but J 1o 2o fails, as nothing comes before 1. With two jokers beside one tile
// the group wins, so 5o J J gives 15 although a run 5 6 7 would give 18.
TEST(Sets, GroupsAndRuns) {
    const struct {
        const char* tiles;
        int points;
        SetKind kind;
    } cases[] = {
        {"7o 7b 7r", 21, SetKind::Group},     {"7o 7b 7r 7g", 28, SetKind::Group},
        {"7o 7b 7r 7g J", -1, SetKind::None}, {"7o 7o' 7b", -1, SetKind::None},
        {"J 7o 7b", 21, SetKind::Group},      {"7o J 7r 7g", 28, SetKind::Group},
        {"J J 7o", 21, SetKind::Group},       {"J J J", -1, SetKind::None},
        {"5o J J", 15, SetKind::Group},       {"5o 6o J", 18, SetKind::Run},
        {"J 5o 6o", 15, SetKind::Run},        {"1o 2o 3o", 6, SetKind::Run},
        {"J 2o 3o", 6, SetKind::Run},         {"J 1o 2o", -1, SetKind::None},
        {"J J 3o 4o", 10, SetKind::Run},      {"11o 12o J", 36, SetKind::Run},
        {"12o 13o J", -1, SetKind::None},     {"13o 1o 2o", -1, SetKind::None},
        {"5o J 7o", 18, SetKind::Run},        {"5o 6b 7o", -1, SetKind::None},
        {"7o 7b", -1, SetKind::None},         {"1o 2o 3o 4o 5o 6o 7o 8o 9o 10o 11o 12o 13o", 91, SetKind::Run}};
    for (const auto& c : cases) {
        const SetCheck check = checkSet(tiles(c.tiles));
        EXPECT_EQ(check.points, c.points) << c.tiles;
        EXPECT_EQ(check.kind, c.kind) << c.tiles;
    }
    // Points of a group are also given for two tiles that are no set yet; the joker counts as
    // another 7.
    EXPECT_EQ(groupPoints(tiles("7o J")), 14);
    // The two jokers before the 3 stand for 1 and 2, so the run starts at 1.
    EXPECT_EQ(checkSet(tiles("J J 3o 4o")).firstNumber, 1);
}

TEST(Sets, ThatTouch) {
    // The whole row has to split into sets without a rest, and the longest first set is not always
    // the right one: 1o 2o J could go on with 4o, but then 4b 4r would remain. Cut after the
    // joker, both parts are valid.
    constexpr std::pair<const char*, bool> CASES[] = {
        {"4r 4b 4o 4g 4o' 5o 6o", true}, {"8b 8g 8o 9g 9r 9b", true}, {"5o 6o 7o", true},
        {"4r 4b 4o 4g 4o' 5o", false},   {"1o 2o J 4o 4b 4r", true},  {"7o", false}};
    for (const auto& [row, areSets] : CASES) EXPECT_EQ(areSetsInARow(tiles(row)), areSets) << row;
}

TEST(Sets, TheFirstMeld) {
    // Own lists the player's tiles, and anything else on the table is not theirs. Three 10s or 9
    // 10 11 reach 30 points and are enough; three 9s make 27 and are too few. An own tile added to
    // tiles of others makes the meld mixed.
    const struct {
        const char *table, *own;
        InitialMeld::Result result;
    } cases[] = {
        {"10o 10b 10r", "10o 10b 10r", InitialMeld::Fine}, {"9o 10o 11o", "9o 10o 11o", InitialMeld::Fine},
        {"9o 9b 9r", "9o 9b 9r", InitialMeld::TooFew},     {"10o 10b 10r 10g", "10g", InitialMeld::Mixed},
        {"10o 10b 10r", "13o", InitialMeld::Mixed},        {"10o 11b 10r", "10o 11b 10r", InitialMeld::Invalid}};
    for (const auto& c : cases) {
        Matrix table = Matrix::table();
        int column = 0;
        for (const Tile& tile : tiles(c.table)) table.insertAt(tile, {column++, 3});
        EXPECT_EQ(checkInitialMeld(table, tiles(c.own)).result, c.result) << c.table;
    }
}

TEST(Sets, WhatIsWrongWithAFirstMeld) {
    // 9o 9b 9r in a row, others' 1o 2o 3o, and free cells behind both.
    const std::string sets = "9,1,0/1;22,1,1/1;35,1,2/1;1,1,9/1;2,1,10/1;3,1,11/1;";
    using Wrong = std::vector<InitialMeld::Wrong>;
    // A wrong entry holds the first cell of a set, its number of tiles and whether the set is
    // invalid. The three 9s alone give 27 points and are reported, but with three 10s beside them
    // there are 57 and nothing is wrong. The untouched 1 2 3 of the others is not reported in any
    // case.
    const struct {
        const char *what, *more;
        Wrong wrong;
    } cases[] = {{"too few points", "", {{{0, 1}, 3, false}}},
                 {"added to others' tiles", "4,1,12/1;", {{{9, 1}, 4, false}}},
                 {"an invalid set", "5,1,12/1;", {{{9, 1}, 4, true}}},
                 {"a lone tile before all else", "5,1,12/1;5,2,5/5;", {{{5, 5}, 1, true}}},
                 {"nothing", "10,1,0/2;23,1,1/2;36,1,2/2;", {}}};
    // These are the tiles that count as own in all cases, including those that a case leaves off
    // the table. Both copies of the 5 are needed, since one case lays them in two places.
    const std::vector<Tile> own = tiles("9o 9b 9r 4o 5o 5o' 10o 10b 10r");
    for (const auto& c : cases) {
        Matrix table = Matrix::table();
        table.initFromString(sets + c.more);
        EXPECT_EQ(checkInitialMeld(table, own).wrong, c.wrong) << c.what;
    }
}

TEST(Sets, WhatATurnHasLaidIsCelebrated) {
    // Own tiles that are not on the table, such as the 1o, earn nothing, and neither does a set
    // without an own tile. One own tile at the end of a run has joined it, while two already count
    // as laid.
    const struct {
        const char *table, *own;
        bool isFirst;
        std::vector<Praise> praises;
    } cases[] = {{"10o 10b 10r", "10o 10b 10r 1o", true, {Praise::First}},
                 {"5o 6o 7o", "5o 6o 7o 1o", false, {Praise::Laid}},
                 {"5o 6o 7o 8o", "5o 6o 7o 8o", false, {Praise::Large}},
                 {"5o 6o 7o 8o", "8o 1o", false, {Praise::Joined}},
                 {"5o 6o 7o 8o", "7o 8o", true, {Praise::Laid}},
                 {"5o 6o 7o", "1o 2o", false, {}},
                 {"5o 6o 7o | 9b 9r 9g", "5o 6o 7o 9b 9r", false, {Praise::Large, Praise::Laid}},
                 {"5o 6o 7o | 9b 9r 9g", "5o 6o 7o", true, {Praise::First}}};
    for (const auto& c : cases) {
        Matrix table = Matrix::table();
        int row = 0;
        // Each set gets a row of its own, so neighbouring sets cannot run into one another. The
        // praises are expected in the same order.
        for (const std::string& set : split(c.table, " | ")) {
            int column = 3;
            for (const Tile& tile : tiles(set)) table.insertAt(tile, {column++, row});
            ++row;
        }
        std::vector<Praise> praises;
        for (const LaidSet& set : laidSets(table, tiles(c.own), c.isFirst)) praises.push_back(set.praise);
        EXPECT_EQ(praises, c.praises) << c.table << ", own " << c.own;
    }
}

TEST(NextStepTest, DependsOnTheRackAndTheTurn) {
    // The tiles lie side by side in the order given, so a set counts as ready only if its tiles
    // are neighbours; otherwise sorting is advised. Before the first meld 30 points are needed:
    // 11o J 12o can give 36, but 8o J 10o gives 27 and leads to getting a tile. After it, 1o 2o 3o
    // with 6 points can be put down.
    const struct {
        const char* rack;
        bool isOwnTurn, wasInitialMeld;
        NextStep step;
    } cases[] = {{"10o 10b 10r", true, false, NextStep::FirstMeld},
                 {"10o 10b 10r", false, false, NextStep::None},
                 {"1o 2o 3o", true, false, NextStep::GetTile},
                 {"1o 2o 3o", true, true, NextStep::PutDown},
                 {"9o 11o 10o", false, false, NextStep::SortByColour},
                 {"10o 1g 10b 10r", true, false, NextStep::SortByNumber},
                 {"6o 7b 7o 7r 8o 7g", true, false, NextStep::SortByColour},  // a run and a group are enough
                 {"6o 7b 7o 7r 8o", true, false, NextStep::GetTile},          // one tile would be in both
                 {"11o 3b J 12o", true, false, NextStep::SortByColour},
                 {"10o 3b J 8o", true, false, NextStep::GetTile},  // 27 points
                 {"1o 5b", true, true, NextStep::Rearrange},
                 {"1o 5b", true, false, NextStep::GetTile},
                 {"", true, true, NextStep::None}};
    for (const auto& c : cases) {
        Matrix rack = Matrix::rack();
        int column = 0;
        for (const Tile& tile : tiles(c.rack)) rack.insertAt(tile, {column++, 0});
        const Matrix table = Matrix::table();
        EXPECT_EQ(nextStep({.rack = rack,
                            .table = table,
                            .startingTiles = {},
                            .isOwnTurn = c.isOwnTurn,
                            .wasInitialMeld = c.wasInitialMeld,
                            .knowsGoal = true}),
                  c.step)
            << c.rack;
    }
}

TEST(MatrixTest, ReadsAndWritesTheServersTexts) {
    Matrix rack = Matrix::rack();
    rack.initFromString("14,1,3/0;0,2,0/1;");
    // 14 is 13 + 1, the 1 of the second colour. The value 0 in the same text is a joker, of the
    // second deck.
    EXPECT_EQ(rack.getFrom({3, 0}), tileOf(1, 1));
    // Tiles are written column by column, not in the order in which they were read: the joker in
    // column 0 comes before the tile in column 3.
    EXPECT_EQ(rack.getMatrixAsString(), "0,2,0/1;14,1,3/0;");
    // Only the tiles have to agree, not their cells. The deck counts as well, and so does a tile
    // that is named twice.
    EXPECT_TRUE(rack.validatedMatrixFromString("14,1,9/1;0,2"));
    EXPECT_FALSE(rack.validatedMatrixFromString("14,1;0,1"));
    EXPECT_FALSE(rack.validatedMatrixFromString("14,1;0,2;0,2"));
    // Tiles without a cell get the free ones down a column first, which puts the second tile into
    // row 1 and not into column 1.
    rack.initFromString("14,1;0,2");
    EXPECT_EQ(rack.getMatrixAsString(), "14,1,0/0;0,2,0/1;");

    // Whatever comes, every tile has a cell of its own.
    rack.initFromString("1,1,99/0;2,1,-3/7;3,1,0/0;4,1,0/0;;5;x,1;99,1;");
    // A cell outside the grid or one already taken does not cost a tile its place, so the first
    // four stay. The empty entry, the one without a deck and the two that name no tile are
    // dropped.
    EXPECT_EQ(rack.tiles().size(), 4u);
    for (int i = 0; i < 100; ++i) rack.updateFromString("7,1;");
    // Once the 70 cells of the rack are full, further tiles are ignored instead of replacing
    // others.
    EXPECT_EQ(rack.tiles().size(), 70u);

    Matrix table = Matrix::table();
    EXPECT_TRUE(table.getMatrixAsSets().empty());
    table.initFromString("1,1,0/0;2,1,1/0;4,1,3/0;5,1,21/0;6,1,0/1;");
    // An underscore closes a set. Both a gap and the end of a row separate sets, so the tile in
    // the last column and the first one of the next row stay apart.
    EXPECT_EQ(join(table.getMatrixAsSets(), ""), "1,1,0/0;2,1,1/0;_4,1,3/0;_5,1,21/0;_6,1,0/1;_");
}

TEST(MatrixTest, MovesAreDoneWholeOrNotAtAll) {
    // All tiles are lifted before any is put down, which is why the shift of two works although
    // the 1 goes where the 2 still lies. If one entry fails, the others must not happen either:
    // the first entry of the move from an empty cell would be fine alone.
    const struct {
        const char *what, *move, *after;
        bool isDone;
    } cases[] = {{"to a free cell", "1,1,0/0/0/5/0;", "2,1,1/0;1,1,5/0;", true},
                 {"a shift of two", "1,1,0/0/0/1/0;2,1,0/1/0/2/0;", "1,1,1/0;2,1,2/0;", true},
                 {"onto a tile", "1,1,0/0/0/1/0;", "1,1,0/0;2,1,1/0;", false},
                 {"from an empty cell", "1,1,0/0/0/5/0;9,1,0/7/0/6/0;", "1,1,0/0;2,1,1/0;", false},
                 {"out of the grid", "1,1,0/0/0/5/0;2,1,0/1/0/35/0;", "1,1,0/0;2,1,1/0;", false},
                 {"from outside", "1,1,0/-1/0/5/0;", "1,1,0/0;2,1,1/0;", false}};
    for (const auto& c : cases) {
        Matrix rack = Matrix::rack();
        rack.initFromString("1,1,0/0;2,1,1/0;");
        Move move = Move::parseTileMove(c.move);
        EXPECT_EQ(rack.updateTileMove(move), c.isDone) << c.what;
        EXPECT_EQ(rack.getMatrixAsString(), c.after) << c.what;
        EXPECT_EQ(move.moveToString(), c.move) << c.what;
        EXPECT_TRUE(rack.noTileRemoved()) << c.what;
    }
    Matrix rack = Matrix::rack(), table = Matrix::table();
    // The rack holds the second copy of the tile, while the move names the first.
    rack.initFromString("1,2,0/0;");
    Move move = Move::parseTileMove("1,1,1/0/0/7/3;");  // the value decides, and the tile keeps its deck
    // A move between rack and table is done in two halves: lifted from the one grid and put into
    // the other. The rack remembers that a tile has gone.
    EXPECT_TRUE(rack.updateTileMove(move, Step::Lift));
    EXPECT_FALSE(rack.noTileRemoved());
    EXPECT_TRUE(table.updateTileMove(move, Step::Put));
    EXPECT_EQ(table.getMatrixAsString(), "1,2,7/3;");
    // Undoing swaps source and target and turns the kind round, here from rack to table into table
    // to rack.
    move.setUndoMove();
    EXPECT_EQ(move.moveToString(), "1,1,3/7/3/0/0;");
    move.setReverseMove();
    EXPECT_EQ(move.kind(), REMOVE_FROM_TABLE);
    // The source of this move is outside the table. fixMovePosition() looks for the tile itself
    // and corrects the source to where it lies.
    Move lost = Move::parseTileMove("1,2,0/9/9/0/0");
    EXPECT_TRUE(table.fixMovePosition(lost));
    EXPECT_EQ(lost.entries[0].source, (Cell{7, 3}));
}

TEST(MatrixTest, NoTextDoesHarm) {
    Random random(4);
    // Separators are repeated so that random texts come close to real entries more often. There
    // are 20 characters, which the highest index of 19 below has to match.
    const std::string alphabet = "0123456789,,;;//-9 x";
    Matrix table = Matrix::table();
    for (int round = 0; round < 5'000; ++round) {
        std::string text;
        for (int i = random.whole(0, 40); i > 0; --i) text += alphabet[static_cast<size_t>(random.whole(0, 19))];
        // The table is filled anew only in every tenth round, so the moves in between work on what
        // earlier ones have left.
        if (round % 10 == 0) table.initFromString(text);
        Move move = Move::parseTileMove(text);
        // Whatever a random text was read as, writing it and reading it again has to give the same
        // move.
        EXPECT_EQ(Move::parseTileMove(move.moveToString()), move) << text;
        const size_t count = table.tiles().size();
        const bool isDone = table.updateTileMove(move, round % 2 == 0 ? Step::LiftAndPut : Step::Lift);
        // Odd rounds only lift, so a move that is done takes away one tile per entry. Even rounds
        // put the tiles down again, and a refused move changes nothing, so the count stays.
        EXPECT_EQ(table.tiles().size(), count - (isDone && round % 2 ? move.entries.size() : 0)) << text;
        Matrix again = Matrix::table();
        again.initFromString(table.getMatrixAsString());
        EXPECT_EQ(again.getMatrixAsString(), table.getMatrixAsString());
    }
}

TEST(RackSortTest, ByColour) {
    // The score adds up the sets that were found: 1 2 3 and 3' 4 5 give 6 + 12 = 18, more than 1
    // to 5 in one run with 15. Jokers that complete sets are counted as the missing number, so 8b
    // 9b J 11b gives 38. A run that needs no joker leaves it aside.
    const struct {
        const char *rack, *sorted;
        int score;
        Jokers jokers = Jokers::StayAside;
    } cases[] = {{"3o 4o 4o' 5o 6o 7o", "3o 4o 5o 6o 7o - 4o'", 25},
                 {"1o 2o 3o 3o' 4o 5o", "1o 2o 3o - 3o' 4o 5o", 18},
                 {"J 1o 2o", "1o 2o J", 3},
                 {"J 1o 2o 3o", "1o 2o 3o - J", 6},
                 {"J J 1o 2o 8b 10b 4g 5g 6g", "1o 2o J - 8b J 10b - 4g 5g 6g", 48, Jokers::CompleteSets},
                 {"J 8b 9b 11b 4g 5g 6g", "8b 9b J 11b - 4g 5g 6g", 53, Jokers::CompleteSets},
                 {"J 8b 9b 10b", "8b 9b 10b - J", 27, Jokers::CompleteSets},
                 {"1b 2b 3b 1r 2r 3r 4r 6r 7r 8r 3g 4g 5g", "1b 2b 3b - 1r 2r 3r 4r - 6r 7r 8r", 49},  // the last below
                 {"5g 5o 5r 5b", "5o 5b 5r 5g", 0},
                 {"13o 1b 2b", "13o 1b 2b", 0},
                 {"4o 5o 6o 1r 2r 3r 4r 5r 6r 7r 8r 2o 8o 13o 1b 4b 6b 11r 2g 4g 6g 8g 13g 9b 10b 11b",
                  "4o 5o 6o - 9b 10b 11b - 2o 8o 13o 1b 4b 6b 11r", 81},  // there is room for all
                 {"", "", 0}};
    for (const auto& c : cases) {
        const RackSort sorted = sortByColor(rackOf(c.rack), c.jokers);
        // Only the first row is compared, but the score covers both. The fourth set of the long
        // case would need 16 columns where 15 are shown, so it goes to the row below and still
        // counts in the 49.
        EXPECT_EQ(picture(sorted.rack), c.sorted) << c.rack;
        EXPECT_EQ(sorted.score, c.score) << c.rack;
    }
}

TEST(RackSortTest, ByNumber) {
    // A joker that may complete sets goes where it earns most: with the 7s it makes 21, with the
    // 5s only 15, so the score is 21 + 27 = 48. Set aside, it leaves only the 27 of the three 9s.
    const struct {
        const char *rack, *sorted;
        int score;
        Jokers jokers;
    } cases[] = {{"5g 5o 5r 5b", "5o 5b 5r 5g", 20, Jokers::StayAside},
                 {"5o 5o' 5b 5b' 5r 5r'", "5o 5b 5r - 5o' 5b' 5r'", 15, Jokers::StayAside},
                 {"J 5o 5b 7o 7b 9o 9b 9r", "J 7o 7b - 9o 9b 9r - 5o 5b", 48, Jokers::CompleteSets},
                 {"J 5o 5b 7o 7b 9o 9b 9r", "9o 9b 9r - J 5o 5b 7o 7b", 27, Jokers::StayAside}};
    for (const auto& c : cases) {
        const Matrix before = rackOf(c.rack);
        const RackSort sorted = sortByNumber(before, c.jokers);
        EXPECT_EQ(picture(sorted.rack), c.sorted) << c.rack;
        EXPECT_EQ(sorted.score, c.score) << c.rack;
        // The whole sorting can be told as one move, and undoing that move has to bring every tile
        // back to the cell it came from.
        Move back = rearrangement(before, sorted.rack);
        back.setUndoMove();
        Matrix undone = sorted.rack;
        EXPECT_TRUE(undone.updateTileMove(back));
        EXPECT_EQ(undone.getMatrixAsString(), before.getMatrixAsString());
    }
}

TEST(RackSortTest, AFullRackLosesNoTileAndNoSet) {
    Random random(3);
    for (int round = 0; round < 200; ++round) {
        std::vector<Tile> all = allTiles();
        random.shuffle(all);
        Matrix rack = Matrix::rack();
        // At most 70 tiles are drawn, just as many as the rack has cells, so a free cell can be
        // counted on.
        for (int i = random.whole(0, 70); i > 0; --i) rack.insertAt(all[static_cast<size_t>(i)], *rack.freeCell());
        const size_t count = rack.tiles().size();
        const Jokers jokers = round % 8 ? Jokers::StayAside : Jokers::CompleteSets;
        for (const RackSort& sorted : {sortByColor(rack, jokers), sortByNumber(rack, Jokers::CompleteSets)}) {
            // Sorting may change the cells but not the tiles.
            EXPECT_TRUE(sorted.rack.validatedMatrixFromString(rack.getMatrixAsString()));
            // Sets need empty cells between them to be recognised as separate. With more than 50
            // tiles that room is not demanded, and only the tiles themselves must be kept.
            const bool hasSpareCells = count <= 50;
            EXPECT_GE(readySets(sorted.rack).points, hasSpareCells ? sorted.score : 0) << count;
        }
    }
}

TEST(Placing, SetsGetRoomOnBothSides) {
    Matrix table = Matrix::table();
    // Looks for a place for the set and lays it there at once, so each call finds the table as the
    // calls before have left it. The result is column/row of the first tile, or none.
    const auto lay = [&](const char* words) {
        const std::vector<Tile> set = tiles(words);
        const auto place = findPlace(table, static_cast<int>(set.size()), checkSet(set));
        if (!place) return std::string("none");
        for (size_t i = 0; i < set.size(); ++i)
            table.insertAt(set[i], {place->column + static_cast<int>(i), place->row});
        return std::to_string(place->column) + "/" + std::to_string(place->row);
    };
    // Both runs stand where the number n falls into column 8 + n: the 1 in 9 and the joker, as an
    // 11, in 19. The 13 then ends in the last column, 21, and a run can grow on both sides. Groups
    // start at the left.
    EXPECT_EQ(lay("1o 2o 3o"), "9/1");
    EXPECT_EQ(lay("5o 5b 5r"), "0/1");
    EXPECT_EQ(lay("6o 6b 6r"), "0/2");
    EXPECT_EQ(lay("J 12g 13g"), "19/1");
    Matrix full = Matrix::table();
    for (int row = 1; row < 8; ++row) {
        for (int column = 0; column < 16; ++column) full.insertAt(tileOf(0, 1), {column, row});
    }
    // Columns 16 to 21 are free, but a set must not touch its neighbour. Five tiles fit from
    // column 17 on, while six would need column 16 and find no place. The empty row 0 is not
    // offered.
    EXPECT_EQ(findPlace(full, 5), (Cell{17, 1}));
    EXPECT_EQ(findPlace(full, 6), std::nullopt);
}

TEST(Placing, PutTilesLaysTheRacksSets) {
    // A run of 4, an odd pair and a group in the first row, a run with a joker in the second one.
    const std::string sets = "1,1,0/0;2,1,1/0;3,1,2/0;4,1,3/0;9,1,5/0;30,1,6/0;7,1,8/0;20,1,9/0;33,1,10/0;";
    Matrix rack = Matrix::rack();
    rack.initFromString(sets + "0,1,0/1;51,1,1/1;52,1,2/1;");
    // The pair between the sets counts for nothing. The joker before 12 and 13 is an 11, which
    // gives the 36.
    EXPECT_EQ(readySets(rack).count, 3);
    EXPECT_EQ(readySets(rack).points, 10 + 21 + 36);

    // The first free column has to stay empty as a gap, which leaves columns 19 to 21 in row 1:
    // too few for the run of 4, enough for the group of 3.
    Matrix crowded = Matrix::table();  // only the last columns have room
    for (int row = 1; row < crowded.height(); ++row) {
        for (int column = 0; column < 18; ++column) crowded.insertAt(tileOf(row % 4, 5), {column, row});
    }
    for (int row = 2; row < crowded.height(); ++row) crowded.insertAt(tileOf(0, 5), {20, row});
    // Most limits how many sets may be laid, not how many tiles. With a limit of 2 the run with
    // the joker stays on the rack.
    const struct {
        const char* what;
        Matrix table;
        int most;
        const char* moves;
    } cases[] = {
        {"in reading order", Matrix::table(), 2,
         "1,1,1/0/0/9/1;2,1,1/1/0/10/1;3,1,1/2/0/11/1;4,1,1/3/0/12/1;|7,1,1/8/0/0/1;20,1,1/9/0/1/1;33,1,1/10/0/2/1;|"},
        {"one finds no room, the next one does", crowded, 1, "7,1,1/8/0/19/1;20,1,1/9/0/20/1;33,1,1/10/0/21/1;|"},
        {"none left this turn", Matrix::table(), 0, ""}};
    for (const auto& c : cases) {
        std::string text;
        // Every set is a move of its own, and the bar marks where one ends.
        for (const Move& move : putTiles(rack, c.table, c.most)) text += move.moveToString() + "|";
        EXPECT_EQ(text, c.moves) << c.what;
    }
}

TEST(Placing, RacksShiftAndGroupsClose) {
    Matrix rack = Matrix::rack();
    rack.initFromString("1,1,0/0;2,1,1/0;3,1,2/0;4,1,5/0;");
    // The nearest gap takes the shift, here column 3. The tile next to the gap goes first, so each
    // one moves into a cell that is already empty.
    EXPECT_EQ(shiftInRow(rack, {1, 0}, {5, 0}, rack.priorityWidth()),
              (std::vector<Shift>{{{2, 0}, {3, 0}}, {{1, 0}, {2, 0}}}));
    // The dragged tile leaves column 0 free as well, but that gap would take two shifts, and
    // column 3 takes one.
    EXPECT_EQ(shiftInRow(rack, {2, 0}, {0, 0}, rack.priorityWidth()), (std::vector<Shift>{{{2, 0}, {3, 0}}}));
    for (int column = 0; column < 15; ++column) rack.insertAt(tileOf(0, 1), {column, 1});
    // Row 1 is full, and the tile comes from another row, so it leaves no gap here. An empty
    // result means that there is no room.
    EXPECT_TRUE(shiftInRow(rack, {3, 1}, {5, 0}, rack.priorityWidth()).empty());
    rack.insertAt(tileOf(0, 2), {20, 0});  // a column that is not shown does not count
    EXPECT_EQ(shiftInRow(rack, {1, 0}, {5, 0}, rack.priorityWidth()).size(), 2u);

    // The second argument is the place that was left, and the answer says which tile moves into
    // it. The tile at the nearer end fills it: with four tiles the first one closes a gap at 1 and
    // the last one a gap at 2. A tile taken from the edge leaves no gap.
    EXPECT_EQ(closeGroup(tiles("7o 7b 7r"), 1), (Closing{2, 1}));
    EXPECT_EQ(closeGroup(tiles("7o 7b 7r 7g"), 1), (Closing{0, 1}));
    EXPECT_EQ(closeGroup(tiles("7o 7b 7r 7g"), 2), (Closing{3, 2}));
    EXPECT_EQ(closeGroup(tiles("7o 7b 7r 7g"), 0), std::nullopt);
    EXPECT_EQ(closeGroup(tiles("5o 6o 7o"), 1), std::nullopt);
    EXPECT_EQ(closeGroup(tiles("5o J 7o"), 1), std::nullopt);  // its joker leaves room for the 6
}

TEST(DealerTest, ChecksATurn) {
    Matrix before = Matrix::table();
    before.initFromString("5,1,0/1;6,1,1/1;7,1,2/1;");  // 5o 6o 7o
    const std::vector<Tile> rack = tiles("8o 10o 10b 10r 1b");
    // A turn may only bring tiles from the rack to the table, and all that lay there has to
    // remain. The 4o is neither in the rack nor on the table before, and the rack has one 8o, not
    // two. Without a first meld, even a fitting 8o may not be added to the run of the others.
    const struct {
        const char *what, *after;
        bool hasMelded;
        TurnFault fault;
    } cases[] = {{"adds to a run", "5,1,0/1;6,1,1/1;7,1,2/1;8,1,3/1;", true, TurnFault::None},
                 {"too early", "5,1,0/1;6,1,1/1;7,1,2/1;8,1,3/1;", false, TurnFault::InitialNotOwn},
                 {"a first meld", "5,1,0/1;6,1,1/1;7,1,2/1;10,1,0/2;23,1,1/2;36,1,2/2;", false, TurnFault::None},
                 {"nothing", "5,1,0/1;6,1,1/1;7,1,2/1;", true, TurnFault::NothingLaid},
                 {"a lone tile", "5,1,0/1;6,1,1/1;7,1,2/1;14,1,9/1;", true, TurnFault::InvalidSet},
                 {"a tile taken", "6,1,1/1;7,1,2/1;8,1,3/1;", true, TurnFault::TilesMissing},
                 {"a tile from nowhere", "4,1,9/1;5,1,0/1;6,1,1/1;7,1,2/1;", true, TurnFault::TilesMissing},
                 {"a tile twice", "5,1,0/1;6,1,1/1;7,1,2/1;8,1,3/1;8,1,4/1;", true, TurnFault::TilesMissing}};
    for (const auto& c : cases) {
        Matrix after = Matrix::table();
        after.initFromString(c.after);
        EXPECT_EQ(checkTurn(before, after, rack, c.hasMelded), c.fault) << c.what;
    }
    const std::vector<Tile> racks[] = {tiles("5o"), {}, tiles("J 3b")};
    EXPECT_EQ(resultOf(racks).winner, 1);
    // The winner gets what the others lose: 5 for the 5o and 33 for the joker and the 3b, which
    // makes the joker count 30.
    EXPECT_EQ(resultOf(racks).scores, (std::vector<int>{-5, 38, -33}));
}

TEST(DealerTest, AWholeGameKeepsAllTiles) {
    int longest = 0;
    for (uint64_t seed = 1; seed <= 20; ++seed) {
        Random random(seed);
        Deal game = deal(4, random);
        Matrix table = Matrix::table();
        std::vector<bool> hasMelded(4);
        int turns = 0;
        // The game ends when the pool is used up or, inside the loop, when a rack is empty. Turns
        // are counted only if the loop goes on, so the winning one is left out.
        for (size_t player = 0; !game.pool.empty(); player = (player + 1) % 4, ++turns) {
            std::vector<Tile>& rack = game.racks[player];
            if (const auto after = laySets(table, rack, hasMelded[player])) {
                // The turn has to be checked before rack and table are replaced, since the check
                // compares the old state with the new one.
                ASSERT_EQ(checkTurn(table, *after, rack, hasMelded[player]), TurnFault::None);
                rack = withoutTable(rack, *after);
                table = *after;
                hasMelded[player] = true;
                if (rack.empty()) break;
            } else {
                // Who cannot lay a set takes one tile from the pool.
                rack.push_back(game.pool.back());
                game.pool.pop_back();
            }
            size_t count = game.pool.size() + table.tiles().size();
            for (const auto& each : game.racks) count += each.size();
            // Two decks of 4 times 13 tiles and two jokers make 106, and each of them has to be in
            // the pool, on the table or in a rack.
            ASSERT_EQ(count, 106u);
        }
        longest = std::max(longest, turns);
    }
    // At least one game has to be long, or the checks in the loop would have seen hardly any
    // turns.
    EXPECT_GE(longest, 40);
}

}  // namespace
}  // namespace tilvora
