#include "framework/protocol/LZW.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/Coding.h"

namespace tilvora {

namespace {

constexpr uint32_t FIRST_FREE = 256;
constexpr uint32_t SURROGATES = 0xD800;  // codes from here on are no characters and cannot travel

}  // namespace

std::string LZW::compress(std::string_view text) {
    std::unordered_map<uint32_t, uint32_t> longer;  // a string's code and one more character -> that string's code
    std::u16string codes;
    uint32_t next = FIRST_FREE;
    uint32_t pending = 0;
    bool isPending = false;
    for (const char16_t c : toUtf16(text)) {
        if (!isPending) {
            pending = c;
            isPending = true;
            continue;
        }
        const uint32_t key = pending << 16 | c;
        if (const auto found = longer.find(key); found != longer.end()) {
            pending = found->second;
            continue;
        }
        codes += static_cast<char16_t>(pending);
        if (next < SURROGATES) longer[key] = next;
        ++next;
        pending = c;
    }
    if (isPending) codes += static_cast<char16_t>(pending);
    return fromUtf16(codes);
}

std::optional<std::string> LZW::decompress(std::string_view codes, Fault* fault) {
    const auto fail = [fault](Fault why) {
        if (fault) *fault = why;
        return std::nullopt;
    };
    if (fault) *fault = Fault::None;
    struct Entry {  // a place in the text where the string stands
        size_t start, length;
    };
    std::vector<Entry> entries;
    std::u16string text;
    Entry last{0, 0};
    for (const char16_t code : toUtf16(codes)) {
        const size_t start = text.size();
        if (code < FIRST_FREE) {
            text += code;
        } else if (const size_t index = code - FIRST_FREE; last.length > 0 && index <= entries.size()) {
            // The code that is defined by this very step is the last string and its own first character.
            const Entry entry = index < entries.size() ? entries[index] : Entry{last.start, last.length + 1};
            if (start + entry.length > LIMIT) return fail(Fault::TooLong);
            for (size_t i = 0; i < entry.length; ++i) text += text[entry.start + i];
        } else {
            return fail(Fault::UnknownCode);
        }
        // Every string but the first defines one: the last string and this one's first character, which stand side by
        // side.
        if (last.length > 0) entries.push_back({last.start, last.length + 1});
        last = {start, text.size() - start};
    }
    if (text.size() > LIMIT) return fail(Fault::TooLong);
    return fromUtf16(text);
}

}  // namespace tilvora
