#pragma once

#include <cstdint>

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

/// Where a client finds the two servers.
struct Places {
    std::string environment = "1";
    std::string host = "127.0.0.1";
    uint16_t gamePort = 0, communityPort = 0;
};

/// Where the picture of a guest is found, as their record has it: one of some drawn faces.
std::string faceOf(int guest);

/// The files that every client reads at its start: the kinds of rooms and the list of servers. The faces of guests.
std::vector<CallKind> cloudFiles(const Places& places);

}  // namespace tilvora::localserver
