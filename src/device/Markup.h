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

/// What a player or a server wrote, so that it reads as it stands.
std::string escapeMarkup(std::string_view text);

}  // namespace tilvora
