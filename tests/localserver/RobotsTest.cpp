/*
 * Tests the robots in three ways. The arranging of tiles is compared with a plain search through
 * all possible layouts, on random tables small enough for that. Whole games are then played among
 * robots, with each move replayed on a second table and each turn judged by the rules that bind
 * players. Fixed cases cover the pauses within a turn and what the weakest robot notices. Random
 * numbers start from a fixed seed, so a failure can be repeated.
 */
#include <gtest/gtest.h>

#include <map>
#include <ranges>
#include <set>

#include "localserver/robots/Arrangement.h"
#include "localserver/robots/Robot.h"
#include "logic/rules/Dealer.h"

namespace tilvora::localserver {
namespace {

// Jokers are counted under value 0 wherever tiles are counted by value.
constexpr Tile JOKER = jokerOf(0);

/// Tiles that leave the rack, and their points; below 0: the table's tiles make no sets.
using Worth = std::pair<int, int>;
// Pairs compare by their first part, so more tiles beat more points: {3, 6} is better than {2,
// 26}. Points decide only between equal numbers of tiles.
Worth worthOf(const Counts& laid) {
    Worth worth{0, 0};
    for (int value = 0; value <= Tile::LARGEST; ++value) {
        worth.first += laid[value];
        worth.second += laid[value] * Tile{static_cast<int16_t>(value)}.number();
    }
    return worth;
}

/// Tries every way to lay tiles out. For small tables only.
class Everything {
public:
    // First collects every valid set that the tiles of table and rack together can form, then
    // searches for the best choice among them. The sets must be complete before the search begins.
    Everything(const Counts& table, const Counts& rack) {
        for (size_t i = 0; i < table.size(); ++i) _left[i] = table[i] + rack[i];
        TileSet set;
        for (int colour = 0; colour < COLOURS; ++colour) {
            for (int number = 1; number <= NUMBERS; ++number) addRuns(set, tileOf(colour, number, 0));
        }
        for (int number = 1; number <= NUMBERS; ++number) addGroups(set, tileOf(0, number, 0));
        _best = best(table, rack);
    }
    Worth best() const { return _best; }

private:
    // Grows a run by one place at a time. Each place takes either the tile itself or a joker, and
    // the number moves on in both cases. Every length on the way is offered to addSet.
    void addRuns(TileSet& set, Tile next) {
        addSet(set);
        if (!set.empty() && next.number() == 1) return;  // after 13
        // A run ends at 13, and the 1 put here tells the next call so. An empty set with a 1 is a
        // run that is just beginning.
        const Tile after = next.number() == NUMBERS ? tileOf(0, 1, 0) : Tile{static_cast<int16_t>(next.value + 1)};
        for (const Tile& tile : {JOKER, next}) extend(set, tile, [&] { addRuns(set, after); });
    }
    // Colours go upwards only, which avoids trying the same tiles in every order. The same colour
    // may come twice; whether that is a set is left to checkSet.
    void addGroups(TileSet& set, Tile next) {
        addSet(set);
        if (set.size() == LARGEST_GROUP) return;
        extend(set, JOKER, [&] { addGroups(set, next); });
        for (int colour = next.colour(); colour < COLOURS; ++colour) {
            const Tile tile = tileOf(colour, next.number(), 0);
            extend(set, tile, [&] { addGroups(set, tile); });
        }
    }
    template <class Next>
    void extend(TileSet& set, Tile tile, Next next) {
        // Takes a tile, goes on with it and puts it back, so set and counts are unchanged
        // afterwards. A tile with no copy left ends this branch.
        if (_left[tile.value] == 0) return;
        --_left[tile.value];
        set.push_back(tile);
        next();
        set.pop_back();
        ++_left[tile.value];
    }
    void addSet(const TileSet& set) {
        if (!checkSet(set).isValid()) return;
        // Filed under each of its tiles, so that the search can ask for the sets that hold a given
        // one. Only the counts matter: a joker before 5 6 and one after them make the same entry,
        // which is kept once.
        for (const Tile& tile : set) _sets[tile.value].insert(countsOf({{set}}));
    }

    /// Decides about one tile, the table's first: it lies in one of the sets or, if it may, stays in the rack.
    Worth best(const Counts& table, const Counts& rack) {
        // Each pair of table and rack is worked out once. The placeholder is not read on the way,
        // because every deeper call has fewer tiles.
        const auto [known, isNew] = _known.try_emplace({table, rack}, Worth{-1, 0});
        if (!isNew) return known->second;
        const auto firstOf = [](const Counts& counts) {
            return std::ranges::find_if(counts, [](int count) { return count > 0; }) - counts.begin();
        };
        const size_t none = table.size(), must = firstOf(table), may = firstOf(rack);
        // While the table has tiles the result starts as a failure, since they may not be left
        // over. With the table done, laying nothing more is worth 0.
        Worth result{must == none ? 0 : -1, 0};
        if (must == none && may != none) {
            Counts fewer = rack;
            --fewer[may];
            // Leaves one copy of the tile in the rack and goes on without it.
            result = best(table, fewer);
        }
        if (must == none && may == none) return _known[{table, rack}] = result;
        // The chosen tile has to lie in some set, so trying just the sets that hold it misses
        // nothing.
        for (const Counts& set : _sets[must == none ? may : must]) {
            Counts tableAfter = table, rackAfter = rack, laid{};
            bool isThere = true;
            for (size_t i = 0; i < set.size(); ++i) {
                // A set takes the table's copies first, and only what is still lacking comes from
                // the rack. For 5 6 7 with 5 and 6 on the table, laid holds just the 7.
                tableAfter[i] = std::max(table[i] - set[i], 0);
                laid[i] = set[i] - (table[i] - tableAfter[i]);
                rackAfter[i] -= laid[i];
                // Below zero the rack lacks a tile that the set needs, and this set is out.
                isThere &= rackAfter[i] >= 0;
            }
            const Worth rest = isThere ? best(tableAfter, rackAfter) : Worth{-1, 0}, own = worthOf(laid);
            // A failed rest means that some tile of the table would be left without a set.
            if (rest.first >= 0) result = std::max(result, {own.first + rest.first, own.second + rest.second});
        }
        return _known[{table, rack}] = result;
    }

    Counts _left{};
    ByValue<std::set<Counts>> _sets;  // that hold this tile
    std::map<std::pair<Counts, Counts>, Worth> _known;
    Worth _best;
};

/// Few numbers and colours, so that sets get in each other's way.
struct SmallTable {
    std::vector<TileSet> sets;
    Counts rack{};

    explicit SmallTable(Random& random) {
        // The numbers stay within 1 to 13: with a width of 6 the lowest is at most 8, and the
        // highest then 13.
        const int width = random.whole(3, 6), lowest = random.whole(1, NUMBERS + 1 - width);
        const int colours = random.whole(1, COLOURS);
        // Copies that are still to be had. Table and rack both draw from these, so together they
        // do not hold more of a tile than exists.
        Counts left{};
        left[0] = static_cast<int8_t>(random.whole(0, 3));
        const auto tile = [&] { return tileOf(random.whole(0, colours - 1), lowest + random.whole(0, width - 1), 0); };
        // Counts through colours and numbers at once: with a width of 4, i = 5 is the second
        // number of colour 1. Tiles outside this range keep a count of 0, so no set can use them.
        for (int i = 0; i < colours * width; ++i) left[tileOf(i / width, lowest + i % width).value] = COPIES;
        // Stops once 9 tiles lie on the table, which keeps the full search quick; the last set may
        // take it a little beyond.
        for (int tries = random.whole(0, 30), tiles = 0; tries > 0 && tiles < 9; --tries) {
            const Tile first = tile();
            const bool isGroup = random.whole(0, 1);
            TileSet set;
            for (int i = random.whole(3, isGroup ? 4 : 6); i > 0; --i) {
                const int step = static_cast<int>(set.size());
                const Tile next = isGroup ? tileOf((first.colour() + step) % COLOURS, first.number(), 0)
                                          : Tile{static_cast<int16_t>(first.value + step)};
                // One place in six gets a joker instead of its tile.
                set.push_back(random.whole(0, 5) == 0 ? JOKER : next);
            }
            // Tried on a copy, so that a set which is dropped costs no tiles.
            Counts after = left;
            const bool isThere = std::ranges::all_of(
                set, [&](Tile each) { return each.value <= Tile::LARGEST && --after[each.value] >= 0; });
            if (!isThere || !checkSet(set).isValid()) continue;
            left = after;
            tiles += static_cast<int>(set.size());
            sets.push_back(set);
        }
        for (int i = random.whole(1, 7); i > 0; --i) {
            const int value = random.whole(0, 8) == 0 ? 0 : tile().value;
            // A draw with no copy left is skipped, so the rack may be smaller than planned, or
            // even empty.
            if (left[value] == 0) continue;
            --left[value];
            ++rack[value];
        }
    }
    // Shown with a failed check, for example as "table: 4o 5o 6o | rack: 7b".
    std::string text() const {
        std::string text = "table:";
        const auto add = [&](Tile tile) {
            text += tile.isJoker() ? " J" : " " + std::to_string(tile.number()) + "obrg"[tile.colour()];
        };
        for (const TileSet& set : sets) {
            std::ranges::for_each(set, add);
            text += " |";
        }
        text += " rack:";
        for (int16_t value = 0; value <= Tile::LARGEST; ++value) {
            for (int i = 0; i < rack[value]; ++i) add({value});
        }
        return text;
    }
};

TEST(RobotsTest, FindsWhatASearchThatTriesEverythingFinds) {
    Random random(1);
    constexpr int TABLES = 400;
    int without = 0, laying = 0;
    for (int i = 0; i < TABLES; ++i) {
        const SmallTable table(random);
        const Counts before = countsOf(table.sets);
        const auto sets = arrange(table.sets, table.rack);
        // Without an arrangement nothing is laid, and the differences below all become 0.
        Counts laid = sets ? countsOf(*sets) : before;
        for (size_t value = 0; value < laid.size(); ++value) {
            laid[value] -= before[value];
            // Below 0 a tile of the table would have vanished; above the rack's count one would
            // have come from nowhere.
            ASSERT_TRUE(laid[value] >= 0 && laid[value] <= table.rack[value]) << table.text();
        }
        if (sets) {
            for (const TileSet& set : *sets) ASSERT_TRUE(checkSet(set).isValid()) << table.text();
        }
        if (!sets || laid[0] < table.rack[0]) {  // a joker finds no place: rare, and then the robot plays more simply
            ++without;
            continue;
        }
        const Worth best = Everything(before, table.rack).best();
        // Compares worth and not the sets themselves, as different layouts can be equally good.
        ASSERT_EQ(worthOf(laid), best) << table.text();
        laying += best.first > 0;
    }
    // Keeps the comparison meaningful: of 400 tables fewer than 8 may be skipped, and more than
    // 100 must have something to lay.
    EXPECT_LT(without, TABLES / 50);
    EXPECT_GT(laying, TABLES / 4);
}

/// A game among robots by the server's rules. Each move is done as it comes, and each turn is judged.
struct RobotGame {
    size_t winner = 0;
    int turns = 0;
    bool isRackEmpty = false;

    // Plays until a rack or the pool is empty. A turn without steps draws a tile, and it counts as
    // a turn too.
    void play(const std::vector<RobotLevel>& levels, Random& random) {
        Deal cards = deal(static_cast<int>(levels.size()), random);
        Matrix table = Matrix::table();
        std::vector<bool> hasMelded(levels.size());
        for (size_t player = 0; !cards.pool.empty() && !isRackEmpty; player = (player + 1) % levels.size(), ++turns) {
            std::vector<Tile>& tiles = cards.racks[player];
            // The rack is laid out anew from the player's tiles, and the moves are replayed on a
            // copy of the table, so the old table remains for judging the turn.
            Matrix rack = Matrix::rack(), after = table;
            for (const Tile& tile : tiles) rack.insertAt(tile, *rack.freeCell());
            const RobotTurn turn =
                playTurn({.table = table, .rack = rack, .hasMelded = hasMelded[player]}, levels[player], random);
            if (turn.steps.empty()) {
                tiles.push_back(cards.pool.back());
                cards.pool.pop_back();
                continue;
            }
            for (Move move : turn.steps | std::views::transform(&RobotTurn::Step::move)) {
                // A tile from the rack is lifted there and put on the table in two steps; any
                // other move happens within the table.
                const bool isOwn = move.kind() == RACK_TO_TABLE;
                ASSERT_TRUE(!isOwn || rack.updateTileMove(move, Step::Lift));
                ASSERT_TRUE(after.updateTileMove(move, isOwn ? Step::Put : Step::LiftAndPut)) << move.moveToString();
            }
            ASSERT_EQ(checkTurn(table, after, tiles, hasMelded[player]), TurnFault::None);
            // The robot's own idea of the table must match what its moves really lead to.
            ASSERT_EQ(after.getMatrixAsString(), turn.table.getMatrixAsString());
            tiles = withoutTable(tiles, after);
            // The tiles left are found in two ways, by taking the table's from the old rack and by
            // replaying the moves; both must agree in number.
            ASSERT_EQ(tiles.size(), rack.tiles().size());
            table = after;
            hasMelded[player] = true;
            isRackEmpty = tiles.empty();
        }
        // Decided by the racks, so there is also a winner when the pool runs out first.
        winner = static_cast<size_t>(resultOf(cards.racks).winner);
    }
};

TEST(RobotsTest, ATurnFitsItsTime) {
    Matrix rack = Matrix::rack();
    // A full run of one colour, all of which can be laid, so the turn has 13 steps to fit into
    // even the shortest time.
    for (int number = 1; number <= NUMBERS; ++number) rack.insertAt(tileOf(0, number), {number, 0});
    Random random(1);
    for (const double seconds : {60., 12., 2.}) {
        const RobotTurn turn =
            playTurn({.table = Matrix::table(), .rack = rack, .seconds = seconds}, PRACTICE_LEVEL, random);
        // The pause after the last step counts towards the time as well.
        double all = turn.lastPause;
        for (const RobotTurn::Step& step : turn.steps) {
            EXPECT_GT(step.pause, 0);
            all += step.pause;
        }
        EXPECT_EQ(turn.steps.size(), 13u);
        EXPECT_LT(all, seconds);
    }
}

/// Everybody sees them when the game ends.
TEST(RobotsTest, TheWeakestRobotAlsoSeesWhereItsLastTilesFit) {
    Matrix table = Matrix::table();
    for (int number = 4; number <= 6; ++number) table.insertAt(tileOf(0, number), {number, 0});
    Random random(1);
    for (const int others : {1, 5}) {
        Matrix rack = Matrix::rack();
        rack.insertAt(tileOf(0, 7), {0, 0});
        // The other tiles have colours 1 and 2 and even numbers, so none fits the run 4 5 6 of
        // colour 0. Only the 7 does, and the robot should see it with two tiles in its rack but
        // not with six.
        for (int i = 1; i <= others; ++i) rack.insertAt(tileOf(1 + i % 2, 2 * i), {i, 0});
        const RobotTurn turn =
            playTurn({.table = table, .rack = rack, .hasMelded = true}, levelFor(LOWEST_STRENGTH), random);
        EXPECT_EQ(turn.steps.size(), others == 1 ? 1u : 0u) << others;
    }
}

TEST(RobotsTest, HigherLevelsWin) {
    const struct {
        const char* what;
        std::vector<RobotLevel> levels;
        int emptied, won;  // of six games, at least; the last player wins
    } cases[] = {{"four of the highest", {4, levelFor(HIGHEST_STRENGTH)}, 6, 0},
                 {"ordinary against beginners", {levelFor(4), levelFor(4), levelFor(8)}, 4, 4},
                 {"a beginner in the practice room", {PRACTICE_LEVEL, levelFor(4)}, 0, 5},
                 {"the highest against an ordinary one", {levelFor(8), levelFor(HIGHEST_STRENGTH)}, 6, 4}};
    for (const auto& c : cases) {
        // Begun anew for each case, so that adding or changing one does not alter the games of the
        // others.
        Random random(1);
        int emptied = 0, won = 0;
        for (int i = 0; i < 6; ++i) {
            RobotGame game;
            game.play(c.levels, random);
            emptied += game.isRackEmpty;
            // Players count from 0, so of three the last is 2, and 2 + 1 equals the number of
            // levels.
            won += game.winner + 1 == c.levels.size();
        }
        EXPECT_GE(emptied, c.emptied) << c.what;
        EXPECT_GE(won, c.won) << c.what;
    }
}

}  // namespace
}  // namespace tilvora::localserver
