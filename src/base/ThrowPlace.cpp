#include "base/ThrowPlace.h"

// When an exception is caught its calls are gone, so they are noted when it is thrown: this program's own
// `__cxa_throw` stands before the library's. Clang's sanitizers bring another one.
#if defined(__GLIBC__) && !defined(__clang__)

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <link.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <memory>
#include <string_view>

namespace {

constexpr int MOST_CALLS = 16;

struct Thrown {
    void* object = nullptr;
    std::array<void*, MOST_CALLS> calls{};
    int count = 0;
};
thread_local Thrown newest;

std::string nameOf(void* call) {
    Dl_info info{};
    void* loaded = nullptr;
    if (!dladdr1(call, &info, &loaded, RTLD_DL_LINKMAP) || !info.dli_fname) return "? []";
    std::string name = info.dli_sname ? info.dli_sname : "?";
    int status = -1;
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name.c_str(), nullptr, nullptr, &status),
                                                          std::free);
    if (status == 0) name = readable.get();
    const std::string_view file = info.dli_fname;
    char offset[32];
    const size_t place = reinterpret_cast<size_t>(call) - static_cast<const link_map*>(loaded)->l_addr;
    std::snprintf(offset, sizeof offset, "+0x%zx", place);  // as addr2line reads it
    return name + " [" + std::string(file.substr(file.rfind('/') + 1)) + offset + "]";
}

}  // namespace

extern "C" void __cxa_throw(void* object, void* type, void (*destroy)(void*)) {
    newest.object = object;
    newest.count = backtrace(newest.calls.data(), MOST_CALLS);
    using Throw = void (*)(void*, void*, void (*)(void*));
    static const auto next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    next(object, type, destroy);
    std::abort();
}

namespace tilvora {

std::string placeOfThrow() {
    const std::exception_ptr handled = std::current_exception();
    void* object = nullptr;
    static_assert(sizeof handled == sizeof object);
    std::memcpy(&object, &handled, sizeof object);
    if (!object || object != newest.object) return "";
    std::string place;
    for (int i = 0; i < newest.count; ++i) {
        const std::string name = nameOf(newest.calls[static_cast<size_t>(i)]);
        if (name.starts_with("__cxa_throw")) {
            place.clear();  // the noting itself
        } else {
            place += (place.empty() ? "" : "\n") + name;
        }
    }
    return place;
}

}  // namespace tilvora

#else

namespace tilvora {
std::string placeOfThrow() {
    return "";
}
}  // namespace tilvora

#endif
