/*
 * Judges stretches of neighbouring tiles, and from them the whole table, a first meld and what a
 * press lifts. checkSet tries a group before a run; scan and sequenceAt cut grid rows at empty
 * cells and store its verdict with each stretch, which the later checks read. The tiles in a
 * Sequence are a view into the grid, so the grid must outlive them unchanged. Negative points mean
 * that there is no valid set.
 */
#include "logic/rules/Sets.h"

#include <algorithm>
#include <functional>

namespace tilvora {

namespace {
constexpr size_t SMALLEST_SET = 3;
}

int groupPoints(std::span<const Tile> tiles) {
    constexpr size_t LARGEST = 4;
    if (tiles.empty() || tiles.size() > LARGEST) return -1;
    int number = 0;
    unsigned colours = 0;
    for (const Tile& tile : tiles) {
        if (tile.isJoker()) continue;
        const unsigned colour = 1u << tile.colour();
        // One bit for each colour finds a colour that comes twice. Jokers were skipped above, so
        // they never clash.
        if ((number > 0 && tile.number() != number) || (colours & colour)) return -1;
        number = tile.number();
        colours |= colour;
    }
    // Jokers count as the common number: 7, joker, 7 give 3 * 7 = 21. Jokers alone leave the
    // number at 0 and make no group.
    return number > 0 ? number * static_cast<int>(tiles.size()) : -1;
}

SetCheck checkRun(std::span<const Tile> tiles) {
    constexpr int HIGHEST = 13;
    const int count = static_cast<int>(tiles.size());
    const auto first = std::ranges::find_if(tiles, [](const Tile& tile) { return !tile.isJoker(); });
    if (count == 0 || count > HIGHEST || first == tiles.end()) return {};
    // The first tile that is no joker fixes what every place stands for.
    const int start = first->number() - static_cast<int>(first - tiles.begin());
    // Runs do not wrap around: a joker before a 1 would stand for 0, and 12, 13, joker would end
    // at 14.
    if (start < 1 || start + count - 1 > HIGHEST) return {};
    for (int i = 0; i < count; ++i) {
        const Tile& tile = tiles[static_cast<size_t>(i)];
        if (!tile.isJoker() && (tile.colour() != first->colour() || tile.number() != start + i)) return {};
    }
    // The sum of consecutive numbers: joker, 5, 6 starts at 4 and gives 3 * 4 + 3 = 15.
    return {SetKind::Run, count * start + count * (count - 1) / 2, start};
}

SetCheck checkSet(std::span<const Tile> tiles) {
    if (tiles.size() < SMALLEST_SET) return {};
    const int points = groupPoints(tiles);
    // The order decides the points: a 5 and two jokers count 15 as a group, not 18 as the run 5,
    // 6, 7.
    return points >= 0 ? SetCheck{SetKind::Group, points, 0} : checkRun(tiles);
}

bool areSetsInARow(std::span<const Tile> tiles) {
    if (tiles.empty()) return true;
    // The shortest valid set may leave a rest that fails, so longer ones are tried as well: of 1
    // to 5 in one colour, 3 tiles leave 2 and 4 leave 1, and only all 5 succeed.
    for (size_t count = SMALLEST_SET; count <= tiles.size(); ++count) {
        if (checkSet(tiles.first(count)).isValid() && areSetsInARow(tiles.subspan(count))) return true;
    }
    return false;
}

void scan(const Matrix& grid, std::vector<Sequence>& sequences) {
    sequences.clear();
    for (int row = 0; row < grid.height(); ++row) {
        const std::span<const Tile> cells = grid.row(row);
        for (size_t from = 0; from < cells.size();) {
            size_t to = from;
            while (to < cells.size() && cells[to].isThere()) ++to;
            if (to > from) {
                const std::span<const Tile> tiles = cells.subspan(from, to - from);
                sequences.push_back({{static_cast<int>(from), row}, tiles, checkSet(tiles)});
            }
            // The cell at `to` is empty or past the end, so the search goes on behind it.
            from = to + 1;
        }
    }
}

std::optional<Sequence> sequenceAt(const Matrix& grid, Cell cell) {
    if (!grid.getFrom(cell).isThere()) return std::nullopt;
    // Both walks also ask for a column just outside the row, so they rely on getFrom to answer an
    // empty tile there.
    int from = cell.column, to = cell.column + 1;
    while (grid.getFrom({from - 1, cell.row}).isThere()) --from;
    while (grid.getFrom({to, cell.row}).isThere()) ++to;
    const std::span<const Tile> tiles =
        grid.row(cell.row).subspan(static_cast<size_t>(from), static_cast<size_t>(to - from));
    return Sequence{{from, cell.row}, tiles, checkSet(tiles)};
}

std::span<const Tile> liftedBy(const Matrix& grid, Cell cell) {
    const std::optional<Sequence> sequence = sequenceAt(grid, cell);
    if (!sequence) return {};
    const auto at = static_cast<size_t>(cell.column - sequence->first.column);
    const bool isWhole = sequence->tiles.size() == 2 || sequence->check.isValid();
    // In the valid run 4, 5, 6 the 6 lifts all three, the 5 only itself.
    return isWhole && at + 1 == sequence->tiles.size() ? sequence->tiles : sequence->tiles.subspan(at, 1);
}

int tablePoints(const Matrix& table) {
    std::vector<Sequence> sequences;
    scan(table, sequences);
    int points = 0;
    for (const Sequence& sequence : sequences) {
        if (!sequence.check.isValid()) return -1;
        points += sequence.check.points;
    }
    return points;
}

InitialMeld checkInitialMeld(const Matrix& table, std::span<const Tile> ownTiles) {
    if (ownTiles.empty()) return {};
    std::vector<Sequence> sequences;
    scan(table, sequences);
    const auto ownOf = [&](const Sequence& sequence) {
        const auto isOwn = [&](const Tile& tile) { return std::ranges::find(ownTiles, tile) != ownTiles.end(); };
        return static_cast<size_t>(std::ranges::count_if(sequence.tiles, isOwn));
    };
    // What holds no own tile neither adds points nor gets a mark.
    std::erase_if(sequences, [&](const Sequence& sequence) { return ownOf(sequence) == 0; });

    InitialMeld meld;
    const auto mark = [&](const Sequence& sequence) {
        meld.wrong.push_back({sequence.first, static_cast<int>(sequence.tiles.size()), !sequence.check.isValid()});
    };
    for (const Sequence& sequence : sequences) {
        // An invalid stretch has -1 points, which must not lower the sum. Mixed sets do add
        // theirs, but the result is then Mixed or Invalid whatever the sum.
        meld.points += std::max(sequence.check.points, 0);
        if (!sequence.check.isValid() || ownOf(sequence) < sequence.tiles.size()) mark(sequence);
    }
    // The order is a ranking: Invalid before Mixed before TooFew. The last is reached only while
    // `wrong` is empty, so marking every sequence there adds none twice.
    if (std::ranges::any_of(meld.wrong, &InitialMeld::Wrong::isInvalid)) {
        meld.result = InitialMeld::Invalid;
    } else if (!meld.wrong.empty() || sequences.empty()) {
        meld.result = InitialMeld::Mixed;
    } else if (meld.points < INITIAL_MELD) {
        meld.result = InitialMeld::TooFew;
        std::ranges::for_each(sequences, mark);
    }
    const auto isLone = [](const InitialMeld::Wrong& wrong) { return wrong.count == 1; };
    if (std::ranges::any_of(meld.wrong, isLone)) std::erase_if(meld.wrong, std::not_fn(isLone));
    return meld;
}

}  // namespace tilvora
