/*
 * Reads numbers and flags leniently and writes them back as text. The integer readers both go
 * through toReal and then wrapped, so they share its rules for blanks, signs and rubbish.
 * Not-a-number marks rubbish inside and becomes 0 only at the step to an integer.
 */
#include "base/Loose.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "base/TextTools.h"

namespace tilvora {

namespace {

constexpr double RUBBISH = std::numeric_limits<double>::quiet_NaN();

uint32_t wrapped(double number) {
    if (!std::isfinite(number)) return 0;
    constexpr double RANGE = 4294967296.0;
    const double rest = std::fmod(std::trunc(number), RANGE);
    // A negative rest is lifted into range first: -1 becomes 4294967295, which toInt casts back to
    // -1. 4294967298.7 is cut and leaves 2.
    return static_cast<uint32_t>(static_cast<int64_t>(rest < 0 ? rest + RANGE : rest));
}

}  // namespace

double toReal(std::string_view text) {
    text = trimWhite(text);
    if (text.empty()) return 0;
    const size_t first = text.front() == '+' || text.front() == '-' ? 1 : 0;
    // A digit or a point must follow the sign, which shuts out "inf", "nan" and "+-5" that
    // from_chars might accept in part or whole.
    if (first >= text.size() || (text[first] != '.' && (text[first] < '0' || text[first] > '9'))) return RUBBISH;
    // from_chars takes a minus but no plus.
    if (text.front() == '+') text.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Half a number is rubbish: "12px" stops at the p.
    if (end != text.data() + text.size()) return RUBBISH;
    // Too large or too small: this function answers infinity or 0.
    if (error == std::errc::result_out_of_range) return std::strtod(std::string(text).c_str(), nullptr);
    return error == std::errc() ? number : RUBBISH;
}

int32_t toInt(std::string_view text) {
    return static_cast<int32_t>(wrapped(toReal(text)));
}

uint32_t toUint(std::string_view text) {
    return wrapped(toReal(text));
}

int32_t limited(int64_t number) {
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
}

bool toFlag(std::string_view text) {
    for (const char* yes : {"true", "1", "yes", "y", "on", "enabled"}) {
        if (equalsAnyCase(text, yes)) return true;
    }
    return false;
}

std::string toText(double number) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    // Also catches negative zero, which would print as "-0".
    if (number == 0) return "0";
    constexpr double PLAIN_UP_TO = 1e21, PLAIN_FROM = 1e-6;
    const double size = std::abs(number);
    // 1500 prints as "1500", 1e21 as "1e+21". The bounds keep the fixed form well within the 64
    // characters below.
    const auto form =
        size < PLAIN_UP_TO && size >= PLAIN_FROM ? std::chars_format::fixed : std::chars_format::scientific;
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, number, form).ptr};
}

double roundUpHalves(double number) {
    return std::floor(number + 0.5);
}

double roundToHundredths(double number) {
    // Halves go up here too: -0.125 becomes -12.5, then -12, then -0.12.
    return roundUpHalves(number * 100) / 100;
}

std::string grouped(int64_t number) {
    std::string text = std::to_string(number);
    const size_t sign = number < 0 ? 1 : 0;
    // Walks from the end in steps of three: 1234567 has length 7, gets commas at 4 and at 1, and
    // stops. Counting the sign apart keeps -123456 from becoming "-,123,456".
    for (size_t at = text.size(); at > sign + 3;) text.insert(at -= 3, ",");
    return text;
}

std::string twoDigits(int number) {
    return number >= 0 && number < 10 ? "0" + std::to_string(number) : std::to_string(number);
}

}  // namespace tilvora
