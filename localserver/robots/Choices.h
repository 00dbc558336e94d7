#pragma once

#include <array>
#include <vector>

#include "localserver/robots/Plan.h"

namespace tilvora::localserver {

constexpr int PAIRS = OpenRuns::STATES * OpenRuns::STATES;  // states of two colours together

/// Tiles of one number that go to groups, as a sum over the colours: their count, and 16 for each colour with both.
constexpr int TWICE = 16;
constexpr auto GROUP_JOKERS = [] {
    std::array<int, COLOURS*(TWICE + COPIES) + 1> jokers{};
    for (int sum = 0; sum < static_cast<int>(jokers.size()); ++sum)
        jokers[sum] = groupJokers(sum % TWICE, sum >= TWICE);
    return jokers;
}();

/// One way to use the tiles of a number in two colours.
struct Choice {
    int state;                    // of the open runs afterwards, a digit for each colour
    int jokers;                   // in runs
    int grouped;                  // as above
    int score;                    // what it adds
    std::array<uint8_t, 2> uses;  // packed
};

/// All choices for one number; the number after the last one, of which there are no tiles, ends all runs.
class Choices {
public:
    Choices(const Task& task, int number) : _task(task), _number(number) {}

    /// For the first two colours or, with half 1, the others, when their open runs are in that state.
    const std::vector<Choice>& of(int half, int state);

    static uint8_t pack(const Plan::Use& use) {
        return static_cast<uint8_t>(use.inRuns | use.jokers << 2 | use.inGroups << 4);
    }
    static Plan::Use unpack(uint8_t bits) { return {bits & 3, bits >> 2 & 3, bits >> 4}; }

private:
    std::vector<Choice> ofOne(int colour, int state) const;

    const Task& _task;
    int _number;
    std::array<std::array<std::vector<Choice>, PAIRS>, 2> _known;
};

}  // namespace tilvora::localserver
