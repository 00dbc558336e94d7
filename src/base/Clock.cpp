/*
 * Reads time from the system, or from a TestClock that moves by hand. TestClock derives its wall
 * time from _seconds and _wallAtStart, so moving the first moves both, and changing the second
 * moves the wall alone.
 */
#include "base/Clock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <stdexcept>

#include "base/Loop.h"

namespace tilvora {

double SystemClock::seconds() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

int64_t SystemClock::wallMilliseconds() const {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

int SystemClock::zoneMinutes(int64_t wallMilliseconds) const {
    const std::time_t moment = wallMilliseconds / 1000;
    std::tm local{};
    localtime_r(&moment, &local);
    return static_cast<int>(local.tm_gmtoff / 60);
}

double SystemClock::secondsAsleep() const {
#ifdef CLOCK_BOOTTIME  // there are systems whose steady clock never sleeps
    const auto read = [](clockid_t clock) {
        std::timespec now{};
        clock_gettime(clock, &now);
        return static_cast<double>(now.tv_sec) + 1e-9 * static_cast<double>(now.tv_nsec);
    };
    // Both clocks tick alike while the machine is awake, but only the first counts sleep, so their
    // difference is the sleep since boot.
    return read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC);
#else
    return 0;
#endif
}

int64_t TestClock::wallMilliseconds() const {
    return _wallAtStart + std::llround(_seconds * 1000);
}

void TestClock::setWall(int64_t milliseconds) {
    _wallAtStart = milliseconds - std::llround(_seconds * 1000);
}

void TestClock::sleep(double seconds) {
    // _seconds stays, as a steady clock does in sleep; only the wall time jumps ahead.
    _asleep += seconds;
    _wallAtStart += std::llround(seconds * 1000);
}

void TestClock::advance(double seconds) {
    constexpr int TURNS_AT_ONE_INSTANT = 100'000;  // more is an endless chain of calls with 0 s
    constexpr double ROUNDING = 1e-9;              // ten steps of 0.1 s reach what is due after 1 s
    const double end = _seconds + seconds;
    int turns = 0;
    while (true) {
        // The turn comes before the question, since running what is due may arm something new and
        // so change the rest.
        loop().turn();
        const double rest = loop().rest();
        if (rest > 0) {
            if (_seconds + rest > end + ROUNDING) break;
            // A rest too small to move the clock must not stop it.
            const double next = _seconds + rest;
            _seconds = next > _seconds ? next : std::nextafter(_seconds, FOREVER);
            // The limit counts turns without progress, so a long advance with many due calls
            // doesn't reach it.
            turns = 0;
        } else if (++turns > TURNS_AT_ONE_INSTANT) {
            throw std::logic_error("The loop never comes to rest: something arms itself again with 0 seconds");
        }
    }
    // The last step may have passed the end by the tolerance, and the clock must not go back.
    _seconds = std::max(_seconds, end);
    loop().turn();
}

}  // namespace tilvora
