#pragma once

#include <string_view>
#include <utility>

namespace tilvora {

/// What this build is to the services it talks to. One for the other system is made with `-DTILVORA_IOS=ON`; tests ask
/// for either:
///
///     const Build::As ios("ios");
struct Build {
#ifdef TILVORA_IOS
    static inline std::string_view OPERATING_SYSTEM = "ios";
#else
    static inline std::string_view OPERATING_SYSTEM = "and";
#endif
    static bool isIos() { return OPERATING_SYSTEM == "ios"; }
    static const char* platform() { return isIos() ? "ios" : "android"; }  // the operating system's name
    static constexpr const char* APP_NAME = "Velmora";
    static const char* appVersion() { return isIos() ? "4.90" : "3.23"; }  // each store counts its own
    static const char* guestName() { return isIos() ? "Mobile IOS" : "Mobile Android"; }

    /// Another system, for as long as this object lives.
    class As {
    public:
        explicit As(std::string_view system) : _before(std::exchange(OPERATING_SYSTEM, system)) {}
        ~As() { OPERATING_SYSTEM = _before; }
        As(const As&) = delete;
        As& operator=(const As&) = delete;

    private:
        std::string_view _before;
    };
};

}  // namespace tilvora
