#pragma once

#include "base/Events.h"

namespace tilvora {

/// The milestones of the start, sent by the resource manager if nothing else is said.
struct ResourceEvent {
    static constexpr EventType<> SESSION_INITIATED{"sessionInitiated"};  // by the session manager: the chain may begin
    static constexpr EventType<> CONFIG_LOADED{"resourceConfigLoaded"};
    static constexpr EventType<> ROOM_TPYE_LOADED{"resourceRoomTypeLoaded"};
    static constexpr EventType<> UDDI_LOADED{"resourceUDDILoaded"};  // also when the servers are looked for anew
    static constexpr EventType<> REQUIRED_LOADED{"resourceRequiredLoaded"};  // the end of the chain, or this:
    static constexpr EventType<> LOADING_FAILED{"resourceLodingFailed"};
    static constexpr EventType<> UI_ADD_TO_STAGE_READY{"resourceUIAddToStageReady"};  // by the UI root
    static constexpr EventType<> USER_DATA_LOADED{"userDataLoaded"};                  // by the session manager
};

}  // namespace tilvora
