/*
 * Lists the ways to use the tiles of one number in two colours, given their open runs. ofOne finds
 * those of a single colour, and of combines two such lists and remembers the result for each half
 * and state.
 */
#include "localserver/robots/Choices.h"

#include <algorithm>

namespace tilvora::localserver {

const std::vector<Choice>& Choices::of(int half, int state) {
    std::vector<Choice>& result = _known[half][state];
    if (!result.empty()) return result;
    // Half 0 means colours 0 and 1, half 1 colours 2 and 3; the state holds the first colour's as
    // its higher digit.
    const std::vector<Choice> seconds = ofOne(half * 2 + 1, state % OpenRuns::STATES);
    for (const Choice& a : ofOne(half * 2, state / OpenRuns::STATES)) {
        for (const Choice& b : seconds) {
            const Choice both{a.state * OpenRuns::STATES + b.state,
                              a.jokers + b.jokers,
                              a.grouped + b.grouped,
                              a.score + b.score,
                              {a.uses[0], b.uses[0]}};
            // Choices that agree in these three differ only in score and tiles used, so the better
            // one is enough.
            const auto equal = std::ranges::find_if(result, [&](const Choice& other) {
                return other.state == both.state && other.jokers == both.jokers && other.grouped == both.grouped;
            });
            if (equal == result.end()) {
                result.push_back(both);
            } else if (equal->score < both.score) {
                *equal = both;
            }
        }
    }
    return result;
}

std::vector<Choice> Choices::ofOne(int colour, int state) const {
    const bool isEnd = _number > NUMBERS;
    const int value = isEnd ? 0 : tileOf(colour, _number).value;
    // Tiles of the table must be used, those of the rack may be. Past the last number both are 0,
    // which leaves only the choice of ending the runs.
    const int must = isEnd ? 0 : _task.table[value], all = isEnd ? 0 : must + _task.rack[value];
    std::vector<Choice> result;
    const auto add = [&](const Plan::Use& use) {
        const Growth growth = OPEN_RUNS.growth[state][use.inRuns];
        if (growth.state == NEVER) return;
        // Counts the rack's tiles only: two real tiles used, one of them from the table, make 1.
        const int laid = use.inRuns - use.jokers + use.inGroups - must;
        const int kept = isEnd ? 0
                               : std::min({growth.carried, +_task.linked[value], use.inRuns - use.jokers}) +
                                     std::min(use.inGroups, +_task.grouped[value]);
        result.push_back({growth.state,
                          use.jokers,
                          use.inGroups + (use.inGroups == COPIES ? TWICE : 0),
                          laid * _task.aims.worthOf(_number) + kept * _task.aims.neighbour,
                          {pack(use), 0}});
    };
    for (int inGroups = 0; inGroups <= all; ++inGroups) {
        // With one tile on the table and one in the rack, groups and runs get 0+1, 0+2, 1+0, 1+1
        // or 2+0.
        for (int inRuns = std::max(0, must - inGroups); inRuns + inGroups <= all; ++inRuns) add({inRuns, 0, inGroups});
    }
    // A joker stands in a run only where no tile is left for it; otherwise the two could change places.
    const int places = isEnd ? 0 : COPIES - all;
    for (int jokers = 1; jokers <= places; ++jokers) add({all + jokers, jokers, 0});
    return result;
}

}  // namespace tilvora::localserver
