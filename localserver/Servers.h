#pragma once

#include <memory>

#include "localserver/Accounts.h"
#include "localserver/LocalKeys.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"
#include "localserver/game/GameServer.h"

namespace tilvora::localserver {

/// Both servers, at the ports and with the account that the packaged configuration names.
struct Servers {
    using Console = std::function<void(const std::string&)>;
    explicit Servers(
        const HouseRules& rules = {.robots = 2}, const Console& console = [](const std::string&) {})
        : community(accounts, rooms,
                    {.user = "client",
                     .password = "on-this-machine",
                     .key = communityKey(),
                     .places = {.gamePort = 7700, .communityPort = 7701},
                     .console = console}),
          games(accounts, rooms, {.key = routerKey(), .rules = rules, .robots = houseRobots(), .console = console}) {}

    Accounts accounts;
    Rooms rooms;
    CommunityServer community;
    GameServer games;
    // A server without its port is down.
    std::unique_ptr<Network::Listening> gamePort = Network::current().listen(7700, games.server());
    std::unique_ptr<Network::Listening> first = Network::current().listen(7701, community.server());
    std::unique_ptr<Network::Listening> second = Network::current().listen(7702, community.server());
};

}  // namespace tilvora::localserver
