#include "device/Outside.h"

#include <SDL.h>

#include <algorithm>
#include <memory>

#include "base/Background.h"
#include "base/TextTools.h"

#ifdef __linux__
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace tilvora {

namespace {

#ifdef __linux__

/// Runs a program, without a shell, and answers whether it did its work. One that still runs after 2 s has opened.
bool run(std::vector<std::string> command) {
    constexpr int TENTHS = 20;
    std::vector<char*> arguments;
    for (std::string& part : command) arguments.push_back(part.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return false;
    int status = 0;
    for (int i = 0; i < TENTHS; ++i) {
        if (waitpid(process, &status, WNOHANG) == process) return WIFEXITED(status) && WEXITSTATUS(status) == 0;
        usleep(100'000);
    }
    return true;
}

void start(const std::vector<std::string>& command, const Callback<bool>& done = {}) {
    const auto isDone = std::make_shared<bool>(false);
    Background::current().start({[command, isDone] { *isDone = run(command); }, [done, isDone] { done(*isDone); }});
}

#endif

}  // namespace

void Outside::open(const std::string& address, const Callback<bool>& done) {
    const std::string scheme = toLower(address.substr(0, address.find(':')));
    const bool isKnown = scheme == "http" || scheme == "https" || scheme == "mailto" || scheme == "sms";
    const bool isClean = std::ranges::none_of(address, [](unsigned char c) { return c <= ' ' || c == 127; });
    if (isKnown && isClean) return hand(address, done);
    done(false);
}

void SystemOutside::hand(const std::string& address, const Callback<bool>& done) {
#ifdef __linux__
    // The window library says that an address was opened even when no program took it.
    start({"xdg-open", address}, done);
#else
    done(SDL_OpenURL(address.c_str()) == 0);
#endif
}

bool SystemOutside::copy(const std::string& text) {
    return SDL_SetClipboardText(text.c_str()) == 0;
}

}  // namespace tilvora
