#pragma once

#include <string_view>

namespace tilvora {

/// What this build is to the services it talks to.
struct Build {
    static constexpr const char* OPERATING_SYSTEM = "and";  // "and" or "ios"
    static constexpr bool IS_IOS = std::string_view(OPERATING_SYSTEM) == "ios";
    static constexpr const char* PLATFORM = IS_IOS ? "ios" : "android";  // the operating system's name
    static constexpr const char* APP_NAME = "Velmora";
    static constexpr const char* APP_VERSION = IS_IOS ? "4.90" : "3.23";  // each store counts its own
};

}  // namespace tilvora
