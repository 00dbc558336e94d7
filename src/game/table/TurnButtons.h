#pragma once

#include "base/Events.h"

namespace tilvora {

/// What the player can do now, as the buttons of the action panel show it.
struct TurnButtons {
    enum Main { Idle, GetTile, Done };
    enum PutTiles { Off, Ready, UsedUp };  // used up: the limit of this turn is reached, which a tap explains

    Main main = Idle;
    bool undo = false;
    PutTiles putTiles = Off;
    bool sorts = false;
    bool reshuffle = false;        // offered in the place of Undo
    bool isReshuffleBusy = false;  // asked for, and not answered yet
    bool operator==(const TurnButtons&) const = default;
};
inline constexpr EventType<TurnButtons> TURN_BUTTONS{"turnButtons"};

/// What the buttons follow from.
struct TurnFacts {
    bool canAct = false;                         // it is the player's turn, and they have not ended it
    bool hasLaid = false;                        // tiles of the rack, in this turn
    bool hasMoved = false;                       // any tile to, on or from the table, in this turn
    bool hasTiles = false, hasReadySet = false;  // on the rack
    int setsLeft = 0;                            // that "Put tiles" may still lay
    bool isReshuffleOffered = false, isReshuffleAwaited = false;
};
TurnButtons buttonsFor(const TurnFacts& facts);

/// How many sets "Put tiles" may still lay in a turn.
class PutTilesLimit {
public:
    static constexpr int NO_LIMIT = 100;

    void startTurn() { _used = 0; }
    void use(int sets) { _used += sets; }
    void giveBack() { _used = _used > 0 ? _used - 1 : 0; }

    int left() const { return perTurn() > 0 ? perTurn() - _used : NO_LIMIT; }
    /// As the room catalogue says; 0 is no limit. Beginners have none.
    static int perTurn();

private:
    int _used = 0;
};

}  // namespace tilvora
