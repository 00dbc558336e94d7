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

#include <cstdint>
#include <cstring>

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t most);

namespace tilvora {
/// Begins anew with one of the seeds now and then.
inline size_t mutated(const std::vector<std::string>& seeds, uint8_t* data, size_t size, size_t most, unsigned chance) {
    const std::string& seed = seeds[chance / 50 % seeds.size()];
    if (chance % 50 == 0 && seed.size() <= most) std::memcpy(data, seed.data(), size = seed.size());
    return LLVMFuzzerMutate(data, size, most);
}
}  // namespace tilvora

#define FUZZ(name, ...)                                                                                   \
    static void read(std::string_view bytes);                                                             \
    extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {                             \
        read({reinterpret_cast<const char*>(data), size});                                                \
        return 0;                                                                                         \
    }                                                                                                     \
    extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t most, unsigned chance) { \
        static const std::vector<std::string> SEEDS{__VA_ARGS__};                                         \
        return tilvora::mutated(SEEDS, data, size, most, chance);                                         \
    }                                                                                                     \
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
