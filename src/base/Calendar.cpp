/*
 * Converts between milliseconds since 1970 and calendar fields. The local functions shift the
 * moment by the zone that the current Clock reports and leave the rest to the universal ones.
 * Nothing is kept between calls.
 */
#include "base/Calendar.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "base/Clock.h"

namespace tilvora {

namespace {

constexpr int64_t MINUTE = 60'000;
constexpr int64_t DAY = 24 * 60 * MINUTE;

// Rounds down, where plain division rounds towards zero: -1 ms belongs to day -1, not to day 0.
int64_t floorDivide(int64_t value, int64_t by) {
    return value / by - (value % by < 0 ? 1 : 0);
}

}  // namespace

int64_t wallClock() {
    return Clock::current().wallMilliseconds();
}

Date universalDate(int64_t milliseconds) {
    using namespace std::chrono;
    const int64_t days = floorDivide(milliseconds, DAY);
    // Lies between 0 and DAY - 1 even before 1970: -1 ms leaves 86,399,999, which reads as
    // 23:59:59.999.
    const auto rest = static_cast<int>(milliseconds - days * DAY);
    const sys_days moment{std::chrono::days(days)};
    const year_month_day date(moment);
    return {
        .year = static_cast<int>(date.year()),
        .month = static_cast<int>(static_cast<unsigned>(date.month())),
        .day = static_cast<int>(static_cast<unsigned>(date.day())),
        .hour = rest / 3'600'000,
        .minute = rest / 60'000 % 60,
        .second = rest / 1000 % 60,
        .millisecond = rest % 1000,
    };
}

Date localDate(int64_t milliseconds) {
    return universalDate(milliseconds + Clock::current().zoneMinutes(milliseconds) * MINUTE);
}

int64_t fromUniversal(const Date& date) {
    using namespace std::chrono;
    // Month 14 gives an overflow of 1 and month 2; month 0 gives -1 and month 12.
    const auto yearOverflow = static_cast<int>(floorDivide(date.month - 1, 12));
    const auto monthInYear = static_cast<unsigned>(date.month - 1 - yearOverflow * 12 + 1);
    const sys_days first = year(date.year + yearOverflow) / month(monthInYear) / day(1);
    const int64_t days = first.time_since_epoch().count() + date.day - 1;
    return days * DAY + ((int64_t{date.hour} * 60 + date.minute) * 60 + date.second) * 1000 + date.millisecond;
}

int64_t fromLocal(const Date& date) {
    const int64_t asUniversal = fromUniversal(date);
    // The zone depends on the moment sought, so it is asked twice. If +60 becomes +120 at 01:00
    // universal, local 01:30 first finds +120, guesses 23:30 the day before, finds +60 there and
    // ends at 00:30.
    const int64_t guess = asUniversal - Clock::current().zoneMinutes(asUniversal) * MINUTE;
    return asUniversal - Clock::current().zoneMinutes(guess) * MINUTE;
}

int64_t daysBetween(int64_t from, int64_t to) {
    return (to - from) / DAY;
}

int64_t minutesBetween(int64_t from, int64_t to) {
    return (to - from) / MINUTE;
}

std::string zoneOffset(int64_t milliseconds) {
    const int minutes = Clock::current().zoneMinutes(milliseconds);
    char text[16];
    // The sign is written apart, because -30 / 60 is 0 and would lose it.
    std::snprintf(text, sizeof text, "%c%02d%02d", minutes < 0 ? '-' : '+', std::abs(minutes) / 60 % 100,
                  std::abs(minutes) % 60);
    return text;
}

}  // namespace tilvora
