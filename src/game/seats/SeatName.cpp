#include "game/seats/SeatName.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "device/Fonts.h"

namespace tilvora {

namespace {

// Of the letters' size:
constexpr double SMALLER = 0.85;  // hardly seen beside the other names
constexpr double SMALLEST = 0.8;  // where the whole name is narrow
constexpr double TALL = 0.8;      // with emoji, letters of East Asia or Vietnamese capitals: they fill the whole line
constexpr double MARKED = 0.7;    // in Arabic, Hindi or Thai, whose marks stand above and below the line

/// What a letter leaves of the size, by the byte that begins it in UTF-8.
double shareOf(char byte) {
    const auto first = static_cast<unsigned char>(byte);
    if (first == 0xE0 || (first >= 0xD8 && first <= 0xDB)) return MARKED;
    return first == 0xE1 || first >= 0xE3 ? TALL : 1;
}

std::string onOneLine(std::string name) {
    std::ranges::replace_if(name, [](unsigned char letter) { return letter < ' '; }, ' ');
    return name;
}

bool beginsLetter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

/// The first letters of a name that fit, with a point; never half a letter.
std::string cut(const std::string& name, const TextStyle& style, double width) {
    std::string shown;
    for (size_t at = 0; at < name.size();) {
        size_t next = at + 1;
        while (next < name.size() && !beginsLetter(name[next])) ++next;
        if (measure(name.substr(0, next) + ".", style).width > width) break;
        at = next;
        shown = name.substr(0, at);
    }
    return shown + ".";
}

}  // namespace

SeatName fitName(const std::string& written, TextStyle style, double width) {
    const std::string name = onOneLine(written);
    double share = 1;
    for (const char byte : name) share = std::min(share, shareOf(byte));
    if (share < 1) style.size = std::floor(share * style.size);
    const auto fits = [&](const std::string& text, const TextStyle& look) {
        return measure(text, look).width <= width;
    };
    const auto shrunk = [&](TextStyle look, double smallest) {
        look.size *= std::clamp(0.99 * width / measure(name, look).width, smallest, 1.0);
        return look;
    };
    TextStyle close = style, narrow = style;
    close.letterSpacing = -0.02 * style.size;
    narrow.font = Font::NARROW;
    narrow.isBold = true;
    narrow.letterSpacing = -0.9 / 52 * style.size;  // of small letters none may touch the next
    for (const TextStyle& look : {style, shrunk(close, SMALLER), shrunk(narrow, SMALLEST)}) {
        if (fits(name, look)) return {name, look};
    }
    std::vector<std::string> words = split(replaceAll(name, "Mobile ", ""), " ");
    std::erase(words, "");
    if (words.size() > 2) words.resize(2);
    for (const std::string& word : words) {
        if (fits(word, style)) return {word, style};
    }
    if (words.empty()) return {cut(name, style, width), style};
    const auto letters = [](const std::string& word) { return std::ranges::count_if(word, beginsLetter); };
    const bool isLastShorter = letters(words.back()) <= letters(words.front());
    return {cut(isLastShorter ? words.back() : words.front(), style, width), style};
}

}  // namespace tilvora
