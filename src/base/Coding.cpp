/*
 * Turns bytes into text forms and back: Base64, hex, percent codes, UTF-16 and one-byte
 * characters. The functions share no state. The character conversions all go through single code
 * points, taken from UTF-8 by readCodePoint and put back by writeCodePoint, so the rules for
 * broken input stand in one place.
 */
#include "base/Coding.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace tilvora {

namespace {

constexpr std::string_view BASE64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr char16_t UNREADABLE = 0xFFFD;

int hexValue(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

bool isLetterOrDigit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

std::string encodeAllBut(std::string_view text, std::string_view kept) {
    constexpr char DIGITS[] = "0123456789ABCDEF";
    std::string result;
    for (const char c : text) {
        if (isLetterOrDigit(c) || kept.find(c) != std::string_view::npos) {
            result += c;
        } else {
            // Without the cast a byte from 0x80 on could be negative, and the shift would give an
            // index outside DIGITS.
            const auto byte = static_cast<unsigned char>(c);
            result += {'%', DIGITS[byte >> 4], DIGITS[byte & 15]};
        }
    }
    return result;
}

/// Reads one code point at `at` and moves past it. Surrogates written as three bytes are let through.
char32_t readCodePoint(std::string_view text, size_t& at) {
    // The caller makes sure that `at` is inside the text. At least one byte is consumed whatever
    // it holds, so loops over a text come to an end.
    const auto first = static_cast<unsigned char>(text[at++]);
    if (first < 0x80) return first;
    // The first byte tells how many follow. 0x80 to 0xC1 can't begin a character: they are
    // continuations, or would start a form longer than needed.
    const int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    if (more == 0 || first >= 0xF5) return UNREADABLE;
    // Keeps the payload of the first byte: five bits with one byte to follow, four with two, three
    // with three. E2 82 AC gives 2, then 0x82, then 0x20AC.
    char32_t point = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The byte that doesn't fit is not consumed, so it gets its own reading next: a letter
        // behind a cut-off character survives.
        if (at >= text.size() || (static_cast<unsigned char>(text[at]) & 0xC0) != 0x80) return UNREADABLE;
        point = point << 6 | (static_cast<unsigned char>(text[at++]) & 0x3F);
    }
    // The least point that needs each length. E0 80 80 would read as 0, which is below 0x800, and
    // is refused.
    constexpr std::array<char32_t, 4> LEAST{0, 0x80, 0x800, 0x10000};
    return point < LEAST[more] || point > 0x10FFFF ? UNREADABLE : point;
}

void writeCodePoint(std::string& text, char32_t point) {
    if (point < 0x80) {
        text += static_cast<char>(point);
        return;
    }
    const int more = point < 0x800 ? 1 : point < 0x10000 ? 2 : 3;
    constexpr unsigned char FIRST[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(FIRST[more] | point >> (6 * more));
    for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | (point >> (6 * i) & 0x3F));
}

}  // namespace

std::string toBase64(std::string_view bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t group = 0;
        const size_t count = std::min<size_t>(3, bytes.size() - i);
        // Missing bytes count as 0, so that the four digits always sit at the same bits of the 24.
        for (size_t j = 0; j < 3; ++j) group = group << 8 | (j < count ? static_cast<unsigned char>(bytes[i + j]) : 0);
        // n bytes need n + 1 digits, the rest is filled up: the single byte 0x4D becomes "TQ==".
        for (size_t j = 0; j < 4; ++j) text += j <= count ? BASE64[group >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::string fromBase64(std::string_view text) {
    std::string bytes;
    uint32_t group = 0;
    int bits = 0;
    for (const char c : text) {
        const size_t value = BASE64.find(c);
        // Passes over line breaks and the "=" at the end alike.
        if (value == std::string_view::npos) continue;
        group = group << 6 | static_cast<uint32_t>(value);
        // `bits` counts those not yet written. "TQ" brings 12: eight give 0x4D, and the four left
        // over are dropped. Old bits above them fall away in the cast.
        if ((bits += 6) >= 8) bytes += static_cast<char>(group >> (bits -= 8));
    }
    return bytes;
}

std::string toHex(std::string_view bytes) {
    constexpr char DIGITS[] = "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        text += DIGITS[byte >> 4];
        text += DIGITS[byte & 15];
    }
    return text;
}

std::string fromHex(std::string_view text) {
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    std::string bytes(text.size() / 2, '\0');
    for (size_t i = 0; i < bytes.size(); ++i) {
        bytes[i] = static_cast<char>(std::max(0, hexValue(text[2 * i])) << 4 | std::max(0, hexValue(text[2 * i + 1])));
    }
    return bytes;
}

std::string percentEncode(std::string_view text) {
    return encodeAllBut(text, "-._~");
}

std::string percentEncodeAddress(std::string_view text) {
    return encodeAllBut(text, "-._~!*'();:@&=+$,/?#");
}

std::string percentDecode(std::string_view text) {
    std::string bytes;
    for (size_t at = 0; at < text.size(); ++at) {
        // at + 1 is at most the text's size, so substr can't throw; near the end it yields fewer
        // than two characters, and the "%" stays.
        const std::string_view code = text[at] == '%' ? text.substr(at + 1, 2) : "";
        const bool isCode = code.size() == 2 && hexValue(code[0]) >= 0 && hexValue(code[1]) >= 0;
        bytes += isCode ? fromHex(code) : std::string(1, text[at]);
        if (isCode) at += 2;
    }
    return bytes;
}

std::u16string toUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const char32_t point = readCodePoint(text, at);
        if (point < 0x10000) {
            units += static_cast<char16_t>(point);
        } else {
            // The 20 bits above 0x10000 are split into ten and ten: U+1F600 becomes D83D DE00.
            units += static_cast<char16_t>(0xD800 + ((point - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + (point & 0x3FF));
        }
    }
    return units;
}

std::string fromUtf16(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t point = units[i];
        const bool isPair = point >= 0xD800 && point < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 &&
                            units[i + 1] < 0xE000;
        // Takes the second unit along, so the loop doesn't see it again. A surrogate without its
        // partner is written as three bytes, which readCodePoint accepts.
        if (isPair) point = 0x10000 + ((point - 0xD800) << 10) + (units[++i] - 0xDC00);
        writeCodePoint(text, point);
    }
    return text;
}

std::string toNarrow(std::string_view text) {
    std::string bytes;
    for (size_t at = 0; at < text.size();) {
        const char32_t point = readCodePoint(text, at);
        bytes += point < 256 ? static_cast<char>(point) : '?';
    }
    return bytes;
}

std::string fromNarrow(std::string_view bytes) {
    std::string text;
    // The cast keeps 0xE9 at U+00E9; a negative char would turn into a huge code point.
    for (const char c : bytes) writeCodePoint(text, static_cast<unsigned char>(c));
    return text;
}

}  // namespace tilvora
