/*
 * Picks the hint for a beginner from the rack, the table and the state of the turn. nextStep works
 * out how many points are still needed, and stepOnRack looks for the easiest way to them: sets
 * that stand ready, then one sort, then both sorts together. Grids are only read; trials run on
 * copies.
 */
#include "logic/rules/NextStep.h"

#include <algorithm>

#include "logic/rules/Dealer.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/RackSort.h"
#include "logic/rules/Sets.h"

namespace tilvora {

namespace {

/// Runs and groups may be enough only together. Each sort finds one kind, so that is put down before the other.
bool isEnoughWithOtherSort(const Matrix& rack, int enough) {
    Matrix rest = rack;
    // The ready sets are lifted from the copy, so the sorts cannot count their tiles a second
    // time. With 12 points ready and 18 found in the rest, 30 are reached.
    for (Move& move : putTiles(rack, Matrix::table(), RACK_SIZE)) rest.updateTileMove(move, Step::Lift);
    const int others = std::max(sortByColor(rest, Jokers::CompleteSets).score,  //
                                sortByNumber(rest, Jokers::CompleteSets).score);
    return readySets(rack).points + others >= enough;
}

/// `enough` points make a move.
NextStep stepOnRack(const Situation& now, int enough) {
    if (now.rack.tiles().empty()) return NextStep::None;  // the game is won
    if (readySets(now.rack).points >= enough) return now.wasInitialMeld ? NextStep::PutDown : NextStep::FirstMeld;
    const RackSort runs = sortByColor(now.rack, Jokers::CompleteSets),
                   groups = sortByNumber(now.rack, Jokers::CompleteSets);
    if (runs.score >= enough) return NextStep::SortByColour;
    if (groups.score >= enough) return NextStep::SortByNumber;
    // After the first meld one set is enough, so combining sorts matters only before it.
    if (now.wasInitialMeld) return now.knowsRearranging ? NextStep::None : NextStep::Rearrange;
    // The rack as it stands comes first, since its ready sets can go down without sorting.
    if (isEnoughWithOtherSort(now.rack, enough)) return NextStep::PutDown;
    if (isEnoughWithOtherSort(runs.rack, enough)) return NextStep::SortByColour;
    return isEnoughWithOtherSort(groups.rack, enough) ? NextStep::SortByNumber : NextStep::GetTile;
}

}  // namespace

NextStep nextStep(const Situation& now) {
    if (!now.knowsGoal && now.rack.tiles().size() == RACK_SIZE) return NextStep::Goal;
    if (now.isOwnTurn && now.hasLaid) {
        if (now.wasInitialMeld) return NextStep::None;
        const InitialMeld laid = checkInitialMeld(now.table, now.startingTiles);
        if (laid.result == InitialMeld::Fine) return NextStep::Done;
        if (laid.result != InitialMeld::TooFew) return NextStep::None;
        // Only the missing points are asked for: with 18 of 30 laid, 12 more will do.
        const NextStep step = stepOnRack(now, INITIAL_MELD - laid.points);
        // With tiles already laid in this turn, drawing is not suggested.
        return step == NextStep::GetTile ? NextStep::None : step;
    }
    const NextStep step = stepOnRack(now, now.wasInitialMeld ? 1 : INITIAL_MELD);
    // Sorting and rearranging hints may also show while others play; these three wait for the
    // player's turn.
    const bool needsTurn = step == NextStep::PutDown || step == NextStep::FirstMeld || step == NextStep::GetTile;
    return needsTurn && !now.isOwnTurn ? NextStep::None : step;
}

}  // namespace tilvora
