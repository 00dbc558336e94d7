#include "localserver/robots/Plan.h"

#include <algorithm>
#include <vector>

namespace tilvora::localserver {

namespace {

constexpr int PAIRS = OpenRuns::STATES * OpenRuns::STATES;  // states of two colours together

/// Goes through the numbers from 1 to 13. For each state of all open runs and each count of jokers used it keeps the
/// best way to it. One more number, of which there are no tiles, ends all runs.
class Search {
public:
    explicit Search(const Task& task)
        : _task(task), _jokers(task.table[0] + task.rack[0]), _places(PAIRS * PAIRS * (_jokers + 1), NEVER) {}

    std::optional<Plan> run() {
        _steps[0].push_back({});
        for (int number = 1; number <= NUMBERS + 1; ++number) {
            advance(number);
            prune(_steps[number]);
        }
        return best();
    }

private:
    /// The best way to a state.
    struct Way {
        int state = 0;   // of the four colours, a digit each
        int jokers = 0;  // used so far
        int score = 0;
        int from = NEVER;  // in the step before
        std::array<uint8_t, COLOURS> uses{};
    };
    /// What can be done with the tiles of one number in one colour, or in two.
    struct Choice {
        int state, jokers, inGroups;
        bool isTwice;
        int score;
        std::array<uint8_t, 2> uses;
    };
    using Choices = std::vector<Choice>;

    void advance(int number) {
        std::array<std::array<Choices, PAIRS>, 2> known;
        const auto choices = [&](int half, int state) -> const Choices& {
            Choices& result = known[half][state];
            if (result.empty()) result = choicesOfTwo(number, half * 2, state);
            return result;
        };
        const std::vector<Way>& before = _steps[number - 1];
        for (size_t from = 0; from < before.size(); ++from) {
            const Way& way = before[from];
            const Choices& seconds = choices(1, way.state % PAIRS);
            for (const Choice& a : choices(0, way.state / PAIRS)) {
                for (const Choice& b : seconds) {
                    const int jokers =
                        way.jokers + a.jokers + b.jokers + groupJokers(a.inGroups + b.inGroups, a.isTwice || b.isTwice);
                    if (jokers > _jokers) continue;
                    reach(_steps[number], {a.state * PAIRS + b.state,
                                           jokers,
                                           way.score + a.score + b.score,
                                           static_cast<int>(from),
                                           {a.uses[0], a.uses[1], b.uses[0], b.uses[1]}});
                }
            }
        }
    }

    Choices choicesOfTwo(int number, int colour, int state) const {
        Choices result;
        const Choices seconds = choicesOfOne(number, colour + 1, state % OpenRuns::STATES);
        for (const Choice& a : choicesOfOne(number, colour, state / OpenRuns::STATES)) {
            for (const Choice& b : seconds) {
                const Choice both{a.state * OpenRuns::STATES + b.state,
                                  a.jokers + b.jokers,
                                  a.inGroups + b.inGroups,
                                  a.isTwice || b.isTwice,
                                  a.score + b.score,
                                  {a.uses[0], b.uses[0]}};
                const auto equal = std::ranges::find_if(result, [&](const Choice& other) {
                    return other.state == both.state && other.jokers == both.jokers &&
                           other.inGroups == both.inGroups && other.isTwice == both.isTwice;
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

    Choices choicesOfOne(int number, int colour, int state) const {
        const bool isEnd = number > NUMBERS;
        const int value = isEnd ? 0 : tileOf(colour, number).value;
        const int must = isEnd ? 0 : _task.table[value], all = isEnd ? 0 : must + _task.rack[value];
        Choices result;
        const auto add = [&](const Plan::Use& use) {
            const Growth growth = OPEN_RUNS.growth[state][use.inRuns];
            if (growth.state == NEVER) return;
            const int laid = use.inRuns - use.jokers + use.inGroups - must;
            const int kept = isEnd ? 0
                                   : std::min({growth.carried, +_task.linked[value], use.inRuns - use.jokers}) +
                                         std::min(use.inGroups, +_task.grouped[value]);
            const Aims& aims = _task.aims;
            result.push_back({growth.state,
                              use.jokers,
                              use.inGroups,
                              use.inGroups == COPIES,
                              laid * (aims.tile + number * aims.point) + kept * aims.neighbour,
                              {pack(use), 0}});
        };
        for (int inGroups = 0; inGroups <= all; ++inGroups) {
            for (int inRuns = std::max(0, must - inGroups); inRuns + inGroups <= all; ++inRuns)
                add({inRuns, 0, inGroups});
        }
        // A joker stands in a run only where no tile is left for it; otherwise the two could change places.
        for (int jokers = 1; !isEnd && all + jokers <= COPIES && jokers <= _jokers; ++jokers)
            add({all + jokers, jokers, 0});
        return result;
    }

    static uint8_t pack(const Plan::Use& use) {
        return static_cast<uint8_t>(use.inRuns | use.jokers << 2 | use.inGroups << 4);
    }
    static Plan::Use unpack(uint8_t bits) { return {bits & 3, bits >> 2 & 3, bits >> 4}; }

    int& placeOf(int state, int jokers) { return _places[state * (_jokers + 1) + jokers]; }

    void reach(std::vector<Way>& step, const Way& way) {
        int& place = placeOf(way.state, way.jokers);
        if (place == NEVER) {
            place = static_cast<int>(step.size());
            step.push_back(way);
        } else if (step[place].score < way.score) {
            step[place] = way;
        }
    }

    /// Leaves out the states that others cover, with no more jokers and no lower score. A joker that is saved is worth
    /// as much as one that is used: it finds a place at the end.
    void prune(std::vector<Way>& step) {
        const auto isCovered = [&](const Way& way, int state, int mostJokers) {
            for (int jokers = 0; jokers <= mostJokers; ++jokers) {
                const int place = placeOf(state, jokers);
                if (place != NEVER && step[place].score >= way.score) return true;
            }
            return false;
        };
        const auto isNeeded = [&](const Way& way) {
            if (isCovered(way, way.state, way.jokers - 1)) return false;
            for (int digit = 1; digit < PAIRS * PAIRS; digit *= OpenRuns::STATES) {
                const int runs = way.state / digit % OpenRuns::STATES;
                for (const int* better = OPEN_RUNS.better[runs].data(); *better != NEVER; ++better) {
                    if (isCovered(way, way.state + (*better - runs) * digit, way.jokers)) return false;
                }
            }
            return true;
        };
        std::vector<Way> needed;
        std::ranges::copy_if(step, std::back_inserter(needed), isNeeded);
        for (const Way& way : step) placeOf(way.state, way.jokers) = NEVER;
        step = std::move(needed);
    }

    std::optional<Plan> best() const {
        const std::vector<Way>& last = _steps[NUMBERS + 1];
        if (last.empty()) return std::nullopt;
        const Way* way = &*std::ranges::max_element(last, {}, &Way::score);
        Plan plan{.spareJokers = _jokers - way->jokers};
        for (int number = NUMBERS; number > 0; --number) {
            way = &_steps[number][way->from];
            for (int colour = 0; colour < COLOURS; ++colour)
                plan.uses[tileOf(colour, number).value] = unpack(way->uses[colour]);
        }
        return plan;
    }

    const Task& _task;
    int _jokers;
    std::array<std::vector<Way>, NUMBERS + 2> _steps;
    std::vector<int> _places;  // where a state stands in the newest step
};

}  // namespace

std::optional<Plan> planFor(const Task& task) {
    for (int value = 1; value <= Tile::LARGEST; ++value) {
        if (task.table[value] + task.rack[value] > COPIES) return std::nullopt;
    }
    return Search(task).run();
}

}  // namespace tilvora::localserver
