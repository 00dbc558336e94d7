#pragma once

#include "game/menus/DropMenu.h"
#include "game/screens/RoomTiles.h"

namespace tilvora {

/// Home, the lobby between two games: the bars, the tiles of the rooms between them, the daily bonus. It listens to the
/// general model for the figures that it shows.
class Screen : public Node {
public:
    Screen();

    /// It is shown again: the tiles grow in, and the figures are read anew.
    void showScreen();
    /// Ends all that it began and leaves the tree; the screen manager forgets it.
    void closeScreen();

    /// What a rebuilt home goes on with.
    struct Countdown {
        double bonusAt = -1;  // by the clock of `time()`; -1 when it is not known
        int inboxAmount = -1;
    };
    Countdown countdown() const;
    void setTimeLeftByLastData(const Countdown& last);

    /// The darkening under the inbox; the bars stay bright.
    void darkenHome(bool isDark);

    // The heights of the bars, of the stage's. Narrow screens have lower ones.
    static double TOP_MENU_SCALE();
    static double BOTTOM_MENU_SCALE();
};

}  // namespace tilvora
