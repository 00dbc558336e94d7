#pragma once

#include <cstddef>

#include "base/Events.h"

namespace tilvora {

/// How far a SafeLoader is. In order: open, the server's status, progress, init, complete; or one of the two errors.
class SafeLoaderInfo : public EventSource {
public:
    static constexpr EventType<> OPEN{"open"};
    static constexpr EventType<int> HTTP_STATUS{"httpStatus"};
    static constexpr EventType<> PROGRESS{"progress"};  // only the last octet ends the load, and it waits for the part
    static constexpr EventType<> INIT{"init"};
    static constexpr EventType<> COMPLETE{"complete"};
    static constexpr EventType<> IO_ERROR{"ioError"};
    static constexpr EventType<> SECURITY_ERROR{"securityError"};  // what came is not to be trusted
    static constexpr EventType<> UNLOAD{"unload"};

    size_t bytesLoaded = 0, bytesTotal = 0;  // equal once the part stands
};

}  // namespace tilvora
