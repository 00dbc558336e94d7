#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/Loop.h"
#include "base/Platform.h"
#include "localserver/Servers.h"

namespace {

using namespace tilvora;
using namespace tilvora::localserver;

constexpr const char* USAGE =
    "localserver [FOLDER]\n"
    "  Both servers of the game on this machine, for playing without the network and for development.\n"
    "  Players and rooms are kept in FOLDER, or where the game keeps its own.\n"
    "  The ports are those of the packaged configuration: 7700 for games, 7701 and 7702 for everything else.";

int serve(const std::string& folder) {
    const Platform platform({.storageDirectory = folder});
    const auto console = [](const std::string& line) {
        std::puts(line.c_str());
        std::fflush(stdout);
    };
    const Servers servers({.robots = 2}, console);
    console("Both servers are ready. Ctrl-C ends them.");
    return loop().run();
}

}  // namespace

int main(int count, char** words) {
    const std::string folder = count > 1 ? words[1] : "";
    if (count > 2 || folder.starts_with('-')) {
        std::puts(USAGE);
        return 2;
    }
    try {
        return serve(folder);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
