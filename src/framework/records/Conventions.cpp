#include "framework/records/Conventions.h"

#include "base/TextTools.h"
#include "framework/Build.h"

namespace tilvora {

std::optional<Date> dayOf(const std::string& text) {
    const size_t time = text.find('T');
    if (time == std::string::npos) return std::nullopt;
    const std::vector<std::string> parts = split(std::string_view(text).substr(0, time), "-");
    if (parts.size() != 3) return std::nullopt;
    return Date{.year = toInt(parts[0]), .month = toInt(parts[1]), .day = toInt(parts[2])};
}

std::optional<Date> lateDayOf(const std::string& text) {
    std::optional<Date> day = dayOf(text);
    if (!day) return day;
    ++day->month;
    return universalDate(fromUniversal(*day));
}

std::string shownName(const std::string& displayName) {
    if (displayName != "Mobile Guest") return displayName;
    return std::string_view(Build::OPERATING_SYSTEM) == "ios" ? "Mobile IOS" : "Mobile Android";
}

bool isTrue(const Xml& element) {
    return equalsAnyCase(element.text(), "true");
}

}  // namespace tilvora
