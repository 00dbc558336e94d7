#pragma once

#include <cstdint>
#include <string>

namespace tilvora {

/// A day and a time of day. Months count from 1.
struct Date {
    int year = 1970, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0, millisecond = 0;
};

/// Milliseconds since the first of January 1970, universal time, by the platform's clock.
int64_t wallClock();

Date universalDate(int64_t milliseconds);
Date localDate(int64_t milliseconds);
/// Fields may overflow into the next unit: the 32nd of January is the first of February.
int64_t fromUniversal(const Date& date);
int64_t fromLocal(const Date& date);

/// Whole days and minutes from one moment to a later one; negative when it is earlier.
int64_t daysBetween(int64_t from, int64_t to);
int64_t minutesBetween(int64_t from, int64_t to);
/// How far local time is ahead at that moment: "+0200", "-0330".
std::string zoneOffset(int64_t milliseconds);

}  // namespace tilvora
