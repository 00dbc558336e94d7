#pragma once

namespace tilvora {

/// What this build is to the services it talks to.
struct Build {
    static constexpr const char* OPERATING_SYSTEM = "and";  // "and" or "ios"
    static constexpr const char* APP_NAME = "Velmora";
    static constexpr const char* APP_VERSION = "3.23";
};

}  // namespace tilvora
