#include "logic/rules/NextStep.h"

#include <algorithm>

#include "logic/rules/Dealer.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/RackSort.h"
#include "logic/rules/Sets.h"

namespace tilvora {

namespace {

RackSort byNumber(const Matrix& rack) {
    return sortByNumber(rack, Jokers::CompletePairs);
}

Matrix withoutReadySets(const Matrix& rack) {
    Matrix rest = rack;
    std::vector<Sequence> sequences;
    scan(rack, sequences);
    for (const Sequence& sequence : sequences) {
        if (!sequence.check.isValid()) continue;
        for (Cell cell = sequence.first; rest.removeFrom(cell).isThere();) ++cell.column;
    }
    return rest;
}

/// Runs and groups may be enough only together, and each sort finds one kind: that is put down first.
NextStep stepToBoth(const Matrix& rack, int enough) {
    const auto isEnough = [=](const Matrix& sorted) {
        const Matrix rest = withoutReadySets(sorted);
        return readySets(sorted).points + std::max(sortByColor(rest).score, byNumber(rest).score) >= enough;
    };
    if (isEnough(rack)) return NextStep::PutDown;
    if (isEnough(sortByColor(rack).rack)) return NextStep::SortByColour;
    return isEnough(byNumber(rack).rack) ? NextStep::SortByNumber : NextStep::GetTile;
}

/// `enough` points make a move.
NextStep stepOnRack(const Situation& now, int enough) {
    if (now.rack.tiles().empty()) return NextStep::None;  // the game is won
    if (readySets(now.rack).points >= enough) return now.wasInitialMeld ? NextStep::PutDown : NextStep::FirstMeld;
    if (sortByColor(now.rack).score >= enough) return NextStep::SortByColour;
    if (byNumber(now.rack).score >= enough) return NextStep::SortByNumber;
    if (!now.wasInitialMeld) return stepToBoth(now.rack, enough);
    return now.knowsRearranging ? NextStep::None : NextStep::Rearrange;
}

}  // namespace

bool holdsSet(const Matrix& rack) {
    return sortByColor(rack).score > 0 || byNumber(rack).score > 0;
}

NextStep nextStep(const Situation& now) {
    if (!now.knowsGoal && now.rack.tiles().size() == RACK_SIZE) return NextStep::Goal;
    if (now.isOwnTurn && now.hasLaid) {
        if (now.wasInitialMeld) return NextStep::None;
        const InitialMeld laid = checkInitialMeld(now.table, now.startingTiles);
        if (laid.result == InitialMeld::Fine) return NextStep::Done;
        if (laid.result != InitialMeld::TooFew) return NextStep::None;
        const NextStep step = stepOnRack(now, INITIAL_MELD - laid.points);
        return step == NextStep::GetTile ? NextStep::None : step;
    }
    const NextStep step = stepOnRack(now, now.wasInitialMeld ? 1 : INITIAL_MELD);
    const bool needsTurn = step == NextStep::PutDown || step == NextStep::FirstMeld || step == NextStep::GetTile;
    return needsTurn && !now.isOwnTurn ? NextStep::None : step;
}

}  // namespace tilvora
