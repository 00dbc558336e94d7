/*
 * Builds the sets of a table after a turn from a plan that says how many tiles of each value go to
 * runs and to groups. arrange has taskFor count the tiles and note how they lie, then keeps the
 * runs that can stay, and makes the remaining runs by colour and the groups by number. Each kept
 * run is taken out of the plan, so this must come before the other sets are made. Spare jokers go
 * to the ends of finished sets at last.
 */
#include "localserver/robots/Arrangement.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace tilvora::localserver {

namespace {

constexpr Tile JOKER = jokerOf(0);

/// A run's first place as a tile value: those after it follow.
int firstValue(const TileSet& run, const SetCheck& check) {
    // The run may begin with a joker, so the colour comes from its largest tile and the number
    // from the check.
    return tileOf(std::ranges::max(run).colour(), check.firstNumber).value;
}

Task taskFor(std::span<const TileSet> table, const Counts& rack, const Aims& aims) {
    Task task{.table = countsOf(table), .rack = rack, .aims = aims};
    for (const TileSet& set : table) {
        const SetCheck check = checkSet(set);
        if (check.kind == SetKind::Run) {
            // Counts each place joined to the one before it: 4-5-6 adds one for 5 and one for 6,
            // also where a joker stands in.
            for (size_t i = 1; i < set.size(); ++i) ++task.linked[firstValue(set, check) + i];
        } else {
            for (const Tile& tile : set) ++task.grouped[tile.value];
        }
    }
    return task;
}

/// Takes a run of the table out of the plan as it lies, if the plan's other tiles still make runs without it.
bool keepRun(Plan& plan, const TileSet& run) {
    const SetCheck check = checkSet(run);
    if (check.kind != SetKind::Run) return false;
    // Tried on a copy, so the plan is unchanged when the run cannot stay.
    Plan rest = plan;
    int value = firstValue(run, check);
    const int colour = Tile{static_cast<int16_t>(value)}.colour();
    for (const Tile& tile : run) {
        Plan::Use& use = rest.uses[value++];
        if (!tile.isJoker()) {
            // Fewer tiles than jokers left means that the plan had no real tile at this place to
            // give.
            if (--use.inRuns < use.jokers) return false;
        } else if (use.jokers > 0) {
            --use.jokers;
            --use.inRuns;
        } else if (--rest.spareJokers < 0) {
            return false;
        }
    }
    // Walks through what is left of this colour. The number after the last has no tiles, so a run
    // that is still too short fails there: with 3-4-5-6 planned, keeping 3-4-5 would leave a lone
    // 6.
    int state = 0;
    for (int number = 1; number <= NUMBERS + 1; ++number) {
        const int tiles = number <= NUMBERS ? rest.uses[tileOf(colour, number).value].inRuns : 0;
        state = OPEN_RUNS.growth[state][tiles].state;
        if (state == NEVER) return false;
    }
    plan = rest;
    return true;
}

void addRuns(std::vector<TileSet>& sets, const Plan& plan, int colour) {
    std::vector<TileSet> open;
    const auto realTiles = [](const TileSet& run) { return std::ranges::count_if(run, std::not_fn(&Tile::isJoker)); };
    for (int number = 1; number <= NUMBERS; ++number) {
        const Tile tile = tileOf(colour, number, 0);
        const Plan::Use& use = plan.uses[tile.value];
        const auto count = static_cast<size_t>(use.inRuns);
        // Short runs must go on, as the plan has it.
        std::stable_partition(open.begin(), open.end(), [](const TileSet& run) { return run.size() < SMALLEST_SET; });
        // With open runs of 4 and 1 tiles and one tile to place, the short run now stands in front
        // and the long one ends.
        for (; open.size() > count; open.pop_back()) sets.push_back(open.back());
        open.resize(count);
        // Jokers go where most tiles are, so that no run is made of jokers only.
        std::ranges::stable_sort(open, std::greater(), realTiles);
        for (int i = 0; i < use.inRuns; ++i) open[i].push_back(i < use.jokers ? JOKER : tile);
    }
    std::ranges::move(open, std::back_inserter(sets));
}

void addGroups(std::vector<TileSet>& sets, const Plan& plan, int number) {
    TileSet tiles;
    bool isTwice = false;
    for (int colour = 0; colour < COLOURS; ++colour) {
        const Tile tile = tileOf(colour, number, 0);
        const int count = plan.uses[tile.value].inGroups;
        tiles.insert(tiles.end(), static_cast<size_t>(count), tile);
        isTwice |= count == COPIES;
    }
    const int count = static_cast<int>(tiles.size());
    tiles.insert(tiles.end(), static_cast<size_t>(groupJokers(count, isTwice)), JOKER);
    // With two groups, the colours 0, 0, 1, 1, 2, 2 are dealt so that each group gets 0, 1 and 2.
    std::vector<TileSet> groups(static_cast<size_t>(groupsOf(count, isTwice)));
    // Dealt in turn, so that two of one colour never meet.
    for (size_t i = 0; i < tiles.size(); ++i) groups[i % groups.size()].push_back(tiles[i]);
    std::ranges::move(groups, std::back_inserter(sets));
}

}  // namespace

std::optional<std::vector<TileSet>> arrange(std::span<const TileSet> table, const Counts& rack, const Aims& aims) {
    std::optional<Plan> plan = planFor(taskFor(table, rack, aims));
    if (!plan) return std::nullopt;
    std::vector<TileSet> sets;
    // Each run is tested against what the runs kept before it have left, so earlier ones come
    // first.
    std::ranges::copy_if(table, std::back_inserter(sets), [&](const TileSet& set) { return keepRun(*plan, set); });
    for (int colour = 0; colour < COLOURS; ++colour) addRuns(sets, *plan, colour);
    for (int number = 1; number <= NUMBERS; ++number) addGroups(sets, *plan, number);
    while (plan->spareJokers > 0 && addTile(sets, JOKER)) --plan->spareJokers;
    // Jokers of the rack may stay there, but any beyond their number would be missing from the
    // table.
    if (plan->spareJokers > rack[0]) return std::nullopt;
    return sets;
}

bool addTile(std::span<TileSet> sets, Tile tile) {
    for (TileSet& set : sets) {
        TileSet longer = set;
        longer.push_back(tile);
        // A 3 does not fit behind 4-5-6, but moved to the front it makes 3-4-5-6.
        if (!checkSet(longer).isValid()) std::ranges::rotate(longer, std::prev(longer.end()));  // in front, then
        if (!checkSet(longer).isValid()) continue;
        set = longer;
        return true;
    }
    return false;
}

Counts countsOf(std::span<const TileSet> sets) {
    Counts counts{};
    for (const TileSet& set : sets) {
        for (const Tile& tile : set) ++counts[tile.value];
    }
    return counts;
}

}  // namespace tilvora::localserver
