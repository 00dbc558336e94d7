#pragma once

#include <vector>

#include "base/Random.h"
#include "logic/rules/Matrix.h"

namespace tilvora::localserver {

/// How well a robot plays. It always lays the sets that it holds.
struct RobotLevel {
    double adding = 0;     // the chance, for each of its tiles, that it sees where the tile fits on the table
    double attention = 0;  // the chance, for each set of the table, that it sees what the set could become
    int mostMoved = 12;    // tiles of the table that it moves in one turn
};
constexpr RobotLevel PRACTICE_LEVEL{.adding = 0.01};  // first games: beginners see that a tile can join a set

constexpr int LOWEST_STRENGTH = -4, HIGHEST_STRENGTH = 12;
/// How robots play against people of that strength; new players have the lowest, since many have never played such a
/// game. In the first half of the steps robots learn to add tiles, in the second to rearrange sets.
constexpr RobotLevel levelFor(int strength) {
    constexpr int HALF = (HIGHEST_STRENGTH - LOWEST_STRENGTH) / 2;
    const auto part = [](int steps) {
        const double share = steps < 0 ? 0 : steps > HALF ? 1 : 1.0 * steps / HALF;
        return share * share;
    };
    return {.adding = part(strength - LOWEST_STRENGTH), .attention = part(strength - LOWEST_STRENGTH - HALF)};
}

/// What a robot looks at when its turn begins.
struct RobotView {
    const Matrix& table;
    const Matrix& rack;  // the moves name its cells
    bool hasMelded = false;
    double seconds = 60;  // until the turn's time is up
};

/// A turn as a person can follow it. Pauses are in seconds.
struct RobotTurn {
    struct Step {
        double pause = 0;  // before the move
        Move move;
    };
    std::vector<Step> steps;  // none: the robot draws a tile
    double lastPause = 0;     // before it melds or draws
    Matrix table;             // after all steps
};
RobotTurn playTurn(const RobotView& view, const RobotLevel& level, Random& random);

}  // namespace tilvora::localserver
