#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "base/Device.h"
#include "benchmarks/Figure.h"
#include "device/Touches.h"
#include "tests/game/FingerPlayer.h"

using namespace tilvora;

namespace {

struct Screen {
    Size size;
    double inches;
    bool hasMouse = false;
};
/// A desktop, a phone and a tablet.
constexpr Screen SCREENS[] = {{{1280, 720}, 15, true}, {{2400, 1080}, 5.5}, {{2048, 1536}, 9.7}};

/// Whoever has it lays all of it in their first turn.
std::vector<Tile> winningRack() {
    std::vector<Tile> rack;
    for (int number = 1; number <= 7; ++number) rack.insert(rack.end(), {tileOf(0, number), tileOf(1, number)});
    return rack;
}

/// Somebody who knows the way: they see a thing, and tap its middle a moment later.
class Regular : public FingerPlayer {
public:
    Regular(const Screen& screen, double pause)
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 600, .robots = 1, .racks = {winningRack()}},
                        .width = screen.size.width,
                        .height = screen.size.height}),
          _pause(pause) {
        finger().isMouse = screen.hasMouse;
        device().dotsPerInch = std::hypot(screen.size.width, screen.size.height) / screen.inches;
        readsInbox = true;
    }

    /// Two games, and what lies around them. Nothing that is tapped costs something at once.
    void playEvening() {
        goHome();
        takeBonus();
        see("inbox/close");
        tap("inbox/close");
        tap("rooms");

        seeTurn();
        tap("chatIcon");
        tap("emoji_close");
        tap("menuOpener");  // in the same corner
        tap("settings");
        see("settings/close");
        tap("settings/close");
        tap("chatIcon");
        tap("emoji_close");
        tap("submit");  // it draws a tile

        seeTurn();
        tap("chatIcon");
        tap("word_good_luck");
        tap("submit");

        seeTurn();  // as it begins, phones enlarge the table and close the menu
        tap("menuOpener");
        tap("leave_room");
        wait(1);
        finger().tap("quitPopup/btn_cancel");  // it costs the game
        see("button_menu");
        tap("button_menu");
        tap("settings");
        see("settings/close");
        tap("settings/close");
        see("inbox/close");
        tap("inbox/close");
        tap("rooms");

        seeTurn();
        takeTurn();
        see("resultsWindow/btn_cancel");
        tap("resultsWindow/btn_cancel");
        see("rooms");
        tap("rooms");
    }

    int taps = 0, heard = 0;

private:
    /// Until it has come by itself.
    void see(const std::string& name) {
        constexpr double LONGEST = 60, STEP = 0.01;  // seconds
        for (double waited = 0; !canPress(name); waited += STEP) {
            if (waited > LONGEST) throw std::runtime_error("There is no " + name);
            wait(STEP);
        }
    }
    void seeTurn() {
        wait(3);  // the last one is over
        if (!waitForTurn()) throw std::runtime_error("There is no game");
        wait(3);  // all tiles have landed
        if (!canPress("exit")) return;
        finger().tap("exit");  // phones enlarge the table
        wait(2);
    }
    void tap(const std::string& name) {
        wait(_pause);
        ++taps;
        if (press(name)) {
            ++heard;
            return;
        }
        std::fprintf(stderr, "%s is not heard after %g s at %g x %g\n", name.c_str(), _pause, stage().width(),
                     stage().height());
        finger().tap(name);  // the evening goes on
    }
    bool press(const std::string& name) {
        constexpr double TAP = 0.08;  // seconds
        if (!canPress(name)) return false;
        const Point place = TestFinger::reachable(name);
        const double before = touch().lastPress();
        touch().down(place, finger().isMouse);
        wait(TAP);
        touch().up(place);
        return touch().lastPress() != before || !canPress(name);  // words of the chat are no buttons, but go
    }

    double _pause;
};

double percentHeard(std::initializer_list<double> pauses) {
    int taps = 0, heard = 0;
    for (const Screen& screen : SCREENS) {
        for (const double pause : pauses) {
            Regular player(screen, pause);
            player.playEvening();
            taps += player.taps;
            heard += player.heard;
        }
    }
    return 100.0 * heard / taps;
}

}  // namespace

/// Of what comes by itself nobody sees so soon what it is.
FIGURE(taps_heard_150ms, "%") {
    return percentHeard({0.15});
}

/// Here every tap counts, also after 500 and 800 ms.
FIGURE(taps_heard_300ms, "%") {
    return percentHeard({0.3, 0.5, 0.8});
}
