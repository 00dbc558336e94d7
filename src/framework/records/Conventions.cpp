#include "framework/records/Conventions.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "framework/Build.h"

namespace tilvora {

namespace {

constexpr size_t LONGEST_NAME = 60;

/// Far from where the calendar's arithmetic ends.
int dateField(const std::string& text) {
    return std::clamp(toInt(text), 0, 9999);
}

}  // namespace

std::optional<Date> dayOf(const std::string& text) {
    const size_t time = text.find('T');
    if (time == std::string::npos) return std::nullopt;
    const std::vector<std::string> parts = split(std::string_view(text).substr(0, time), "-");
    if (parts.size() != 3) return std::nullopt;
    return Date{.year = dateField(parts[0]), .month = dateField(parts[1]), .day = dateField(parts[2])};
}

double secondsOf(const Xml& minutes) {
    const double seconds = toReal(minutes.text()) * 60;
    constexpr double LONGEST = 1e10;  // three hundred years
    return std::isnan(seconds) ? 0 : std::clamp(seconds, -LONGEST, LONGEST);
}

std::string shownName(const std::string& displayName) {
    if (displayName != "Mobile Guest") return shortLine(displayName, LONGEST_NAME);
    return Build::guestName();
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
