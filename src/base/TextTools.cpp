#include "base/TextTools.h"

#include <algorithm>

namespace tilvora {

namespace {
char lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
}  // namespace

std::string replaceFirst(std::string text, std::string_view what, std::string_view with) {
    const size_t at = what.empty() ? std::string::npos : text.find(what);
    if (at != std::string::npos) text.replace(at, what.size(), with);
    return text;
}

std::string replaceAll(std::string_view text, std::string_view what, std::string_view with) {
    if (what.empty()) return std::string(text);
    std::string result;
    size_t from = 0;
    for (size_t at = text.find(what); at != std::string_view::npos; at = text.find(what, from)) {
        result.append(text, from, at - from).append(with);
        from = at + what.size();
    }
    return result.append(text.substr(from));
}

std::vector<std::string> split(std::string_view text, std::string_view delimiter) {
    std::vector<std::string> pieces;
    if (text.empty()) return pieces;
    if (delimiter.empty()) return {std::string(text)};
    if (text.ends_with(delimiter)) text.remove_suffix(delimiter.size());
    for (size_t at = text.find(delimiter); at != std::string_view::npos; at = text.find(delimiter)) {
        pieces.emplace_back(text.substr(0, at));
        text.remove_prefix(at + delimiter.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

std::string join(const std::vector<std::string>& pieces, std::string_view delimiter) {
    std::string text;
    for (const std::string& piece : pieces) {
        if (&piece != &pieces.front()) text += delimiter;
        text += piece;
    }
    return text;
}

std::string trim(std::string_view text, Ends ends) {
    if (ends != Ends::End) text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    if (ends != Ends::Start) text = text.substr(0, text.find_last_not_of(' ') + 1);
    return std::string(text);
}

std::string_view trimWhite(std::string_view text) {
    constexpr std::string_view WHITE = " \t\r\n\f\v";
    text.remove_prefix(std::min(text.find_first_not_of(WHITE), text.size()));
    return text.substr(0, text.find_last_not_of(WHITE) + 1);
}

std::string toLower(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(), lower);
    return result;
}

bool equalsAnyCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return lower(x) == lower(y); });
}

bool contains(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

std::string withoutDirectionMarks(std::string_view text) {
    return replaceAll(text, "\u200F", "");
}

std::string shortLine(std::string_view text, size_t most) {
    std::string line;
    for (const char c : text.substr(0, 4 * most)) {  // the longest character has four bytes
        const auto byte = static_cast<unsigned char>(c);
        const bool isInside = byte >> 6 == 2;  // of a character that began before
        if (!isInside && most-- == 0) break;
        line += byte < ' ' || byte == 127 ? ' ' : c;
    }
    return line;
}

std::string upperCase(std::string_view utf8) {
    std::string text(utf8);
    for (size_t i = 0; i < text.size(); ++i) {
        const auto lead = static_cast<unsigned char>(text[i]);
        if (lead >= 'a' && lead <= 'z') text[i] = static_cast<char>(lead - 0x20);
        if (lead < 0xC3 || lead > 0xC5 || i + 1 == text.size()) continue;
        const unsigned letter = (lead & 0x1FU) << 6 | (static_cast<unsigned char>(text[i + 1]) & 0x3FU);
        unsigned large = letter;
        if (letter >= 0xE0 && letter <= 0xFE && letter != 0xF7) large = letter - 0x20;
        // Pairs, the capital first; which of the two is even changes twice.
        const bool isOddPair = (letter >= 0x139 && letter <= 0x148) || letter >= 0x179;
        if (letter >= 0x100 && letter <= 0x17E && letter != 0x131 && letter % 2 != isOddPair) large = letter - 1;
        text[i] = static_cast<char>(0xC0 | large >> 6);
        text[++i] = static_cast<char>(0x80 | (large & 0x3F));
    }
    return text;
}

std::string withLineBreaks(std::string_view text) {
    return replaceAll(text, "\\n", "\n");
}

}  // namespace tilvora
