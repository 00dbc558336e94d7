/*
 * Feeds made-up SDL events into the real event queue and checks what comes out at the game's end:
 * touches, activity, drawn frames and purchases. The helpers push one event and turn the loop
 * once, so its effects can be checked on the next line. The last test lets the loop run by itself
 * over a local connection and counts its turns. The tests reach the loop, the app and the stage
 * through global access functions, so a desktop has to exist before a helper is called.
 */
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "base/App.h"
#include "base/Clock.h"
#include "base/Loop.h"
#include "base/Network.h"
#include "base/Time.h"
#include "device/Button.h"
#include "device/Desktop.h"
#include "device/Shapes.h"
#include "device/Touches.h"

// What the window system tells reaches the game.

namespace tilvora {
namespace {

// Fingers come in shares of the window, the mouse below in pixels: in a window of 640 by 360,
// (0.5, 0.5) is the place (320, 180).
void finger(Uint32 type, float x, float y, SDL_FingerID id = 1) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = id;
    event.tfinger.x = x;  // shares of the window
    event.tfinger.y = y;
    SDL_PushEvent(&event);
    loop().turn();
}

/// With the left button, which is down in between.
void mouse(Uint32 type, int x, int y) {
    SDL_Event event{};
    event.type = type;
    // SDL_Event is a union, so the values have to go into the member that belongs to the type.
    if (type == SDL_MOUSEMOTION) {
        event.motion.state = SDL_BUTTON_LMASK;
        event.motion.x = x;
        event.motion.y = y;
    } else {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x;
        event.button.y = y;
    }
    SDL_PushEvent(&event);
    loop().turn();
}

void window(SDL_WindowEventID what) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = static_cast<Uint8>(what);
    SDL_PushEvent(&event);
    loop().turn();
}

// Writes touches down as one line of text, so that a test compares their kind, order and place at
// once. Only "began" has no blank before it, so a test clears the text before each new touch.
struct Log : Owner {
    std::string text;
    void onTouch(const Touch& touch) {
        text += touch.began() ? "began" : touch.moved() ? " moved" : touch.ended() ? " ended" : " cancelled";
        text += " " + std::to_string(int(touch.place.x)) + "," + std::to_string(int(touch.place.y));
    }
};

TEST(Window, FingersTheBackgroundAndTheEnd) {
    Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-window"}, {.width = 640, .height = 360});
    loop().turn();
    const auto pad = std::make_shared<ColourBox>(Size{640, 360});
    Log log;
    pad->onTouch(&log, &Log::onTouch);
    desktop.stage->root()->add(pad);

    finger(SDL_FINGERDOWN, 0.5, 0.5);
    // Neither the landing nor the lifting of finger 2 may show in the log or end the touch of
    // finger 1.
    finger(SDL_FINGERDOWN, 0.1f, 0.1f, 2);  // a second one rests on the screen
    finger(SDL_FINGERMOTION, 0.75, 0.5);
    finger(SDL_FINGERUP, 0.1f, 0.1f, 2);
    finger(SDL_FINGERUP, 0.75, 0.5);
    EXPECT_EQ(log.text, "began 320,180 moved 480,180 ended 480,180");

    log.text.clear();
    mouse(SDL_MOUSEBUTTONDOWN, 320, 180);
    mouse(SDL_MOUSEMOTION, 480, 180);
    mouse(SDL_MOUSEBUTTONUP, 480, 180);
    EXPECT_EQ(log.text, "began 320,180 moved 480,180 ended 480,180");

    log.text.clear();
    finger(SDL_FINGERDOWN, 0.5, 0.5);
    // Minimizing takes the touch away without a finger being lifted, so it is cancelled at its
    // last known place.
    window(SDL_WINDOWEVENT_MINIMIZED);
    EXPECT_EQ(log.text, "began 320,180 cancelled 320,180");
    EXPECT_FALSE(app().isActive());
    const int frames = desktop.stage->framesDrawn();
    // Changes the picture, so that the unchanged frame count comes from the window being out of
    // sight and not from a lack of anything to draw.
    pad->setX(10);
    loop().turn();
    EXPECT_EQ(desktop.stage->framesDrawn(), frames);  // nobody sees it
    desktop.stage->stop();                            // until the game goes on
    // Has to undo the minimizing and the stop() above, and to draw one frame in the same turn.
    window(SDL_WINDOWEVENT_RESTORED);
    EXPECT_TRUE(app().isActive());
    EXPECT_EQ(desktop.stage->framesDrawn(), frames + 1);
    // Nothing has changed since the last frame, yet one more must be drawn.
    window(SDL_WINDOWEVENT_EXPOSED);  // some systems empty the window later
    EXPECT_EQ(desktop.stage->framesDrawn(), frames + 2);

    SDL_Event close{};
    close.type = SDL_QUIT;
    SDL_PushEvent(&close);
    // run() comes back only because the quit event is waiting in the queue; 0 is its result for a
    // normal end.
    EXPECT_EQ(loop().run(), 0);
}

/// Something that costs has come by itself, and a finger taps there 0.7 s later.
TEST(Window, AFingerOnItsWayBuysNothingWhileTheMachineIsBusy) {
    struct Player : Owner {
        void onBuy() { ++bought; }
        int bought = 0;
    };
    const struct {
        const char* name;
        bool isBusy;
        int bought;
    } cases[] = {{"the player has looked at it", false, 1}, {"the game could show or hear nothing since", true, 0}};
    for (const auto& c : cases) {
        // A new desktop for each case, so that no touch or time of the one before counts.
        const ScriptedDesktop desktop(WindowOptions{.width = 640, .height = 360});
        desktop.clock().advance(5);
        Player player;
        const auto offer = std::make_shared<Button>(Callback<>(&player, &Player::onBuy), ButtonOptions{.costs = true});
        offer->add(std::make_shared<ColourBox>(Size{640, 360}));
        stage().root()->add(offer);
        // Reports the offer as something new under the finger; the time before a tap may buy is
        // judged from here.
        touch().changed(*offer);
        loop().turn();
        // 0.7 s go by in both cases. Only the way they pass differs, so the time alone cannot
        // decide whether the tap buys.
        c.isBusy ? desktop.clock().hang(0.7) : desktop.clock().advance(0.7);
        // With null for the event, SDL waits without taking anything out of the queue.
        SDL_WaitEventTimeout(nullptr, 1);  // the loop has slept before
        finger(SDL_FINGERDOWN, 0.5, 0.5);
        finger(SDL_FINGERUP, 0.5, 0.5);
        EXPECT_EQ(player.bought, c.bought) << c.name;
    }
}

// The server speaks after 0.3 s, and the client's data callback ends the loop. A loop that woke up
// every millisecond to look at the connection would make about 300 turns by then. The limit of 50
// leaves room for the turns that connecting takes.
TEST(Window, AnOpenConnectionDoesNotDisturbTheSleepUntilSomethingArrives) {
    const Desktop desktop({.storageDirectory = testing::TempDir() + "tilvora-sleep"}, {.width = 640, .height = 360});
    struct Turns final : LoopPart {
        void turn() override { ++count; }
        int count = 0;
    } turns;
    struct Server final : ConnectionHandler, Owner {
        explicit Server(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {
            time().after(0.3, this, &Server::speak);
        }
        void onData(std::string_view) override {}
        void speak() { peer->write("Hello"); }
        std::shared_ptr<Peer> peer;
    };
    // Port 0 lets the system pick a free one, which the client then asks for through port->port().
    const auto port = Network::current().listen(0, [](auto peer) { return std::make_unique<Server>(peer); });
    const auto nothing = [] {};
    const auto stream = Network::current().connect(
        {.host = "127.0.0.1", .port = port->port()},
        {.connected = nothing, .data = [](std::string_view) { loop().quit(); }, .closed = nothing, .failed = nothing});
    loop().join(Phase::End, &turns);
    loop().run();
    // The loop holds the address of a local object, so it is taken out before that object ends.
    loop().leave(&turns);
    EXPECT_LT(turns.count, 50);
}

}  // namespace
}  // namespace tilvora
