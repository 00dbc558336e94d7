#include <ctime>
#include <stdexcept>

#include "base/Clock.h"
#include "base/Random.h"
#include "base/Single.h"
#include "base/Time.h"
#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "framework/ScreenState.h"
#include "game/screens/GeneralView.h"
#include "game/start/Tilvora.h"
#include "localserver/Servers.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

using namespace tilvora;

namespace {

/// The whole game and both servers, in a window that nobody sees and as fast as they can.
class QuickGame {
public:
    QuickGame() {
        until([] { return ScreenState::currentScreen() == ScreenState::SCREEN_HOME; });
    }
    ~QuickGame() {
        _game.reset();
        Singles::takeDown();
        ScreenState::reset();
    }

    /// From the tap on a room to a table with a seat; waits take no time here.
    double secondsToEnter() {
        const auto start = std::chrono::steady_clock::now();
        generalView().navigatorClicked("practice", 1);
        until([] { return ScreenState::inGame() && models().table.isSelfPlayer(); });
        _desktop.stage->drawNow();
        return secondsSince(start);
    }
    void leave() {
        logic().home.goingHome1();
        until([] { return ScreenState::currentScreen() == ScreenState::SCREEN_HOME; });
        _desktop.clock().advance(5);
    }
    void beginTurn() {
        secondsToEnter();
        until([] { return models().game.isGameProgressStatus() && models().game.isSelfTurn(); });
        _desktop.clock().advance(5);  // all tiles have landed
    }
    void advance(double seconds) { _desktop.clock().advance(seconds); }
    int framesDrawn() const { return dynamic_cast<const WindowStage&>(*_desktop.stage).framesDrawn(); }

private:
    template <class Is>
    void until(Is isThere) {
        constexpr double LONGEST = 120, STEP = 0.05;  // seconds
        for (double waited = 0; !isThere(); waited += STEP) {
            if (waited > LONGEST) throw std::runtime_error("It does not come");
            _desktop.clock().advance(STEP);
        }
    }

    ScriptedDesktop _desktop{hiddenWindow()};
    localserver::Servers _servers{{.countdown = 2, .robotPause = 1, .robots = 2, .seed = 7}};
    std::unique_ptr<Tilvora> _game = std::make_unique<Tilvora>();
};

}  // namespace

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
