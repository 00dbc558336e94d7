/*
 * Finds the function, file and offset of a code address by asking the dynamic linker; without
 * glibc the answer is an empty CallPlace.
 */
#include "base/Calls.h"

#ifdef __GLIBC__
#include <dlfcn.h>
#include <link.h>

#include <cstring>
#include <string_view>
#endif

namespace tilvora {

#ifdef __GLIBC__

CallPlace placeOf(const void* call, bool isReturn) {
    // A call that never returns may be the last thing in its function: behind it begins another one.
    const char* const place = static_cast<const char*>(call) - (isReturn ? 1 : 0);
    Dl_info info{}, own{};
    void* loaded = nullptr;
    // The link map is needed for l_addr, the distance by which the file was moved when loaded;
    // taking it off gives an offset that is the same in every run.
    if (!dladdr1(place, &info, &loaded, RTLD_DL_LINKMAP) || !info.dli_fname) return {};
    // Code in another file than this function counts as library, and so do templates of std
    // compiled into this one.
    dladdr(reinterpret_cast<const void*>(&placeOf), &own);
    const char* const folder = std::strrchr(info.dli_fname, '/');
    const std::string_view name = info.dli_sname ? info.dli_sname : "";
    return {.name = info.dli_sname,
            .file = folder ? folder + 1 : info.dli_fname,
            .offset = reinterpret_cast<size_t>(place) - static_cast<const link_map*>(loaded)->l_addr,
            .isLibrary = info.dli_fbase != own.dli_fbase || name.starts_with("_ZNSt") || name.starts_with("_ZNKSt") ||
                         name.starts_with("_ZSt")};
}

#else

CallPlace placeOf(const void*, bool) {
    return {};
}

#endif

}  // namespace tilvora
