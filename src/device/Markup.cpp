/*
 * Cuts marked-up text into runs of one look each, and escapes text that must not be read as
 * markup. The parser takes a tag, an entity or a plain stretch off the front of the text at each
 * step. Tags change a stack of looks, and letters are added in the look on top. What is no
 * complete tag or no known entity stays as letters, and an end tag that matches nothing is
 * skipped.
 */
#include "device/Markup.h"

#include <cstdlib>

#include "base/Coding.h"
#include "base/Loose.h"
#include "base/TextTools.h"

namespace tilvora {

namespace {

constexpr std::string_view LINE_BREAK = "\u2028";

/// A value of a tag: `size="20"`, `COLOR=#FF0000`, `face = 'x'`.
std::string valueOf(std::string_view tag, std::string_view name) {
    const std::string lower = toLower(tag);
    for (size_t at = lower.find(name); at != std::string::npos; at = lower.find(name, at + 1)) {
        // The name counts only at the beginning of a word: `fontsize=3` is no `size`. A quote may
        // stand before it too, as in `face="x"size="20"`. At 0 stands the tag's own name.
        if (at == 0 || std::string_view(" \t\n\"'").find(lower[at - 1]) == std::string_view::npos) continue;
        std::string_view rest = trimWhite(tag.substr(at + name.size()));
        if (!rest.starts_with('=')) continue;
        rest = trimWhite(rest.substr(1));
        const bool isQuoted = rest.starts_with('"') || rest.starts_with('\'');
        // Without a closing quote `find` gives npos, and the value reaches to the end of the tag.
        if (isQuoted) return std::string(trimWhite(rest.substr(1, rest.find(rest[0], 1) - 1)));
        return std::string(rest.substr(0, rest.find_first_of(" \t\n/")));
    }
    return "";
}

// Digits before the last six are dropped: `80FF0000` gives FF0000. What cannot be read leaves
// `colour` as it was, and `readTag` relies on that.
bool readColour(std::string_view text, uint32_t& colour) {
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    if (text.empty() || text.find_first_not_of("0123456789abcdefABCDEF") != std::string_view::npos) return false;
    colour = static_cast<uint32_t>(std::strtoul(std::string(text).c_str(), nullptr, 16)) & 0xFFFFFF;
    return true;
}

/// The letter that an entity stands for, "" when there is none.
std::string entity(std::string_view name) {
    constexpr std::pair<std::string_view, std::string_view> KNOWN[] = {
        {"lt", "<"}, {"gt", ">"}, {"amp", "&"}, {"quot", "\""}, {"apos", "'"}, {"nbsp", "\u00A0"}};
    for (const auto& [known, letter] : KNOWN) {
        if (name == known) return std::string(letter);
    }
    if (!name.starts_with('#') || name.size() < 2) return "";
    const bool isHex = name[1] == 'x' || name[1] == 'X';
    const unsigned long code = std::strtoul(std::string(name.substr(isHex ? 2 : 1)).c_str(), nullptr, isHex ? 16 : 10);
    if (code == 0 || code > 0x10FFFF) return "";
    if (code <= 0xFFFF) return fromUtf16(std::u16string(1, static_cast<char16_t>(code)));
    // A surrogate pair; 0xD7C0 is 0xD800 less the 0x40 that 0x10000 >> 10 gives. 0x1F600 becomes
    // 0xD83D and 0xDE00.
    return fromUtf16(
        std::u16string{static_cast<char16_t>(0xD7C0 + (code >> 10)), static_cast<char16_t>(0xDC00 + (code & 0x3FF))});
}

class Parser {
public:
    explicit Parser(const TextRun& plain) : _looks{{"", plain}} {}

    std::vector<TextRun> parse(std::string_view text) {
        while (!text.empty()) {
            if (text[0] == '<' && isTag(text)) {
                const size_t end = std::min(text.find('>'), text.size() - 1);
                readTag(text.substr(1, end - 1));
                text.remove_prefix(end + 1);
            } else if (text[0] == '&') {
                const size_t end = text.find(';');
                // A name has at most ten letters; an & with its semicolon further off stays an &,
                // and what follows it is read as usual.
                const std::string letter = end < 12 ? entity(text.substr(1, end - 1)) : "";
                add(letter.empty() ? "&" : letter);
                text.remove_prefix(letter.empty() ? 1 : end + 1);
            } else {
                // Searched from 1, because a `<` that opens no tag stands at 0 and would be found
                // again for ever.
                const size_t end = std::min(text.find_first_of("<&", 1), text.size());
                add(text.substr(0, end));
                text.remove_prefix(end);
            }
        }
        return std::move(_runs);
    }

private:
    /// "a < b" is no tag.
    static bool isTag(std::string_view text) {
        return text.size() > 1 && (text[1] == '/' || (text[1] | 32) >= 'a') && (text[1] | 32) <= 'z' &&
               contains(text, ">");
    }

    void add(std::string_view text) {
        TextRun run = _looks.back().second;
        if (!_runs.empty()) {
            // With the texts made equal the comparison is about the look alone, and a piece in the
            // same look joins the last run.
            run.text = _runs.back().text;
            if (run == _runs.back()) {
                _runs.back().text += text;
                return;
            }
        }
        run.text = text;
        _runs.push_back(std::move(run));
    }

    void readTag(std::string_view tag) {
        const bool isEnd = tag.starts_with('/');
        if (isEnd) tag.remove_prefix(1);
        const std::string name = toLower(trimWhite(tag.substr(0, tag.find_first_of(" \t\n/"))));
        if (name == "br") return add(LINE_BREAK);
        if (isEnd) {
            // An end without its beginning is left out; what was opened inside ends with it.
            for (size_t i = _looks.size() - 1; i > 0; --i) {
                // After `<b><u>` a `</b>` cuts the stack down to the plain look, which stands at 0
                // and stays.
                if (_looks[i].first == name) return _looks.resize(i, _looks.front());
            }
            return;
        }
        TextRun look = _looks.back().second;
        if (name == "b") look.isBold = true;
        if (name == "u") look.isUnderlined = true;
        if (name == "font") {
            if (const double size = toReal(valueOf(tag, "size")); size > 0) look.size = size;
            if (const std::string face = valueOf(tag, "face"); !face.empty()) look.font = face;
            readColour(valueOf(tag, "color"), look.colour);
        }
        // Unknown tags are stacked as well, in the look around them, so that their end finds its
        // own beginning.
        if (!tag.ends_with('/')) _looks.emplace_back(name, look);
    }

    std::vector<std::pair<std::string, TextRun>> _looks;  // with the tag that opened each
    std::vector<TextRun> _runs;
};

}  // namespace

std::vector<TextRun> parseMarkup(std::string_view text, const TextRun& plain) {
    return Parser(plain).parse(text);
}

std::string escapeMarkup(std::string_view text) {
    std::string result;
    for (const char c : text) {
        switch (c) {
            case '<': result += "&lt;"; break;
            case '>': result += "&gt;"; break;
            case '&': result += "&amp;"; break;
            default: result += c;
        }
    }
    return result;
}

}  // namespace tilvora
