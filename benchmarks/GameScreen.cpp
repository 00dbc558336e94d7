#include <GLES3/gl3.h>

#include <cstdlib>
#include <ctime>

#include "benchmarks/QuickGame.h"
#include "game/lookbook/Gallery.h"
#include "game/screens/ScreenManager.h"
#include "game/windows/WindowsManager.h"

using namespace tilvora;

namespace {

double threadSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + 1e-9 * static_cast<double>(now.tv_nsec);
}

}  // namespace

/// From the tap on a room to the table, with art that was never drawn before.
FIGURE(enter_first_ms, "ms") {
    return QuickGame().secondsToEnter() * 1000;
}

/// With art from the disk.
FIGURE(enter_ms, "ms") {
    QuickGame game;
    game.secondsToEnter();
    return 1000 * medianSeconds(5, [&] { game.leave(); }, [&] { game.secondsToEnter(); });
}

/// A message window, from the call to its first frame: what the game's own thread works for it.
FIGURE(window_ms, "ms") {
    QuickGame game;
    game.beginTurn();
    std::vector<double> times;
    for (int i = 0; i < 15; ++i) {
        openPopups().closeAll();
        game.advance(2);
        const double start = threadSeconds();
        WindowsManager::i().setupGeneralWindow({.name = "question",
                                                .words = {"UI_QuitAlertTitle<br>UI_QuitAlert"},
                                                .ok = {{.key = "UI_IdlePopupStayHere"}},
                                                .cancel = {{.key = "UI_LeaveRoom"}},
                                                .darkness = 0.8});
        game.untilBuilt("question");
        times.push_back(threadSeconds() - start);
    }
    std::ranges::nth_element(times, times.begin() + 7);
    return 1000 * times[7];
}

/// Home with art from the disk, from the logic's word to its first frame.
FIGURE(home_screen_ms, "ms") {
    QuickGame game;
    std::vector<double> times;
    for (int i = 0; i < 9; ++i) {
        ScreenManager::i().destroy();
        game.advance(1);
        const double start = threadSeconds();
        ScreenManager::i().updateScreen(ScreenState::SCREEN_HOME);
        game.untilThere("menu_item_0");
        times.push_back(threadSeconds() - start);
    }
    std::ranges::nth_element(times, times.begin() + 4);
    return 1000 * times[4];
}

/// Pictures of the winner's window, with its petals all over the stage, that one core draws in a second of its work.
FIGURE(prize_pictures, "/s") {
    setenv("LP_NUM_THREADS", "1", 1);  // as on a phone that draws with the processor
    constexpr int EACH_SECOND = 30, SECONDS = 6;
    QuickGame game;
    game.beginTurn();
    openExhibit("winner");
    const std::clock_t start = std::clock();
    for (int i = 0; i < EACH_SECOND * SECONDS; ++i) {
        game.advance(1.0 / EACH_SECOND);
        stage().drawNow();
        glFinish();
    }
    return EACH_SECOND * SECONDS / (static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}
