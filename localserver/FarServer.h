#pragma once

#include "base/Network.h"

namespace tilvora::localserver {

/// The server as if it were far away: all that it says arrives `seconds` later, and a connection takes as long.
Server farServer(Server server, double seconds);

}  // namespace tilvora::localserver
