#include "logic/rules/Sets.h"

#include <algorithm>

namespace tilvora {

int groupPoints(std::span<const Tile> tiles) {
    constexpr size_t LARGEST = 4;
    if (tiles.empty() || tiles.size() > LARGEST) return -1;
    int number = 0;
    unsigned colours = 0;
    for (const Tile& tile : tiles) {
        if (tile.isJoker()) continue;
        const unsigned colour = 1u << tile.colour();
        if ((number > 0 && tile.number() != number) || (colours & colour)) return -1;
        number = tile.number();
        colours |= colour;
    }
    return number > 0 ? number * static_cast<int>(tiles.size()) : -1;
}

SetCheck checkRun(std::span<const Tile> tiles) {
    constexpr int HIGHEST = 13;
    const int count = static_cast<int>(tiles.size());
    const auto first = std::ranges::find_if(tiles, [](const Tile& tile) { return !tile.isJoker(); });
    if (count == 0 || count > HIGHEST || first == tiles.end()) return {};
    // The first tile that is no joker fixes what every place stands for.
    const int start = first->number() - static_cast<int>(first - tiles.begin());
    if (start < 1 || start + count - 1 > HIGHEST) return {};
    for (int i = 0; i < count; ++i) {
        const Tile& tile = tiles[static_cast<size_t>(i)];
        if (!tile.isJoker() && (tile.colour() != first->colour() || tile.number() != start + i)) return {};
    }
    return {SetKind::Run, count * start + count * (count - 1) / 2, start};
}

SetCheck checkSet(std::span<const Tile> tiles) {
    constexpr size_t SMALLEST = 3;
    if (tiles.size() < SMALLEST) return {};
    const int points = groupPoints(tiles);
    return points >= 0 ? SetCheck{SetKind::Group, points, 0} : checkRun(tiles);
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
            from = to + 1;
        }
    }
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
    std::vector<Sequence> sequences;
    scan(table, sequences);
    InitialMeld meld;
    bool isInvalid = false, isMixed = false, isAny = false;
    for (const Sequence& sequence : sequences) {
        const auto isOwn = [&](const Tile& tile) { return std::ranges::find(ownTiles, tile) != ownTiles.end(); };
        const auto own = std::ranges::count_if(sequence.tiles, isOwn);
        if (own == 0) continue;
        isAny = true;
        isInvalid |= !sequence.check.isValid();
        isMixed |= own < static_cast<std::ptrdiff_t>(sequence.tiles.size());
        meld.points += std::max(sequence.check.points, 0);
    }
    meld.result = isInvalid                    ? InitialMeld::Invalid
                  : isMixed || !isAny          ? InitialMeld::Mixed
                  : meld.points < INITIAL_MELD ? InitialMeld::TooFew
                                               : InitialMeld::Fine;
    return meld;
}

}  // namespace tilvora
