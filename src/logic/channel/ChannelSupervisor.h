#pragma once

#include "logic/channel/NextServer.h"

namespace tilvora {

/// What the game channel asks of the logic above it: where to connect next, and whether to connect at all.
class ChannelSupervisor {
public:
    virtual ~ChannelSupervisor() = default;

    /// Whether a room can be entered now. If not, the way there is back at its start.
    virtual bool admitToRoom() = 0;
    /// The connection has closed, and is about to be made again. False when that has been tried too often: then the
    /// player is at home.
    virtual bool admitReconnect() = 0;
    /// Points the channel at the next router, there or in the next environment.
    virtual void changeServer(NextServer next) = 0;
    /// One reconnect within the budget, or home when it is used up.
    virtual void initiateReconnect() = 0;
    /// The router refuses this client: connects to the next one, within the budget of reconnects.
    virtual void leaveRouter() = 0;
};

}  // namespace tilvora
