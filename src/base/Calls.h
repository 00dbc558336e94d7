#pragma once

#include <cstddef>

namespace tilvora {

/// Where a call of this program stands.
struct CallPlace {
    const char* name = nullptr;  // as the compiler writes it; null for a function that the program doesn't name
    const char* file = "";       // without its folder
    size_t offset = 0;           // in the file, as addr2line reads it
    bool isLibrary = false;
};
/// `call` is an instruction, or where a call returns to. Takes no memory, so that a signal's handler may ask.
CallPlace placeOf(const void* call, bool isReturn = true);

}  // namespace tilvora
