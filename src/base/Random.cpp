/*
 * Turns a 64-bit state into repeatable numbers and cut decimal texts, and keeps one shared
 * generator that starts from the system's randomness.
 */
#include "base/Random.h"

#include <cstdio>
#include <random>

namespace tilvora {

uint64_t Random::next() {  // splitmix64
    uint64_t z = _state += 0x9e3779b97f4a7c15;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    return z ^ z >> 31;
}

std::string Random::text(int decimals) {
    char text[32];
    // Cut, not rounded: the result stays below 1.
    std::snprintf(text, sizeof text, "%.17f", real());
    // The 2 keeps "0.", so 7 decimals take 9 characters.
    return std::string(text, 2 + static_cast<size_t>(std::clamp(decimals, 0, 17)));
}

Random& dice() {
    static Random dice(std::random_device{}());
    return dice;
}

}  // namespace tilvora
