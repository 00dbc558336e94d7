#include "logic/rules/RackSort.h"

#include <algorithm>
#include <span>
#include <tuple>
#include <utility>

namespace tilvora {

namespace {

constexpr int FREE = -1;

struct Entry {
    Tile tile;
    int value;       // a joker's may be that of the tile it stands for
    int number;      // what it counts
    int set = FREE;  // which one it is in
};
using Entries = std::vector<Entry>;

/// The waiting duplicates go right behind the last tile of the run; what lies between closes up.
void moveBehind(std::span<Entry> block, std::vector<size_t>& duplicates, size_t last) {
    Entries taken, left;
    for (size_t i = duplicates.front(); i <= last; ++i)
        (std::ranges::find(duplicates, i) == duplicates.end() ? left : taken).push_back(block[i]);
    left.insert(left.end(), taken.begin(), taken.end());
    std::ranges::copy(left, block.begin() + static_cast<std::ptrdiff_t>(duplicates.front()));
    duplicates.clear();
}

/// Lays second copies of a tile behind the run that they interrupt; runs end at `longest` when it is given.
void arrangeRuns(std::span<Entry> block, int longest = 0) {
    constexpr size_t SMALLEST = 4;
    if (block.size() < SMALLEST) return;
    int length = 1;
    size_t last = 0;
    std::vector<size_t> duplicates;
    const auto settle = [&] {
        if (!duplicates.empty()) moveBehind(block, duplicates, last);
    };
    for (size_t i = 1; i < block.size(); ++i) {
        const int value = block[i].value, before = block[i - 1].value;
        if (value == before + 1 && before > 0) {
            ++length;
            last = i;
            if (longest > 0 && length >= longest) {
                settle();
                length = 1;
                ++i;  // the next tile begins the next run
            }
        } else if (value == before) {
            duplicates.push_back(i);
            last = i;
        } else {
            if (length >= 3) settle();
            length = 1;
        }
    }
    if (length >= 3) settle();
}

struct Evaluation {
    int free = 0, freeSum = 0, sum = 0;
};

Evaluation evaluate(std::span<const Entry> entries) {
    Evaluation result;
    for (const Entry& entry : entries) {
        (entry.set == FREE ? result.freeSum : result.sum) += entry.number;
        result.free += entry.set == FREE;
    }
    return result;
}

/// Marks the runs of 3 and more with ids from `nextSet` on.
Evaluation getRunsInfo(std::span<Entry> block, int& nextSet) {
    for (Entry& entry : block) entry.set = FREE;
    for (size_t from = 0; from < block.size();) {
        size_t to = from + 1;
        while (to < block.size() && block[to].value == block[to - 1].value + 1) ++to;
        if (to - from >= 3) {
            for (size_t i = from; i < to; ++i) block[i].set = nextSet;
            ++nextSet;
        }
        from = to;
    }
    return evaluate(block);
}

/// Of four ways to lay a colour out, the one that leaves the fewest tiles, then the fewest points.
int arrangeBestRun(std::span<Entry> block, int& nextSet) {
    Entries ways[4];
    for (Entries& way : ways) way.assign(block.begin(), block.end());
    arrangeRuns(ways[1]);
    for (int twice = 0; twice < 2; ++twice) {
        arrangeRuns(ways[2], 3);
        arrangeRuns(ways[3], 4);
    }
    const auto cost = [](Entries& way) {
        int sets = 0;
        const Evaluation result = getRunsInfo(way, sets);
        return std::tuple(result.free, result.freeSum);
    };
    std::ranges::copy(*std::ranges::min_element(ways, {}, cost), block.begin());
    return getRunsInfo(block, nextSet).sum;
}

/// Jokers come before the orange tiles, where one looks like the number below 1. Behind the 1 and the 2 it stands for a
/// 3; a longer run does without it.
void putJokersBehind(Entries& entries) {
    for (auto joker = entries.begin(); joker != entries.end(); ++joker) {
        if (joker->value != 0 || joker->set == FREE) continue;
        if (std::ranges::count(entries, joker->set, &Entry::set) > 3) {
            joker->set = FREE;
        } else {
            std::rotate(joker, joker + 1, joker + 3);
            joker += 2;
        }
    }
}

/// First copies of each colour first, then the second ones.
void moveDuplicateToTail(std::span<Entry> block) {
    if (block.size() < 3) return;
    size_t cursor = 1;
    for (size_t step = 1; step < block.size(); ++step) {
        if (block[cursor].tile.value == block[cursor - 1].tile.value) {
            std::rotate(block.begin() + static_cast<std::ptrdiff_t>(cursor),
                        block.begin() + static_cast<std::ptrdiff_t>(cursor) + 1, block.end());
        } else {
            ++cursor;
        }
    }
}

/// Calls `visit(block)` for neighbours with equal keys.
template <class Key, class Visit>
void forEachBlock(Entries& entries, Key key, Visit visit) {
    for (size_t from = 0; from < entries.size();) {
        size_t to = from + 1;
        while (to < entries.size() && key(entries[to]) == key(entries[from])) ++to;
        visit(std::span(entries).subspan(from, to - from));
        from = to;
    }
}

Tile tileWith(int value) {
    return {static_cast<int16_t>(value), 1};
}

/// Marks the runs of all colours, and answers their points.
int findRuns(Entries& entries) {
    std::ranges::stable_sort(entries, {}, &Entry::value);
    int score = 0, nextSet = 0;
    forEachBlock(
        entries, [](const Entry& entry) { return tileWith(entry.value).colour(); },
        [&](std::span<Entry> block) { score += arrangeBestRun(block, nextSet); });
    return score;
}

/// Like findRuns, but each joker makes a run of tiles that were none, where that brings the most points.
int completeRuns(Entries& entries) {
    int score = findRuns(entries);
    const Entries held = entries;
    for (const Entry& joker : held) {
        if (!joker.tile.isJoker()) continue;
        const auto isIt = [&](const Entry& entry) { return entry.tile == joker.tile; };
        const Entries before = entries;
        Entries others = before;
        std::erase_if(others, isIt);
        const int without = findRuns(others);
        for (int value = 1; value <= Tile::LARGEST; ++value) {
            Entries other = before;
            const int number = tileWith(value).number();
            *std::ranges::find_if(other, isIt) = {joker.tile, value, number};
            const int points = findRuns(other);
            if (points <= std::max(score, without + number)) continue;  // at most its own: the run does without it
            score = points;
            entries = std::move(other);
        }
    }
    return score;
}

/// Marks one group for each number, and lets jokers complete pairs, the highest first.
void getGroupInfo(Entries& entries, Jokers jokers) {
    int nextSet = 0;
    std::vector<int> pairs;
    forEachBlock(
        entries, [](const Entry& entry) { return entry.number; },
        [&](std::span<Entry> block) {
            if (block.front().tile.isJoker()) return;
            size_t count = 1;  // colours that follow each other; second copies stand behind them
            while (count < block.size() && block[count].tile.colour() > block[count - 1].tile.colour()) ++count;
            if (count >= 3) {
                for (size_t i = 0; i < count; ++i) block[i].set = nextSet;
                ++nextSet;
            } else if (count == 2) {
                pairs.push_back(block.front().number);
            }
        });
    if (jokers == Jokers::StayAside) return;
    for (; !pairs.empty() && entries.front().tile.isJoker() && entries.front().set == FREE; pairs.pop_back()) {
        const int number = pairs.back();
        const auto pair = std::ranges::find_if(entries, [=](const Entry& entry) { return entry.number == number; });
        std::rotate(entries.begin(), entries.begin() + 1, pair);  // the joker now stands before the pair
        const auto joker = pair - 1;
        joker->number = number;
        for (auto member = joker; member != joker + 3; ++member) member->set = nextSet;
        ++nextSet;
    }
}

/// One place after the other: row by row through the shown columns, then through the others.
std::vector<Cell> placesOf(const Matrix& rack) {
    std::vector<Cell> places;
    const auto add = [&](int from, int to) {
        for (int row = 0; row < rack.height(); ++row) {
            for (int column = from; column < to; ++column) places.push_back({column, row});
        }
    };
    add(0, rack.priorityWidth());
    add(rack.priorityWidth(), rack.width());
    return places;
}

/// Sets first, each in one row and apart from all else. A tile that would stand behind the shown columns fills a gap
/// between them.
Matrix reAsignMatrix(const Matrix& rack, Entries entries) {
    Matrix result = rack;
    rack.forEach([&](Tile, Cell cell) { result.removeFrom(cell); });
    std::stable_partition(entries.begin(), entries.end(), [](const Entry& entry) { return entry.set != FREE; });
    const std::vector<Cell> places = placesOf(rack);
    const auto shown = static_cast<size_t>(rack.priorityWidth() * rack.height());
    const auto isInSet = [&](Cell cell) {
        const auto entry = std::ranges::find(entries, result.getFrom(cell), &Entry::tile);
        return entry != entries.end() && entry->set != FREE;
    };
    const auto fits = [&](std::span<const Cell> cells) {
        const Cell first = cells.front(), last = cells.back();
        return first.row == last.row && !isInSet({first.column - 1, first.row}) &&
               !isInSet({last.column + 1, last.row}) &&
               std::ranges::none_of(cells, [&](Cell cell) { return result.getFrom(cell).isThere(); });
    };
    size_t place = 0, left = entries.size();
    const auto lay = [&](std::span<const Entry> tiles) {
        const size_t count = tiles.size();
        if (place + left > shown) place = 0;
        while (place + count <= places.size() && !fits(std::span(places).subspan(place, count))) ++place;
        const bool hasRoom = place + count <= places.size();
        for (const Entry& entry : tiles) result.insertAt(entry.tile, hasRoom ? places[place++] : *result.freeCell());
        left -= count;
    };
    const auto setOf = [](const Entry& entry) { return entry.set; };
    forEachBlock(entries, setOf, [&](std::span<const Entry> block) {
        if (block.front().set == FREE) {
            for (const Entry& entry : block) lay({&entry, 1});
        } else {
            lay(block);
            ++place;  // the next row begins with an empty cell, too
        }
    });
    return result;
}

template <class Order>
Entries sorted(const Matrix& rack, Order order) {
    Entries entries;
    rack.forEach([&](Tile tile, Cell) { entries.push_back({tile, tile.value, tile.number()}); });
    std::ranges::stable_sort(entries, {}, order);
    return entries;
}

}  // namespace

RackSort sortByColor(const Matrix& rack, Jokers jokers) {
    Entries entries = sorted(rack, &Entry::value);
    const int score = jokers == Jokers::CompleteSets ? completeRuns(entries) : findRuns(entries);
    putJokersBehind(entries);
    return {score, reAsignMatrix(rack, std::move(entries))};
}

RackSort sortByNumber(const Matrix& rack, Jokers jokers) {
    Entries entries = sorted(rack, [](const Entry& entry) { return std::tuple(entry.number, entry.tile.value); });
    forEachBlock(entries, [](const Entry& entry) { return entry.number; }, moveDuplicateToTail);
    if (!entries.empty()) getGroupInfo(entries, jokers);
    const int score = evaluate(entries).sum;
    return {score, reAsignMatrix(rack, std::move(entries))};
}

Move rearrangement(const Matrix& before, const Matrix& after) {
    Move move;
    after.forEach([&](Tile tile, Cell cell) {
        Cell source = cell;
        before.forEach([&](Tile other, Cell place) {
            if (other == tile) source = place;
        });
        move.entries.push_back({tile.value, tile.deck, RACK_TO_RACK, source, cell});
    });
    return move;
}

}  // namespace tilvora
