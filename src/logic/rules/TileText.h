#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

#include "logic/rules/Tile.h"

namespace tilvora {

/// One entry of a tile list; the cell may be missing.
struct TileEntry {
    Tile tile;
    std::optional<Cell> cell;
};

/// Reads "value,deck,column/row;" after "value,deck,column/row;". What is no tile is left out.
class TileReader {
public:
    explicit TileReader(std::string_view text) : _rest(text) {}
    std::optional<TileEntry> next();

private:
    std::string_view _rest;
};

void writeTile(std::string& text, const Tile& tile, const Cell& cell);

/// A whole number at the front of a text, which it takes away; 0 when there is none.
inline int takeNumber(std::string_view& text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return error == std::errc() ? number : 0;
}
/// The text up to the delimiter, which it takes away with it.
inline std::string_view takeField(std::string_view& text, char delimiter) {
    const size_t end = text.find(delimiter);
    const std::string_view field = text.substr(0, end);
    text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    return field;
}

}  // namespace tilvora
