#pragma once

#include <algorithm>
#include <array>

// The runs of one colour that may still grow while its tiles are laid out from 1 to 13.
//
// Two of them suffice: a third one would need a joker wherever all three overlap, and without these jokers its tiles
// make two runs. Of each it only matters whether it has 1, 2, or 3 and more tiles. With 0 for none, that makes ten
// states.
namespace tilvora::localserver {

constexpr int COPIES = 2;  // of each tile but the jokers
constexpr int SMALLEST_SET = 3;
constexpr int NEVER = -1;

struct OpenRuns {
    static constexpr int STATES = 10;

    int shorter = 0, longer = 0;

    constexpr int state() const { return longer * (longer + 1) / 2 + shorter; }
    /// Whether these can go on in every way that the others can: a long run replaces any, one of 2 tiles one of 1.
    constexpr bool covers(const OpenRuns& others) const {
        const auto replaces = [](int length, int other) {
            return length == other || length == SMALLEST_SET || (length == 2 && other == 1);
        };
        return (replaces(shorter, others.shorter) && replaces(longer, others.longer)) ||
               (replaces(shorter, others.longer) && replaces(longer, others.shorter));
    }
};

/// What becomes of open runs when they get so many tiles of the next number.
struct Growth {
    int state = NEVER;  // never: a run would end too short
    int carried = 0;    // runs that went on
};

/// The tiles go first to runs that need them, then to long ones; the others open new runs. Opening one where a long one
/// can go on is never better.
constexpr Growth grow(const OpenRuns& runs, int tiles) {
    int lengths[COPIES] = {}, used = 0, carried = 0;
    for (const bool isShort : {true, false}) {
        for (const int length : {runs.shorter, runs.longer}) {
            if (length == 0 || (length < SMALLEST_SET) != isShort) continue;
            if (used < tiles) {
                lengths[used++] = std::min(length + 1, SMALLEST_SET);
                ++carried;
            } else if (isShort) {
                return {};
            }
        }
    }
    while (used < tiles) lengths[used++] = 1;
    return {OpenRuns{std::min(lengths[0], lengths[1]), std::max(lengths[0], lengths[1])}.state(), carried};
}

struct OpenRunsTable {
    std::array<std::array<Growth, COPIES + 1>, OpenRuns::STATES> growth{};     // by state and tiles
    std::array<std::array<int, OpenRuns::STATES>, OpenRuns::STATES> better{};  // states that cover it; NEVER ends them
};
constexpr OpenRunsTable OPEN_RUNS = [] {
    std::array<OpenRuns, OpenRuns::STATES> all;
    for (int longer = 0; longer <= SMALLEST_SET; ++longer) {
        for (int shorter = 0; shorter <= longer; ++shorter) {
            const OpenRuns runs{shorter, longer};
            all[runs.state()] = runs;
        }
    }
    OpenRunsTable table;
    for (const OpenRuns& runs : all) {
        for (int tiles = 0; tiles <= COPIES; ++tiles) table.growth[runs.state()][tiles] = grow(runs, tiles);
        auto better = table.better[runs.state()].begin();
        for (const OpenRuns& others : all) {
            if (others.state() != runs.state() && others.covers(runs)) *better++ = others.state();
        }
        *better = NEVER;
    }
    return table;
}();

}  // namespace tilvora::localserver
