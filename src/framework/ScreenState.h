#pragma once

#include <string>

#include "framework/LastGame.h"

namespace tilvora {

/// What nearly everyone reads: the screen that is shown, whether the app is in the background, and when the player was
/// last seen in a game. Only the general model changes the screen, only the session layer the background flags.
class ScreenState {
public:
    static constexpr const char* SCREEN_HOME = "home";
    static constexpr const char* SCREEN_GAME = "game";

    // Whether the player is away, `isBG()` tells. One flag alone is for the moments in which they differ.
    static inline bool isBackground = false;     // from when all know of the absence until they hear of the return
    static inline bool isBackground_UI = false;  // from the absence's first moment until the window is back
    /// The game has opened a window of the device, which covers it: the player is not away meanwhile.
    static inline bool isCovered = false;
    static inline bool isPWFmode = false;  // in the room where one plays with friends

    /// Models, popups and texture work rest while this is true.
    static bool isBG() { return isBackground || isBackground_UI; }

    /// "init", "home" or "game"; "" before the first.
    static const std::string& currentScreen() { return _screen; }
    static void updateScreen(const std::string& screen);
    static bool atHome() { return _screen == SCREEN_HOME; }
    static bool inGame() { return _screen == SCREEN_GAME; }

    // The last presence in a game survives a restart, so that an open game can be found again.
    static void markLastInGamePresence();
    static void resetLastInGamePresence();
    /// What is marked from now on is this player's. What was marked before stays with the one before.
    static void retrieveLastInGamePresenceInTheLast(const std::string& player);
    static bool wasLastInGamePresenceInTheLast(int seconds = 180);
    /// The game in which the player has melded, as long as they may come back to it; else 0.
    static int meldedIn() { return _lastGame.meldedIn; }
    static void noteMeld(int gameID);

    /// As at the start of the program; for tests that start a fresh client.
    static void reset();

private:
    static inline std::string _screen;
    static inline std::string _player;  // whose last game it is
    static inline LastGame _lastGame;
};

}  // namespace tilvora
