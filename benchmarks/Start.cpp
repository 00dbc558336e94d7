/*
 * Measures three parts of a start: the first picture, the loading of the resources and the login.
 * For the first picture, the game and a bare SDL window each run in a forked child, timed from
 * before the fork until the child has ended. The other two run client and servers in this process,
 * on a clock that moves only when it is advanced, and take the client's shared objects down by
 * endClient.
 */
#include <GLES3/gl3.h>
#include <SDL.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "base/Clock.h"
#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "game/start/Splash.h"
#include "game/start/Tilvora.h"
#include "localserver/Servers.h"
#include "logic/manager/LogicManager.h"
#include "logic/session/BasicSessionManager.h"

using namespace tilvora;

namespace {

// The path is set before the constructor's body uses it. The children leave by _exit, which runs
// no destructors, so the folder stays until the parent removes it.
struct Folder {
    Folder() { std::filesystem::create_directories(path); }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string path = std::filesystem::temp_directory_path() / ("tilvora-bench" + std::to_string(getpid()));
};

void endClient() {
    Singles::takeDown();
    ScreenState::reset();
}

/// The least that shows something.
void showEmptyWindow() {
    // Called for its effect alone: the window below is made by SDL directly, not from these
    // options.
    hiddenWindow();
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    // SDL needs the attributes before the window is created.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 1280, 720, SDL_WINDOW_OPENGL);
    const SDL_GLContext context = SDL_GL_CreateContext(window);
    glClear(GL_COLOR_BUFFER_BIT);
    SDL_GL_SwapWindow(window);
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

/// In a process of its own, as at a real start.
template <class Work>
double secondsOfItsOwn(Work work) {
    const auto start = std::chrono::steady_clock::now();
    const pid_t child = fork();
    if (child == 0) {
        work();
        // Ends the child without running the exit handlers and static destructors it has copied
        // from the parent.
        _exit(0);
    }
    int code = 0;
    waitpid(child, &code, 0);
    // The raw status is 0 only after a normal exit with code 0, so a child ended by a signal
    // counts as failed too.
    if (code != 0) throw std::runtime_error("A start failed");
    return secondsSince(start);
}

void showSplash(const std::string& storage) {
    WindowOptions window = hiddenWindow();
    window.meanwhile = Splash::drawAhead;
    Desktop desktop({.storageDirectory = storage}, window);
    Tilvora game;
    loop().turn();
    desktop.stage->drawNow();
    // Leaves before game and desktop are destroyed, so that taking them down is not part of the
    // time.
    _exit(0);
}

}  // namespace

/// From nothing to the splash, beside an empty window: in turn, so that both find the machine as busy.
FIGURE(first_picture_ratio, "x") {
    const Folder folder;
    std::vector<double> ratios;
    for (int i = 0; i < 15; ++i)
        ratios.push_back(secondsOfItsOwn([&] { showSplash(folder.path); }) / secondsOfItsOwn(showEmptyWindow));
    std::ranges::sort(ratios);
    // The eighth of 15 sorted ratios, the median, which a few disturbed runs hardly move.
    return ratios[ratios.size() / 2];
}

/// The start's documents, from the first to the last.
FIGURE(resources_ms, "ms") {
    const ScriptedPlatform platform;
    const localserver::Servers servers;
    return medianSeconds(11, endClient,
                         [&] {
                             BasicResourceManager::instance().init();
                             platform.clock().advance(0.1);
                             // Without this check, a load that brought nothing would count as a
                             // fast one.
                             if (BasicResourceManager::instance().restURL().empty())
                                 throw std::runtime_error("Nothing came");
                         }) *
           1000;
}

/// A new guest with key and registration, or a known one; both sides of it.
FIGURE(login_ms, "ms") {
    ScriptedDesktop desktop;
    const localserver::Servers servers;
    BasicResourceManager::instance().init();
    logic().init();
    desktop.clock().advance(1);
    const double seconds = medianSeconds(
        1, [] {},
        [&] {
            BasicSessionManager::instance().initUser();
            desktop.clock().advance(0.1);
        });
    // Read before endClient takes down what logic() answers from; the exception waits until that
    // is done.
    const bool isKnown = !logic().membershipID.empty();
    endClient();
    if (!isKnown) throw std::runtime_error("Nobody logged in");
    return seconds * 1000;
}
