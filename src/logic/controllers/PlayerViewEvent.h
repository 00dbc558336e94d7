#pragma once

#include "base/Events.h"

namespace tilvora {

/// What the player wants of a seat. The seat's panel sends it on itself.
struct PlayerViewEvent {
    /// A tap: a free seat is taken, or gets a robot; otherwise the profile of who sits there opens.
    static constexpr EventType<> INFO_CLICKED{"playerViewInfoClicked"};
};

}  // namespace tilvora
