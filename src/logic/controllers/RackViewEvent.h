#pragma once

#include "base/Events.h"
#include "logic/rules/RackSort.h"

namespace tilvora {

/// What the player wants with the buttons round the rack. The rack view sends it on itself. Tiles are played with
/// RackController::play and TableController::play.
struct RackViewEvent {
    static constexpr EventType<> MELD_CLICKED{"rackViewMeldClicked"};  // "Done"
    static constexpr EventType<> GET_TILE_CLICKED{"rackViewGetTileClicked"};
    static constexpr EventType<> UNDO_CLICKED{"rackViewUndoClicked"};

    struct Sort {
        Jokers jokers = Jokers::StayAside;  // they complete pairs while the beginner's assist sorts
    };
    static constexpr EventType<Sort> SORT_COLOR_CLICKED{"rackViewSortColorClicked"};
    static constexpr EventType<Sort> SORT_NUMBER_CLICKED{"rackViewSortNumberClicked"};

    struct AutoPlay {
        bool isFree = false;
    };
    static constexpr EventType<AutoPlay> SINGLE_MOVE_CLICKED{"rackViewSingleMoveClicked"};
    static constexpr EventType<AutoPlay> AUTO_MODE_CLICKED{"rackViewAutoModeClicked"};
    static constexpr EventType<> STOP_AUTO_MODE_CLICKED{"rackViewStopAutoModeClicked"};
    static constexpr EventType<> RESHUFFLE_CLICKED{"rackViewReshuffleClicked"};
};

}  // namespace tilvora
