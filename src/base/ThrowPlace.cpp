#include "base/ThrowPlace.h"

// When an exception is caught its calls are gone, so they are noted when it is thrown: this program's own
// `__cxa_throw` stands before the library's. Clang's sanitizers bring another one.
#if defined(__GLIBC__) && !defined(__clang__)

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <memory>
#include <vector>

#include "base/Calls.h"

namespace {

using tilvora::CallPlace;

constexpr int MOST_CALLS = 16;

struct Thrown {
    void* object = nullptr;
    std::array<void*, MOST_CALLS> calls{};
    int count = 0;
};
thread_local Thrown newest;

std::string told(const CallPlace& place) {
    std::string name = place.name ? place.name : "?";
    int status = -1;
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name.c_str(), nullptr, nullptr, &status),
                                                          std::free);
    if (status == 0) name = readable.get();
    char offset[32];
    std::snprintf(offset, sizeof offset, "+0x%zx", place.offset);
    return name + " [" + place.file + offset + "]";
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
    std::vector<CallPlace> calls;
    for (int i = 0; i < newest.count; ++i) {
        calls.push_back(placeOf(newest.calls[static_cast<size_t>(i)]));
        if (calls.back().name && !std::strcmp(calls.back().name, "__cxa_throw")) calls.clear();  // the noting itself
    }
    auto call = std::ranges::find(calls, false, &CallPlace::isLibrary);  // for whom the library has thrown
    if (call == calls.end()) call = calls.begin();
    std::string place;
    for (; call != calls.end(); ++call) place += (place.empty() ? "" : "\n") + told(*call);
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
