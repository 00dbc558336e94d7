#pragma once

#include "game/page/VideoSlotManager.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

/// The slot machine's place beside a table, for builds that have one. It opens by itself in the turn that the
/// configuration names, or when the slot service wants it, and it ends with the table.
class SlotHost : public Owner, public Single<SlotHost> {
public:
    SlotHost();

    /// Brings the machine to the table where the player is, once.
    void loadSlot(const SlotRecord& record = {});

private:
    void onTable();
    void onGameStart();
    void onTurn(RackModelEvent::TurnPassed& turn);
    void tellRound();
    /// Every so many days, and not in rooms without adverts.
    void autoOpenSlotIfNeeded();
    void endSlot();

    void onOpen();
    void onSettings();
    void onNoCredits();
    void onAlive();
    void onCharge(VideoSlotEvent::Charge& charge);
    void onBalance(VideoSlotEvent::Balance& balance);

    std::string _askedFor;        // the player whose state the slot service has been asked for
    bool _wasAutoOpened = false;  // in this run
};

}  // namespace tilvora
