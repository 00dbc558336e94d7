#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

/// A piece of text in one look.
struct TextRun {
    std::string text;
    std::string font;  // an alias, see Fonts.h
    double size = 24;
    uint32_t colour = 0xFFFFFF;
    bool isBold = false, isUnderlined = false;
    bool operator==(const TextRun&) const = default;
};

/// Reads FONT (SIZE, FACE, COLOR), BR, B and U, in any case and with either quote, and entities. Whatever is unknown,
/// unbalanced or half a tag does no harm. `plain` is the look outside all tags.
std::vector<TextRun> parseMarkup(std::string_view text, const TextRun& plain);

/// Escapes a text of a player or a server, so that it is shown letter by letter.
std::string escapeMarkup(std::string_view text);

}  // namespace tilvora
