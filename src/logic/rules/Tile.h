#pragma once

#include <compare>
#include <cstdint>

namespace tilvora {

/// A tile is its value and its deck. Value 0 is a joker, 1 to 52 are colour x 13 + number: orange, blue, red, green.
/// Each number comes in the decks 1 and 2; jokers differ by their deck alone.
struct Tile {
    static constexpr int LARGEST = 52;

    int16_t value = -1;  // below 0: an empty cell
    int16_t deck = 0;

    constexpr bool isThere() const { return value >= 0; }
    constexpr bool isJoker() const { return value == 0; }
    constexpr int colour() const { return value > 0 ? (value - 1) / 13 : 0; }
    /// 1 to 13, 0 for a joker.
    constexpr int number() const { return value > 0 ? (value - 1) % 13 + 1 : 0; }
    constexpr auto operator<=>(const Tile&) const = default;
};

constexpr Tile tileOf(int colour, int number, int deck = 1) {
    return {static_cast<int16_t>(colour * 13 + number), static_cast<int16_t>(deck)};
}
constexpr Tile jokerOf(int deck) {
    return {0, static_cast<int16_t>(deck)};
}

struct Cell {
    int column = 0, row = 0;
    constexpr auto operator<=>(const Cell&) const = default;
};

}  // namespace tilvora
