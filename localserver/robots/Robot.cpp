#include "localserver/robots/Robot.h"

#include <algorithm>
#include <numeric>

#include "localserver/robots/Layout.h"

namespace tilvora::localserver {

namespace {

constexpr double SHORTEST_THINK = 1, LONGEST_THINK = 2.5, THINK_PER_TILE = 0.15;
constexpr double BETWEEN_MOVES = 0.8;  // a tile flies for 0.35 s
constexpr double LOOK_AGAIN = 1;       // before the turn ends
constexpr double RESERVE = 5;          // seconds of the turn that are left at its end

/// The moves of a turn; none when the robot has nothing to lay.
using Moves = std::vector<Move>;

std::vector<TileSet> setsOf(const Matrix& table) {
    std::vector<Sequence> sequences;
    scan(table, sequences);
    std::vector<TileSet> sets;
    for (const Sequence& sequence : sequences) sets.emplace_back(sequence.tiles.begin(), sequence.tiles.end());
    return sets;
}

std::vector<TileSet> joined(std::vector<TileSet> sets, const std::vector<TileSet>& others) {
    sets.insert(sets.end(), others.begin(), others.end());
    return sets;
}

/// As many tiles as possible when they make enough points; otherwise as many points as possible.
std::vector<TileSet> firstMeld(const Counts& rack) {
    for (const Aims& aims : {Aims{}, Aims{.tile = 1, .point = 1 << 10}}) {
        const std::vector<TileSet> sets = arrange({}, rack, aims).value_or(std::vector<TileSet>());
        int points = 0;
        for (const TileSet& set : sets) points += checkSet(set).points;
        if (points >= INITIAL_MELD) return sets;
    }
    return {};
}

void addTiles(std::vector<TileSet>& sets, Counts& rack) {
    const auto addOne = [&] {
        for (int16_t value = Tile::LARGEST; value > 0; --value) {
            if (rack[value] == 0 || !addTile(sets, {value})) continue;
            --rack[value];
            return true;
        }
        return false;
    };
    while (addOne()) {
    }
}

/// The tiles that the robot tries at the sets of the table. Nobody overlooks where the last ones fit.
Counts triedOf(const Counts& rack, double adding, Random& random) {
    constexpr int LAST = 3;
    if (adding >= 1 || std::accumulate(rack.begin(), rack.end(), 0) <= LAST) return rack;
    Counts tried{};
    for (size_t value = 0; value < rack.size(); ++value) {
        for (int tile = 0; tile < rack[value]; ++tile) tried[value] += random.real() < adding;
    }
    return tried;
}

/// The table after a turn that takes only those sets apart that were seen.
std::vector<TileSet> rearrange(const std::vector<TileSet>& seen, const std::vector<TileSet>& others, Counts rack,
                               const Counts& tried) {
    const auto arranged = arrange(seen, rack);
    if (!arranged && !seen.empty()) return rearrange({}, joined(seen, others), rack, tried);
    std::vector<TileSet> sets = arranged.value_or(std::vector<TileSet>());
    const Counts before = countsOf(seen), after = countsOf(sets);
    for (size_t value = 0; value < rack.size(); ++value) {
        rack[value] -= after[value] - before[value];
        rack[value] = std::min(rack[value], tried[value]);
    }
    sets = joined(std::move(sets), others);
    addTiles(sets, rack);
    return sets;
}

Moves chooseMoves(const RobotView& view, const RobotLevel& level, Random& random) {
    Counts rack{};
    view.rack.forEach([&](Tile tile, Cell) { ++rack[tile.value]; });
    const std::vector<TileSet> before = setsOf(view.table);
    const auto movesTo = [&](const std::vector<TileSet>& sets) {
        const bool isAnyLaid = countsOf(sets) != countsOf(before);
        return isAnyLaid ? movesFor(view.table, view.rack, sets).value_or(Moves()) : Moves();
    };
    if (!view.hasMelded) return movesTo(joined(before, firstMeld(rack)));
    const auto tableTiles = [](const Moves& moves) {
        int count = 0;
        for (const Move& move : moves) count += move.kind() == TABLE_TO_TABLE ? move.numOfMoves() : 0;
        return count;
    };
    const Counts tried = triedOf(rack, level.adding, random);
    // When too many tiles would have to move, the robot looks at half of the sets only, and so on.
    for (double attention = level.attention;; attention = attention > 0.05 ? attention / 2 : 0) {
        std::vector<TileSet> seen, others;
        for (const TileSet& set : before) (random.real() < attention ? seen : others).push_back(set);
        const Moves moves = movesTo(rearrange(seen, others, rack, tried));
        if (tableTiles(moves) <= level.mostMoved) return moves;
        if (attention == 0) return {};
    }
}

/// Hurries when the turn's time would not suffice.
void setPace(RobotTurn& turn, double seconds, double chance) {
    const double think = SHORTEST_THINK + chance * (LONGEST_THINK - SHORTEST_THINK) +
                         THINK_PER_TILE * static_cast<double>(turn.steps.size());
    for (RobotTurn::Step& step : turn.steps) step.pause = BETWEEN_MOVES;
    (turn.steps.empty() ? turn.lastPause : turn.steps.front().pause) = think;
    if (!turn.steps.empty()) turn.lastPause = LOOK_AGAIN;
    double all = turn.lastPause;
    for (const RobotTurn::Step& step : turn.steps) all += step.pause;
    const double hurry = std::min(1.0, std::max(seconds - RESERVE, seconds / 2) / all);
    for (RobotTurn::Step& step : turn.steps) step.pause *= hurry;
    turn.lastPause *= hurry;
}

}  // namespace

RobotTurn playTurn(const RobotView& view, const RobotLevel& level, Random& random) {
    RobotTurn turn{.table = view.table};
    for (Move& move : chooseMoves(view, level, random)) {
        turn.table.updateTileMove(move, move.kind() == TABLE_TO_TABLE ? Step::LiftAndPut : Step::Put);
        turn.steps.push_back({0, std::move(move)});
    }
    setPace(turn, view.seconds, Random(random).real());  // a copy: the deals stay
    return turn;
}

}  // namespace tilvora::localserver
