#include <ctime>

#include "benchmarks/QuickGame.h"
#include "game/windows/WindowsManager.h"

using namespace tilvora;

/// From the tap on a room to the table, with art that was never drawn before.
FIGURE(enter_first_ms, "ms") {
    return QuickGame().secondsToEnter() * 1000;
}

/// With art from the disk.
FIGURE(enter_ms, "ms") {
    QuickGame game;
    game.secondsToEnter();
    return 1000 * medianSeconds(
                      5, [&] { game.leave(); }, [&] { game.secondsToEnter(); });
}

/// Of one core, while the player thinks: the turn's timer runs, and nothing else happens.
FIGURE(idle_percent, "%") {
    constexpr double SECONDS = 20;
    QuickGame game;
    game.beginTurn();
    const int frames = game.framesDrawn();
    const std::clock_t start = std::clock();
    game.advance(SECONDS);
    if (game.framesDrawn() - frames < SECONDS) throw std::runtime_error("The timer does not move");
    return 100.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / SECONDS;
}

/// A message window, from the call to its first frame.
FIGURE(window_ms, "ms") {
    QuickGame game;
    game.beginTurn();
    return 1000 * medianSeconds(
                      9,
                      [&] {
                          openPopups().closeAll();
                          game.advance(2);
                      },
                      [&] {
                          WindowsManager::i().setupGeneralWindow({.name = "question",
                                                                  .words = {"UI_QuitAlertTitle<br>UI_QuitAlert"},
                                                                  .ok = {{.key = "UI_IdlePopupStayHere"}},
                                                                  .cancel = {{.key = "UI_LeaveRoom"}},
                                                                  .darkness = 0.8});
                          game.untilBuilt("question");
                      });
}
