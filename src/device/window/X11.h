#pragma once

struct SDL_Window;

namespace tilvora {

// What the window library leaves to us where a window stands on an X server. Elsewhere both do nothing.

/// An X server may go before the game, as at a logout. Its library would then end the program by exit(), in each thread
/// that hears of it. That takes down what the others still use, and crashes with two threads in it.
void endWhenDisplayGoes();

/// Brings the window to the front because the player has asked for it elsewhere, such as by a click on a notice, and
/// the player to its workspace; false without an X server. The window library names the time of the last touch in this
/// window, and desktops refuse one that is older than the last touch in another. It also waits until the window shows,
/// which one on another workspace never does: the whole game would stand still.
bool activateForPlayer(SDL_Window* window);

}  // namespace tilvora
