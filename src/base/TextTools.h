#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Loose.h"

namespace tilvora {

std::string replaceFirst(std::string text, std::string_view what, std::string_view with);
std::string replaceAll(std::string_view text, std::string_view what, std::string_view with);

/// Each value in turn takes the place of the first "{0}", "{1}", ... that is left in the text.
template <class... Values>
std::string format(std::string text, const Values&... values) {
    [[maybe_unused]] int number = 0;  // without values
    ((text = replaceFirst(std::move(text), "{" + std::to_string(number++) + "}", toText(values))), ...);
    return text;
}

/// The pieces between the delimiters, the empty ones too. One delimiter at the very end is dropped; "" gives nothing.
std::vector<std::string> split(std::string_view text, std::string_view delimiter = ",");
std::string join(const std::vector<std::string>& pieces, std::string_view delimiter = ",");

enum class Ends { Both, Start, End };
/// Without the blanks at its ends; other white space stays.
std::string trim(std::string_view text, Ends ends = Ends::Both);
/// Without any white space at its ends.
std::string_view trimWhite(std::string_view text);

/// For letters A to Z; others are compared as they are.
std::string toLower(std::string_view text);
bool equalsAnyCase(std::string_view a, std::string_view b);
bool contains(std::string_view text, std::string_view part);

/// In capitals, for the letters of western and central Europe; others stay as they are.
std::string upperCase(std::string_view utf8);

/// Without the marks (U+200F) that turn the writing direction.
std::string withoutDirectionMarks(std::string_view text);
/// At most so many characters of a text that others wrote, with blanks in place of breaks and other controls.
std::string shortLine(std::string_view text, size_t most);
/// The two characters `\n` become a line break.
std::string withLineBreaks(std::string_view text);

}  // namespace tilvora
