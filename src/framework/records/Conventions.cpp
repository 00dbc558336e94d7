/*
 * Translates single values between the community service's notation and the client's own types:
 * dates, durations, names, flags and small request bodies. The functions share no state and can be
 * called in any order. What comes from outside is brought into a fixed range or length here, so
 * callers need not limit it again.
 */
#include "framework/records/Conventions.h"

#include <algorithm>
#include <cmath>

#include "base/Coding.h"
#include "base/TextTools.h"
#include "framework/Build.h"

namespace tilvora {

namespace {

constexpr size_t LONGEST_NAME = 60;

/// Stands above or below the letter before it.
bool isMark(char16_t unit) {
    constexpr std::pair<char16_t, char16_t> MARKS[] = {{0x300, 0x36F}, {0x64B, 0x65F},   {0xE34, 0xE3A},
                                                       {0xE47, 0xE4E}, {0x1AB0, 0x1AFF}, {0x20D0, 0x20FF}};
    // Both ends of a range belong to it.
    return std::ranges::any_of(MARKS, [&](const auto& range) { return unit >= range.first && unit <= range.second; });
}

/// Small enough for the calendar to calculate with.
int dateField(const std::string& text) {
    return std::clamp(toInt(text), 0, 9999);
}

}  // namespace

std::optional<Date> dayOf(const std::string& text) {
    const size_t time = text.find('T');
    // "2000-10-31T09:00:00" gives 2000, 10 and 31, while a bare "2000-10-31" gives none.
    if (time == std::string::npos) return std::nullopt;
    const std::vector<std::string> parts = split(std::string_view(text).substr(0, time), "-");
    if (parts.size() != 3) return std::nullopt;
    return Date{.year = dateField(parts[0]), .month = dateField(parts[1]), .day = dateField(parts[2])};
}

double secondsOf(const Xml& minutes) {
    const double seconds = toReal(minutes.text()) * 60;
    constexpr double LONGEST = 1e10;  // three hundred years
    // NaN is asked for first, because clamp would hand it through: every comparison with it is
    // false.
    return std::isnan(seconds) ? 0 : std::clamp(seconds, -LONGEST, LONGEST);
}

std::string shownName(const std::string& displayName) {
    if (displayName == "Mobile Guest") return Build::guestName();
    constexpr int MOST_MARKS = 3;  // on a letter; a pile of them would cross the screen
    std::u16string name;
    int marks = 0;
    for (const char16_t unit : toUtf16(shortLine(displayName, LONGEST_NAME))) {
        // Counts the marks in a row; any other unit starts again at 0. A letter with five marks
        // keeps the first three.
        marks = isMark(unit) ? marks + 1 : 0;
        if (marks <= MOST_MARKS) name += unit;
    }
    return fromUtf16(name);
}

bool isTrue(const Xml& element) {
    return equalsAnyCase(element.text(), "true");
}

Xml bodyOf(std::string_view name, std::initializer_list<std::pair<std::string_view, std::string>> texts) {
    Xml document(name);
    for (const auto& [field, text] : texts) document.addText(field, trimWhite(text));
    return document;
}

}  // namespace tilvora
