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

    /// What a rebuilt home goes on with. Hours are -1 without a countdown.
    struct Countdown {
        int hrs = -1, min = -1, sec = -1;
        int inboxAmount = -1;
    };
    Countdown countdown() const;
    void setTimeLeftByLastData(const Countdown& last);

    /// The darkening under the inbox; the bars stay bright.
    void darkenHome(bool isDark);

    static inline double TOP_MENU_SCALE = 0.158;      // of the stage's height
    static inline double BOTTOM_MENU_SCALE = 0.1736;
};

}  // namespace tilvora
