#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace tilvora {

// Numbers and flags as other programs write them, read without complaint. All records share these rules.

/// Blanks around, a sign, a fraction and an exponent are allowed; cut toward zero and wrapped to 32 bits. "" and
/// rubbish are 0.
int32_t toInt(std::string_view text);
uint32_t toUint(std::string_view text);
/// "" is 0, rubbish is not a number.
double toReal(std::string_view text);
/// "true", "1", "yes", "y", "on" and "enabled", in any case.
bool toFlag(std::string_view text);

/// The nearest number that 32 bits hold: for sums of what came from outside.
int32_t limited(int64_t number);

/// The shortest form that reads back; whole numbers without a fraction.
std::string toText(double number);
inline std::string toText(std::string_view text) {
    return std::string(text);
}
inline std::string toText(const char* text) {
    return text;
}
inline std::string toText(const std::string& text) {
    return text;
}
inline std::string toText(bool flag) {
    return flag ? "true" : "false";
}
template <class Whole>
    requires std::is_integral_v<Whole>
std::string toText(Whole number) {
    return std::to_string(number);
}

/// Halves go up: 2.5 is 3, -2.5 is -2.
double roundUpHalves(double number);
double roundToHundredths(double number);
/// 1234567 as "1,234,567".
std::string grouped(int64_t number);
/// 7 as "07".
std::string twoDigits(int number);

}  // namespace tilvora
