/*
 * Turns tile lists into entries and back; the reader cuts each entry off the front of its
 * remaining text, so every call of next goes on where the last one stopped.
 */
#include "logic/rules/TileText.h"

namespace tilvora {

std::optional<TileEntry> TileReader::next() {
    while (!_rest.empty()) {
        std::string_view entry = takeField(_rest, ';');
        std::string_view value = takeField(entry, ','), deck = takeField(entry, ',');
        // takeNumber answers 0 for text without a number, which would pass as a joker; hence the
        // look at the first character.
        const int number = value.empty() || value[0] < '0' || value[0] > '9' ? -1 : takeNumber(value);
        if (deck.empty() || number < 0 || number > Tile::LARGEST) continue;
        TileEntry result{{static_cast<int16_t>(number), static_cast<int16_t>(takeNumber(deck))}, std::nullopt};
        if (std::string_view place = takeField(entry, ','); !place.empty()) {
            const int column = takeNumber(place);
            if (place.starts_with('/')) place.remove_prefix(1);
            result.cell = Cell{column, takeNumber(place)};
        }
        return result;
    }
    return std::nullopt;
}

void writeTile(std::string& text, const Tile& tile, const Cell& cell) {
    // Two 16-bit and two 32-bit numbers with their delimiters take at most 38 characters.
    char entry[64];
    char* end = entry;
    const auto put = [&](int number, char after) {
        end = std::to_chars(end, entry + sizeof entry - 1, number).ptr;
        *end++ = after;
    };
    put(tile.value, ',');
    put(tile.deck, ',');
    put(cell.column, '/');
    put(cell.row, ';');
    text.append(entry, end);
}

}  // namespace tilvora
