#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <optional>
#include <stdexcept>

#include "base/TextTools.h"
#include "benchmarks/Figure.h"
#include "benchmarks/Program.h"

using namespace tilvora;

namespace {

namespace fs = std::filesystem;

// A new player takes two gifts and reads two hints on the way.
const std::string TO_HOME = "btnOK,txtClose,btnOK", TO_TABLE = TO_HOME + ",practice,btnGotIt,btnGotIt",
                  END_OF_TURN = ",submit", BACK_HOME = ",menuOpener,leave_room,btn_cancel";

/// Folders for a player and for servers with ports of their own: the usual ones may be taken by a game of yours.
class Place {
public:
    static constexpr int PORT = 7710;

    ~Place() { fs::remove_all(_path); }

    std::string folder(const char* name) const { return _path / name; }

private:
    fs::path _path = fs::temp_directory_path() / ("tilvora-bench" + std::to_string(getpid()));
};

/// The servers, to whom the way takes as long as to real ones. The player begins, and the robots leave it at that.
class Servers {
public:
    explicit Servers(const Place& place)
        : _program("localserver", {place.folder("servers"), "--port", toText(Place::PORT), "--delay", "60",
                                   "--countdown", "2", "--robot-wait", "0", "--robots-do", "nothing", "--deal",
                                   "1,1;3,1;5,1;7,1;9,1;11,1;13,1;14,1;16,1;18,1;20,1;22,1;24,1;26,1"}) {
        _program.awaitLine("Both servers are ready. Ctrl-C ends them.");
    }

private:
    Program _program;
};

/// The game in a window that is seen, after a player has pressed their way through it.
struct Game {
    Game(const Place& place, const std::string& presses)
        : program("tilvora", {"--size", "1280x720", "--language", "en", "port=" + toText(Place::PORT), "--storage",
                              place.folder("player"), "--press", presses}) {
        for (const std::string& name : split(presses)) program.awaitLine("Pressed " + name);
    }

    Program program;
};

double percentAfter(const std::string& presses) {
    const Place place;
    const Servers servers(place);
    const Game game(place, presses);
    sleep(8);  // all that moves has come to rest
    return game.program.percentOfCore();
}

double memoryAfter(const std::string& presses) {
    const Place place;
    const Servers servers(place);
    const Game game(place, presses);
    sleep(15);
    return game.program.ownMemory();
}

/// From the program's start until home can be used: its rooms, or the gift that covers them for a new player.
double millisecondsToHome(bool isKnown) {
    const Place place;
    const Servers servers(place);
    std::optional<Game> game;
    if (isKnown) {
        game.emplace(place, TO_HOME);
        sleep(3);  // the service has heard of the gifts
    }
    return 1000 * medianSeconds(
                      7,
                      [&] {
                          game.reset();
                          if (!isKnown) fs::remove_all(place.folder("player"));
                      },
                      [&] { game.emplace(place, isKnown ? "practice" : "btnOK"); });
}

}  // namespace

// What the game works while nobody touches it, by all its threads and of one core.

FIGURE(rest_table_percent, "%") {
    return percentAfter(TO_TABLE + END_OF_TURN);
}

FIGURE(rest_own_turn_percent, "%") {
    return percentAfter(TO_TABLE);
}

/// With all that lives a little there.
FIGURE(rest_home_percent, "%") {
    return percentAfter(TO_HOME);
}

FIGURE(rest_hidden_percent, "%") {
    const Place place;
    const Servers servers(place);
    const Game game(place, TO_TABLE);
    if (std::system("xdotool search --name Tilvora windowunmap") != 0) throw std::runtime_error("No window is found");
    sleep(8);
    return game.program.percentOfCore();
}

FIGURE(own_table_mb, "MB") {
    return memoryAfter(TO_TABLE);
}

/// After a game.
FIGURE(own_home_mb, "MB") {
    return memoryAfter(TO_TABLE + BACK_HOME);
}

FIGURE(start_known_ms, "ms") {
    return millisecondsToHome(true);
}

FIGURE(start_new_ms, "ms") {
    return millisecondsToHome(false);
}
