#pragma once

#include <memory>

#include "base/LocalServers.h"
#include "localserver/Accounts.h"
#include "localserver/FarServer.h"
#include "localserver/LocalKeys.h"
#include "localserver/Rooms.h"
#include "localserver/community/CommunityServer.h"
#include "localserver/game/GameServer.h"

namespace tilvora::localserver {

/// Where both servers are found. The packaged configuration names these ports.
struct Whereabouts {
    int port = LocalServers::PORT;  // for games; the next two are for everything else
    double delay = 0;               // seconds that each answer comes later
    uint16_t at(int offset) const { return static_cast<uint16_t>(port + offset); }
};

/// Both servers, with the account that the packaged configuration names.
struct Servers {
    using Console = std::function<void(const std::string&)>;
    explicit Servers(
        const HouseRules& rules = {.robots = 2}, const Console& console = [](const std::string&) {},
        const Whereabouts& here = {})
        : gamePort(listen(here, 0, games)),
          first(listen(here, 1, community)),
          second(listen(here, 2, community)),
          community(accounts, rooms,
                    {.user = "client",
                     .password = "on-this-machine",
                     .key = communityKey(),
                     .places = {.gamePort = here.at(0), .communityPort = here.at(1)},
                     .sellsRobots = rules.sellsRobots,
                     .console = console}),
          games(accounts, rooms, {.key = routerKey(), .rules = rules, .robots = houseRobots(), .console = console}) {}

    // A server without its port is down. The ports are taken first: games that find all of them taken wait for the
    // disk, from which the players are read next.
    std::unique_ptr<Network::Listening> gamePort, first, second;
    Accounts accounts;
    Rooms rooms;
    CommunityServer community;
    GameServer games;

private:
    /// Somebody is let in only by the loop, which runs while `half` is there.
    static std::unique_ptr<Network::Listening> listen(const Whereabouts& here, int offset, auto& half) {
        const Server server = [&half](std::shared_ptr<Peer> peer) { return half.server()(std::move(peer)); };
        return Network::current().listen(here.at(offset), farServer(server, here.delay));
    }
};

}  // namespace tilvora::localserver
