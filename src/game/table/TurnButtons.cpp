#include "game/table/TurnButtons.h"

#include "framework/RoomTypesManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

TurnButtons buttonsFor(const TurnFacts& facts) {
    TurnButtons buttons{.sorts = facts.hasTiles,
                        .reshuffle = facts.isReshuffleOffered || facts.isReshuffleAwaited,
                        .isReshuffleBusy = facts.isReshuffleAwaited};
    // A player who lays tiles while the new rack is on its way would pay for it and not get it.
    if (!facts.canAct || facts.isReshuffleAwaited) return buttons;
    buttons.main = facts.hasLaid ? TurnButtons::Done : TurnButtons::GetTile;
    buttons.undo = facts.hasLaid || facts.hasMoved;
    if (facts.hasReadySet) buttons.putTiles = facts.setsLeft > 0 ? TurnButtons::Ready : TurnButtons::UsedUp;
    return buttons;
}

int PutTilesLimit::perTurn() {
    constexpr int BEGINNER = 3;  // skill levels below have no limit
    return models().game.account.level.skill < BEGINNER ? 0 : RoomTypesManager::instance().mobile().autoMeldLimitSets;
}

}  // namespace tilvora
