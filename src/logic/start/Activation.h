#pragma once

#include "base/Owner.h"
#include "base/Single.h"

namespace tilvora {

/// What happens when the app goes to the background and comes back. A player who leaves a game for more than 150 s is
/// logged out of it; before that the game goes on at the return. A game that another device may have taken over is left
/// to it.
class Activation : public Owner, public Single<Activation> {
public:
    static constexpr double BACKGROUND_LIMIT = 150;  // seconds on the game screen

    Activation();

private:
    // Until the session has started only the two flags of ScreenState follow.
    void onAppDeactivate();
    void onAppActivate();
    /// Some days later, that there are gifts to collect.
    void remind();
    void onExit();
    /// The player has 150 s from now on.
    void limitAbsence();
    void onGame();
    /// An answer shows that no other device goes on with the game.
    void testLine();
    void onBackgroundLimit();
    void onAppActivate_FINAL();
    void goHome();
    void showWinnings();
    void resetModels();

    bool _wasActivated = false;
};

}  // namespace tilvora
