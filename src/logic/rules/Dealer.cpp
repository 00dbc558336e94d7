/*
 * Makes and deals the tiles, judges a turn, finds sets for a rack and settles the scores, all
 * without keeping anything between calls. A turn is judged by comparing the table before and after
 * it: what is new there was laid and has to come from the rack. laySets builds such a table out of
 * a rack.
 */
#include "logic/rules/Dealer.h"

#include <algorithm>
#include <numeric>

#include "logic/rules/Placing.h"
#include "logic/rules/RackSort.h"

namespace tilvora {

namespace {

bool isHeld(std::span<const Tile> tiles, const Tile& tile) {
    return std::ranges::find(tiles, tile) != tiles.end();
}

// A joker left over costs 30: a rack of 4, 11 and a joker counts 45.
int pointsOf(const std::vector<Tile>& rack) {
    constexpr int JOKER = 30;
    return std::accumulate(rack.begin(), rack.end(), 0,
                           [](int sum, const Tile& tile) { return sum + (tile.isJoker() ? JOKER : tile.number()); });
}

}  // namespace

// Two decks of numbers, and as many jokers as asked for. With 3, each deck brings one and the last
// gets deck 3, so that no two are alike.
std::vector<Tile> allTiles(int jokers) {
    std::vector<Tile> tiles;
    for (int16_t deck = 1; deck <= 2; ++deck) {
        if (deck <= jokers) tiles.push_back(jokerOf(deck));
        for (int16_t value = 1; value <= Tile::LARGEST; ++value) tiles.push_back({value, deck});
    }
    for (int deck = 3; deck <= jokers; ++deck) tiles.push_back(jokerOf(deck));
    return tiles;
}

Deal deal(int players, Random& random, int jokers) {
    Deal deal{.racks = std::vector<std::vector<Tile>>(static_cast<size_t>(players)), .pool = allTiles(jokers)};
    random.shuffle(deal.pool);
    // Racks are cut off the end of the shuffled pool, and the rest stays to be drawn. The pool has
    // to hold RACK_SIZE tiles for each player.
    for (std::vector<Tile>& rack : deal.racks) {
        rack.assign(deal.pool.end() - RACK_SIZE, deal.pool.end());
        deal.pool.resize(deal.pool.size() - RACK_SIZE);
    }
    return deal;
}

TurnFault checkTurn(const Matrix& before, const Matrix& after, std::span<const Tile> rack, bool hasMelded) {
    const std::vector<Tile> was = before.tiles(), is = after.tiles();
    const bool hasAll = std::ranges::all_of(was, [&](const Tile& tile) { return isHeld(is, tile); });
    std::vector<Tile> laid, sorted = is;
    std::ranges::copy_if(is, std::back_inserter(laid), [&](const Tile& tile) { return !isHeld(was, tile); });
    std::ranges::sort(sorted);
    const bool isOwn = std::ranges::all_of(laid, [&](const Tile& tile) { return isHeld(rack, tile); });
    // isHeld only asks whether a tile is there, not how often. A tile laid twice would pass both
    // tests, and is found as a pair of neighbours in the sorted table.
    if (!hasAll || !isOwn || std::ranges::adjacent_find(sorted) != sorted.end()) return TurnFault::TilesMissing;
    // Moving tiles about without laying one is no turn, even if all sets are valid.
    if (laid.empty()) return TurnFault::NothingLaid;
    if (!hasMelded) {
        switch (checkInitialMeld(after, laid).result) {
            case InitialMeld::Invalid: return TurnFault::InvalidSet;
            case InitialMeld::Mixed: return TurnFault::InitialNotOwn;
            case InitialMeld::TooFew: return TurnFault::InitialTooFew;
            case InitialMeld::Fine: break;
        }
    }
    return tablePoints(after) < 0 ? TurnFault::InvalidSet : TurnFault::None;
}

std::vector<Tile> withoutTable(std::vector<Tile> rack, const Matrix& table) {
    const std::vector<Tile> laid = table.tiles();
    std::erase_if(rack, [&](const Tile& tile) { return isHeld(laid, tile); });
    return rack;
}

// Needs at least one rack. The fewest points win, and the first of equals. Racks of 5, 12 and 30
// start as -5, -12 and -30; the others lose their difference to the winner, -7 and -25, who gets
// the sum, 32. All scores together are 0.
Result resultOf(std::span<const std::vector<Tile>> racks) {
    Result result;
    for (const std::vector<Tile>& rack : racks) result.scores.push_back(-pointsOf(rack));
    const auto winner = std::ranges::max_element(result.scores);
    result.winner = static_cast<int>(winner - result.scores.begin());
    const int own = *winner;
    for (int& score : result.scores) score -= score == own && &score == &*winner ? 0 : own;
    *winner = -std::accumulate(result.scores.begin(), result.scores.end(), -own);
    return result;
}

std::optional<Matrix> laySets(const Matrix& table, std::span<const Tile> rack, bool hasMelded) {
    Matrix held = Matrix::rack();
    for (const Tile& tile : rack) {
        if (const std::optional<Cell> cell = held.freeCell()) held.insertAt(tile, *cell);
    }
    const RackSort byColour = sortByColor(held), byNumber = sortByNumber(held, Jokers::CompleteSets);
    // Only one of the two sortings is used, never a mixture; with equal scores it is the one by
    // colour.
    const Matrix& better = byColour.score >= byNumber.score ? byColour.rack : byNumber.rack;

    Matrix after = table;
    int points = 0;
    std::vector<Sequence> sequences;
    scan(better, sequences);
    for (const Sequence& sequence : sequences) {
        // Searched on the growing table, so that a set finds the earlier ones already in place.
        // One without room is left out and brings no points.
        const auto place = sequence.check.isValid()
                               ? findPlace(after, static_cast<int>(sequence.tiles.size()), sequence.check)
                               : std::nullopt;
        if (!place) continue;
        for (size_t i = 0; i < sequence.tiles.size(); ++i)
            after.insertAt(sequence.tiles[i], {place->column + static_cast<int>(i), place->row});
        points += sequence.check.points;
    }
    // Sets count together towards INITIAL_MELD. If they fall short, nothing is laid at all.
    return points > 0 && (hasMelded || points >= INITIAL_MELD) ? std::optional(after) : std::nullopt;
}

}  // namespace tilvora
