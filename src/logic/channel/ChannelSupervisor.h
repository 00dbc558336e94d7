#pragma once

#include "logic/channel/NextServer.h"

namespace tilvora {

/// What the game channel asks of the logic above it: where to connect next, and whether to connect at all.
class ChannelSupervisor {
public:
    virtual ~ChannelSupervisor() = default;

    /// Whether a room can be entered now. If not, the way into it is given up.
    virtual bool admitToRoom() = 0;
    /// The connection has closed, and is about to be made again. False when that has been tried too often: then the
    /// player is at home.
    virtual bool admitReconnect() = 0;
    /// Points the channel at the next router, in the same environment or in the next one.
    virtual void changeServer(NextServer next) = 0;
    /// Makes a new connection, or takes the player home when too many in a row have not helped.
    virtual void initiateReconnect() = 0;
    /// The router refuses this client: like initiateReconnect, but connects to the next one.
    virtual void leaveRouter() = 0;
};

}  // namespace tilvora
