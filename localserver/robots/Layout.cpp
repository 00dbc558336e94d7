#include "localserver/robots/Layout.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace tilvora::localserver {

namespace {

int sizeOf(const TileSet& set) {
    return static_cast<int>(set.size());
}

/// Free, with an empty cell or the edge on both sides.
bool hasRoom(const Matrix& plan, Cell cell, int size) {
    if (cell.column < 0 || cell.column + size > plan.width()) return false;
    for (int column = cell.column - 1; column <= cell.column + size; ++column) {
        if (plan.getFrom({column, cell.row}).isThere()) return false;
    }
    return true;
}

/// The set as it would lie there: in a group, each tile that lies there already keeps its cell.
TileSet orderedAt(const Matrix& table, const TileSet& set, Cell cell) {
    if (checkSet(set).kind != SetKind::Group) return set;
    TileSet result(set.size()), others = set;
    for (size_t i = 0; i < set.size(); ++i) {
        const int value = table.getFrom({cell.column + static_cast<int>(i), cell.row}).value;
        const auto here = std::ranges::find(others, value, &Tile::value);
        if (here == others.end()) continue;
        result[i] = *here;
        others.erase(here);
    }
    for (Tile& tile : result) {
        if (tile.isThere()) continue;
        tile = others.back();
        others.pop_back();
    }
    return result;
}

void lay(Matrix& plan, const TileSet& set, Cell cell) {
    for (const Tile& tile : set) {
        plan.insertAt(tile, cell);
        ++cell.column;
    }
}

/// A place for a set where some of its tiles lie already.
struct Stay {
    size_t set;
    Cell cell;
    int tiles;
};

/// The best ones first.
std::vector<Stay> staysOf(const Matrix& table, std::span<const TileSet> sets) {
    std::vector<Stay> stays;
    for (size_t i = 0; i < sets.size(); ++i) {
        for (int row = 0; row < table.height(); ++row) {
            for (int column = 0; column + sizeOf(sets[i]) <= table.width(); ++column) {
                const std::span<const Tile> here = table.row(row).subspan(static_cast<size_t>(column), sets[i].size());
                const TileSet set = orderedAt(table, sets[i], {column, row});
                const int tiles = std::inner_product(set.begin(), set.end(), here.begin(), 0, std::plus(),
                                                     [](Tile a, Tile b) { return a.value == b.value; });
                if (tiles > 0) stays.push_back({i, {column, row}, tiles});
            }
        }
    }
    std::ranges::stable_sort(stays, std::greater(), &Stay::tiles);
    return stays;
}

/// Groups on the left, with room for a fourth tile, and runs below the numbers that they begin with; else anywhere.
std::optional<Cell> placeFor(const Matrix& plan, const TileSet& set) {
    constexpr int BEFORE_ONE = 8;
    const SetCheck check = checkSet(set);
    std::vector<int> columns =
        check.kind == SetKind::Group ? std::vector{0, 5} : std::vector{BEFORE_ONE + check.firstNumber};
    for (int column = 0; column < plan.width(); ++column) columns.push_back(column);
    for (const int column : columns) {
        for (int row = 1; row <= plan.height(); ++row) {  // the first row is the last resort
            const Cell cell{column, row % plan.height()};
            if (hasRoom(plan, cell, sizeOf(set))) return cell;
        }
    }
    return std::nullopt;
}

/// The table as it will be, tiles without their decks.
std::optional<Matrix> layOut(const Matrix& table, std::span<const TileSet> sets, std::span<const Stay> stays) {
    Matrix plan(table.width(), table.height());
    std::vector<TileSet> others(sets.begin(), sets.end());
    for (const auto& [set, cell, tiles] : stays) {
        if (others[set].empty() || !hasRoom(plan, cell, sizeOf(others[set]))) continue;
        lay(plan, orderedAt(table, others[set], cell), cell);
        others[set].clear();
    }
    std::erase_if(others, [](const TileSet& set) { return set.empty(); });
    std::ranges::stable_sort(others, std::greater(), &TileSet::size);  // small ones fit where large ones do not
    for (const TileSet& set : others) {
        const std::optional<Cell> cell = placeFor(plan, set);
        if (!cell) return std::nullopt;
        lay(plan, orderedAt(table, set, *cell), *cell);
    }
    return plan;
}

using Way = Move::Entry;

/// For each cell that changes, the tile that goes there: one of the table as long as there is any, since all of them
/// must stay, then one of the rack.
std::vector<Way> waysTo(const Matrix& plan, const Matrix& table, const Matrix& rack) {
    std::vector<Way> sources, ways;
    table.forEach([&](Tile tile, Cell cell) {
        if (plan.getFrom(cell).value != tile.value) sources.push_back({tile.value, tile.deck, TABLE_TO_TABLE, cell});
    });
    rack.forEach([&](Tile tile, Cell cell) { sources.push_back({tile.value, tile.deck, RACK_TO_TABLE, cell}); });
    for (int row = 0; row < plan.height(); ++row) {
        for (int column = 0; column < plan.width(); ++column) {
            const int value = plan.getFrom({column, row}).value;
            if (value < 0 || table.getFrom({column, row}).value == value) continue;
            const auto source = std::ranges::find(sources, value, &Way::value);
            ways.push_back(*source);
            ways.back().destination = {column, row};
            sources.erase(source);
        }
    }
    return ways;
}

bool goesWith(const Way& way, const Way& left) {
    const auto follows = [](Cell cell, Cell other) { return cell == Cell{other.column + 1, other.row}; };
    return way.moveType == TABLE_TO_TABLE && left.moveType == TABLE_TO_TABLE && follows(way.source, left.source) &&
           follows(way.destination, left.destination);
}

std::optional<std::vector<Move>> inOrder(std::vector<Way> ways, const Matrix& plan, Matrix table) {
    std::vector<Move> moves;
    bool isAlone = true;  // the next tile does not go with the last one
    const auto isFree = [&](Cell cell) { return !table.getFrom(cell).isThere(); };
    const auto perform = [&](const Way& way) {
        if (way.moveType == TABLE_TO_TABLE) table.removeFrom(way.source);
        table.insertAt({static_cast<int16_t>(way.value), static_cast<int16_t>(way.deck)}, way.destination);
        if (isAlone || !goesWith(way, moves.back().entries.back())) moves.emplace_back();
        moves.back().entries.push_back(way);
        isAlone = false;
    };
    while (!ways.empty()) {
        if (const auto next = std::ranges::find_if(ways, isFree, &Way::destination); next != ways.end()) {
            perform(*next);
            ways.erase(next);
            continue;
        }
        // They wait for each other in a ring: one of them steps aside.
        const auto next = std::ranges::find(ways, TABLE_TO_TABLE, &Way::moveType);
        Cell aside;
        while (table.isInside(aside) && (!isFree(aside) || plan.getFrom(aside).isThere()))
            aside = aside.column + 1 < table.width() ? Cell{aside.column + 1, aside.row} : Cell{0, aside.row + 1};
        if (!table.isInside(aside)) return std::nullopt;
        Way detour = *next;
        detour.destination = aside;
        isAlone = true;
        perform(detour);
        isAlone = true;
        next->source = aside;
    }
    return moves;
}

}  // namespace

std::optional<std::vector<Move>> movesFor(const Matrix& table, const Matrix& rack, std::span<const TileSet> sets) {
    std::optional<Matrix> plan = layOut(table, sets, staysOf(table, sets));
    if (!plan) plan = layOut(table, sets, {});  // too scattered: all sets are laid anew
    if (!plan) return std::nullopt;
    return inOrder(waysTo(*plan, table, rack), *plan, table);
}

}  // namespace tilvora::localserver
