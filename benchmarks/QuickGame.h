#pragma once

#include <memory>
#include <stdexcept>

#include "base/Clock.h"
#include "base/Single.h"
#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "framework/ScreenState.h"
#include "game/start/Tilvora.h"
#include "game/windows/GeneralView.h"
#include "localserver/Servers.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

/// The whole game and both servers, in a window that nobody sees and as fast as they can.
class QuickGame {
public:
    QuickGame() { until(ScreenState::atHome); }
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
        until(ScreenState::atHome);
        _desktop.clock().advance(5);
    }
    void beginTurn() {
        secondsToEnter();
        until([] { return models().game.isGameProgressStatus() && models().game.isSelfTurn(); });
        _desktop.clock().advance(5);  // all tiles have landed
    }
    /// To the first frame in which that window is seen.
    void untilBuilt(const char* window) {
        while (true) {
            const auto popup = openPopups().find(window);
            if (!popup) throw std::runtime_error("It does not open");
            if (popup->isBuilt()) break;
            _desktop.clock().advance(0.001);
        }
        _desktop.stage->drawNow();
    }
    /// To the first frame with that node.
    void untilThere(const char* node) {
        while (!stage().find(node)) _desktop.clock().advance(0.001);
        _desktop.stage->drawNow();
    }
    void advance(double seconds) { _desktop.clock().advance(seconds); }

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

}  // namespace tilvora
