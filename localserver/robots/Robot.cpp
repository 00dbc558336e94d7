#include "localserver/robots/Robot.h"

#include <algorithm>

#include "logic/rules/Dealer.h"

namespace tilvora::localserver {

namespace {

constexpr double THINK = 1.5, THINK_PER_TILE = 0.15;
constexpr double BETWEEN_TILES = 0.8;  // a tile flies for 0.35 s
constexpr double LOOK_AGAIN = 1;       // before the turn ends
constexpr double RESERVE = 5;          // seconds of the turn that are left at its end

/// Hurries when the turn's time would not suffice.
void setPace(RobotTurn& turn, double seconds) {
    const auto count = static_cast<double>(turn.steps.size());
    for (RobotTurn::Step& step : turn.steps) step.pause = BETWEEN_TILES;
    double& first = turn.steps.empty() ? turn.lastPause : turn.steps.front().pause;
    if (!turn.steps.empty()) turn.lastPause = LOOK_AGAIN;
    first = THINK + THINK_PER_TILE * count;
    double all = turn.lastPause;
    for (const RobotTurn::Step& step : turn.steps) all += step.pause;
    const double hurry = std::min(1.0, std::max(seconds - RESERVE, seconds / 2) / all);
    for (RobotTurn::Step& step : turn.steps) step.pause *= hurry;
    turn.lastPause *= hurry;
}

}  // namespace

RobotTurn playTurn(const RobotView& view, const RobotLevel&, Random&) {
    RobotTurn turn{.table = view.table};
    if (const auto laid = laySets(view.table, view.rack.tiles(), view.hasMelded)) {
        view.rack.forEach([&](Tile tile, Cell source) {
            laid->forEach([&](Tile other, Cell cell) {
                if (other != tile) return;
                turn.steps.push_back({0, {{{tile.value, tile.deck, RACK_TO_TABLE, source, cell}}, {}}});
            });
        });
        turn.table = *laid;
    }
    setPace(turn, view.seconds);
    return turn;
}

}  // namespace tilvora::localserver
