#include "localserver/robots/Plan.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <vector>

#include "localserver/robots/Choices.h"

namespace tilvora::localserver {

namespace {

/// Goes through the numbers from 1 to 13. For each state of all open runs and each count of jokers used it keeps the
/// best way to it.
class Search {
public:
    explicit Search(const Task& task)
        : _jokers(task.table[0] + task.rack[0]), _places(PAIRS * PAIRS * (_jokers + 1), NEVER), _scores(_places) {
        for (int number = 1; number <= END; ++number) _choices.emplace_back(task, number);
        for (int number = NUMBERS; number > 0; --number) {
            _still[number - 1] = _still[number];
            for (int colour = 0; colour < COLOURS; ++colour) {
                const int value = tileOf(colour, number).value;
                _still[number - 1] += task.rack[value] * task.aims.worthOf(number) +
                                      (task.linked[value] + task.grouped[value]) * task.aims.neighbour;
            }
        }
    }

    std::optional<Plan> run() {
        // A quick look finds a good way, often the best one. After that nothing has to be tried that can't be better.
        constexpr size_t QUICK = 100;
        explore(QUICK);
        if (!_steps[END].empty()) _goal = std::ranges::max(_steps[END], {}, &Way::score).score;
        explore(std::numeric_limits<size_t>::max());
        return best();
    }

private:
    static constexpr int END = NUMBERS + 1;

    /// The best way to a state.
    struct Way {
        int state = 0;   // of the four colours, a digit each
        int jokers = 0;  // used so far
        int score = 0;
        int from = NEVER;  // in the step before
        std::array<uint8_t, COLOURS> uses{};
    };

    /// Keeps only so many ways at each number.
    void explore(size_t width) {
        _steps[0] = {Way()};
        for (int number = 1; number <= END; ++number) {
            std::vector<Way>& step = _steps[number];
            step.clear();
            advance(number);
            prune(step);
            if (step.size() <= width) continue;
            std::ranges::nth_element(step, step.begin() + static_cast<std::ptrdiff_t>(width), std::greater(),
                                     &Way::score);
            step.resize(width);
        }
    }

    void advance(int number) {
        Choices& choices = _choices[number - 1];
        const std::vector<Way>& before = _steps[number - 1];
        const int least = _goal - _still[number];
        for (size_t from = 0; from < before.size(); ++from) {
            const Way& way = before[from];
            const std::vector<Choice>& seconds = choices.of(1, way.state % PAIRS);
            for (const Choice& a : choices.of(0, way.state / PAIRS)) {
                for (const Choice& b : seconds) {
                    const int jokers = way.jokers + a.jokers + b.jokers + GROUP_JOKERS[a.grouped + b.grouped];
                    const int score = way.score + a.score + b.score;
                    if (jokers > _jokers || score < least) continue;
                    reach(_steps[number], {a.state * PAIRS + b.state,
                                           jokers,
                                           score,
                                           static_cast<int>(from),
                                           {a.uses[0], a.uses[1], b.uses[0], b.uses[1]}});
                }
            }
        }
    }

    int& placeOf(int state, int jokers) { return _places[state * (_jokers + 1) + jokers]; }
    int& scoreOf(int state, int jokers) { return _scores[state * (_jokers + 1) + jokers]; }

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
        for (const Way& way : step) {
            placeOf(way.state, way.jokers) = NEVER;
            for (int jokers = way.jokers; jokers <= _jokers; ++jokers) {
                int& score = scoreOf(way.state, jokers);
                score = std::max(score, way.score);
            }
        }
        const auto isCovered = [&](const Way& way) {
            if (way.jokers > 0 && scoreOf(way.state, way.jokers - 1) >= way.score) return true;
            for (int digit = 1, rest = way.state; digit < PAIRS * PAIRS; digit *= OpenRuns::STATES) {
                const int runs = rest % OpenRuns::STATES;
                rest /= OpenRuns::STATES;
                for (const int* better = OPEN_RUNS.better[runs].data(); *better != NEVER; ++better) {
                    if (scoreOf(way.state + (*better - runs) * digit, way.jokers) >= way.score) return true;
                }
            }
            return false;
        };
        std::vector<Way> needed;
        std::ranges::copy_if(step, std::back_inserter(needed), std::not_fn(isCovered));
        for (const Way& way : step) {
            for (int jokers = way.jokers; jokers <= _jokers; ++jokers) scoreOf(way.state, jokers) = NEVER;
        }
        step = std::move(needed);
    }

    std::optional<Plan> best() const {
        if (_steps[END].empty()) return std::nullopt;
        const Way* way = &*std::ranges::max_element(_steps[END], {}, &Way::score);
        Plan plan{.spareJokers = _jokers - way->jokers};
        for (int number = NUMBERS; number > 0; --number) {
            way = &_steps[number][way->from];
            for (int colour = 0; colour < COLOURS; ++colour)
                plan.uses[tileOf(colour, number).value] = Choices::unpack(way->uses[colour]);
        }
        return plan;
    }

    int _jokers;
    std::vector<Choices> _choices;
    std::array<std::vector<Way>, END + 1> _steps;
    int _goal = 0;                      // a score that can be reached
    std::array<int, END + 1> _still{};  // what the numbers after this one can add at most
    // Of the newest step, by state and jokers; NEVER for those that are not reached.
    std::vector<int> _places;  // in the step
    std::vector<int> _scores;  // the best with no more jokers
};

}  // namespace

std::optional<Plan> planFor(const Task& task) {
    for (int value = 1; value <= Tile::LARGEST; ++value) {
        if (task.table[value] + task.rack[value] > COPIES) return std::nullopt;
    }
    return Search(task).run();
}

}  // namespace tilvora::localserver
