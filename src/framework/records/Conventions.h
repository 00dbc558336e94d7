#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Calendar.h"
#include "base/Xml.h"

namespace tilvora {

// How the community service writes what no plain field can hold.

/// The day of "2000-10-31T09:00:00"; none without a time of day.
std::optional<Date> dayOf(const std::string& text);
/// The same where months are counted from 0, though they are written from 1: these days come a month late. Whoever
/// shows one goes a month back.
std::optional<Date> lateDayOf(const std::string& text);
/// One line of at most 60 characters. Guests are named after their device.
std::string shownName(const std::string& displayName);
/// Only "true" counts here, in any letter case.
bool isTrue(const Xml& element);

/// The body of a call that holds nothing but texts.
Xml bodyOf(std::string_view name, std::initializer_list<std::pair<std::string_view, std::string>> texts);

}  // namespace tilvora
