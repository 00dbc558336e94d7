#pragma once

#include <string>
#include <string_view>
#include <vector>

/// One file, one reader that must take any bytes in bounded time and memory:
///
///     FUZZ(Json, "{}", "[1,null]") { tilvora::parseJson(bytes); }
///
/// The tests call it for a moment with texts grown from the seeds; the preset "fuzz" makes a libFuzzer program of it.
#ifdef TILVORA_LIBFUZZER

#define FUZZ(name, ...)                                                             \
    static void read(std::string_view bytes);                                       \
    extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) { \
        read({reinterpret_cast<const char*>(data), size});                          \
        return 0;                                                                   \
    }                                                                               \
    static void read([[maybe_unused]] std::string_view bytes)

#else

#include <gtest/gtest.h>

namespace tilvora {
void fuzz(void (*read)(std::string_view), const std::vector<std::string>& seeds);
}

#define FUZZ(name, ...)                             \
    static void read##name(std::string_view bytes); \
    TEST(Fuzz, name) {                              \
        tilvora::fuzz(read##name, {__VA_ARGS__});   \
    }                                               \
    static void read##name([[maybe_unused]] std::string_view bytes)

#endif
