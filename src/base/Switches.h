#pragma once

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

/// One switch of a program's start. All of them are a table, which reads them and is their manual:
///
///     constexpr Switch<Options> SWITCHES[] = {
///         {"--language", "de", "in place of the device's",
///          [](Options& options, const std::string& word) { options.language = word; }}};
template <class Options, class Value = std::string>
struct Switch {
    const char *name, *value, *use;  // without a value it stands alone
    void (*set)(Options&, const Value& word);
};

/// Words that are no switch go to `other`. Throws std::invalid_argument, which says what is wrong.
template <class Options, class Value, size_t Count>
void readSwitches(const std::vector<std::string>& words, const Switch<Options, Value> (&switches)[Count],
                  Options& options, void (*other)(Options&, const std::string& word)) {
    for (size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        const auto* known = std::ranges::find(switches, word, [](const auto& one) { return one.name; });
        if (known == std::end(switches)) {
            other(options, word);
        } else if (std::string_view(known->value).empty()) {
            known->set(options, Value(word));
        } else if (++i < words.size()) {
            known->set(options, Value(words[i]));
        } else {
            throw std::invalid_argument(word + " needs a value");
        }
    }
}

/// A line for each, in two columns. Further lines of a long one begin in the second.
template <class Options, class Value, size_t Count>
std::string manual(const Switch<Options, Value> (&switches)[Count]) {
    constexpr size_t COLUMN = 28;
    std::string text;
    for (const auto& one : switches) {
        std::string line = std::string("  ") + one.name + " " + one.value;
        line.resize(std::max(line.size() + 1, COLUMN), ' ');
        for (const char* letter = one.use; *letter; ++letter) {
            line += *letter;
            if (*letter == '\n') line += std::string(COLUMN, ' ');
        }
        text += line + "\n";
    }
    return text;
}

}  // namespace tilvora
