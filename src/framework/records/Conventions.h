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
/// The seconds of a time in minutes, three hundred years at most.
double secondsOf(const Xml& minutes);
/// One line of at most 60 characters, none with a pile of marks. Guests are named after their device.
std::string shownName(const std::string& displayName);
/// Only "true" counts here, in any letter case.
bool isTrue(const Xml& element);

/// The body of a call that holds nothing but texts.
Xml bodyOf(std::string_view name, std::initializer_list<std::pair<std::string_view, std::string>> texts);

}  // namespace tilvora
