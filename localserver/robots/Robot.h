#pragma once

#include <vector>

#include "base/Random.h"
#include "logic/rules/Matrix.h"

namespace tilvora::localserver {

/// How well a robot plays. It always lays the sets that it holds.
struct RobotLevel {
    bool addsTiles = false;  // single ones to sets of the table
    double attention = 0;    // the chance, for each set of the table, that it sees what the set could become
    int mostMoved = 12;      // tiles of the table that it moves in one turn
};
constexpr RobotLevel PRACTICE_LEVEL;                     // first games
constexpr RobotLevel BEGINNER_LEVEL{.addsTiles = true};  // also plays for a person who is away: it moves few tiles
constexpr RobotLevel ORDINARY_LEVEL{.addsTiles = true, .attention = 0.3};  // an ordinary player wins half of the duels
constexpr RobotLevel HIGHEST_LEVEL{.addsTiles = true, .attention = 1};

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
