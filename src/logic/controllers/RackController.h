#pragma once

#include "logic/controllers/RackViewEvent.h"
#include "logic/rules/Move.h"

namespace tilvora {

/// What the player does at the rack: arranging tiles, ending the turn, and the helps that cost coins.
class RackController : public Owner {
public:
    /// Carries out the wishes of this view from now on.
    void setView(EventSource& view);

    /// Tiles were dropped on the rack, from the rack or from the table.
    void play(const Move& move);

private:
    void onMeld();
    void onGetTile();
    void onUndo();
    void onSortColor(RackViewEvent::Sort& sort);
    void onSortNumber(RackViewEvent::Sort& sort);
    void onSingleMove(RackViewEvent::AutoPlay& wish);
    void onAutoMode(RackViewEvent::AutoPlay& wish);
    void onStopAutoMode();
    void onReshuffle();
};

}  // namespace tilvora
