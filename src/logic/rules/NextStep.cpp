#include "logic/rules/NextStep.h"

#include "logic/rules/Dealer.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/RackSort.h"
#include "logic/rules/Sets.h"

namespace tilvora {

namespace {

/// With a rack from which nothing was laid in this turn.
NextStep stepOnRack(const Situation& now) {
    if (now.rack.tiles().empty()) return NextStep::None;  // the game is won
    const int enough = now.wasInitialMeld ? 1 : INITIAL_MELD;
    if (readySets(now.rack).points >= enough) return now.wasInitialMeld ? NextStep::PutDown : NextStep::FirstMeld;
    if (sortByColor(now.rack).score >= enough) return NextStep::SortByColour;
    if (sortByNumber(now.rack, Jokers::CompletePairs).score >= enough) return NextStep::SortByNumber;
    if (!now.wasInitialMeld) return NextStep::GetTile;
    return now.knowsRearranging ? NextStep::None : NextStep::Rearrange;
}

}  // namespace

NextStep nextStep(const Situation& now) {
    if (!now.knowsGoal && now.rack.tiles().size() == RACK_SIZE) return NextStep::Goal;
    if (now.isOwnTurn && now.hasLaid) {
        const bool isReady =
            !now.wasInitialMeld && checkInitialMeld(now.table, now.startingTiles).result == InitialMeld::Fine;
        return isReady ? NextStep::Done : NextStep::None;
    }
    const NextStep step = stepOnRack(now);
    const bool needsTurn = step == NextStep::PutDown || step == NextStep::FirstMeld || step == NextStep::GetTile;
    return needsTurn && !now.isOwnTurn ? NextStep::None : step;
}

}  // namespace tilvora
