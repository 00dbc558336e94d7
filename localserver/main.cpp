#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/Loop.h"
#include "base/Platform.h"
#include "localserver/Accounts.h"
#include "localserver/LocalKeys.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"
#include "localserver/game/GameServer.h"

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
    Accounts accounts;
    Rooms rooms;
    const auto console = [](const std::string& line) {
        std::puts(line.c_str());
        std::fflush(stdout);
    };
    CommunityServer community(accounts, rooms,
                              {.user = "client",
                               .password = "on-this-machine",
                               .key = communityKey(),
                               .places = {.gamePort = 7700, .communityPort = 7701},
                               .console = console});
    GameServer games(accounts, rooms,
                     {.key = routerKey(), .rules = {.robots = 2}, .robots = houseRobots(), .console = console});
    const auto first = Network::current().listen(7701, community.server());
    const auto second = Network::current().listen(7702, community.server());
    const auto third = Network::current().listen(7700, games.server());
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
