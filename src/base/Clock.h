#pragma once

#include <cstdint>

#include "base/Current.h"

namespace tilvora {

/// The one clock. All code above reads the time here.
class Clock : public Current<Clock> {
public:
    virtual ~Clock() = default;
    /// Seconds since some moment before the start; never goes back.
    virtual double seconds() const = 0;
    /// Milliseconds since the first of January 1970, universal time. The user may set it back.
    virtual int64_t wallMilliseconds() const = 0;
    /// How far local time is ahead of universal time at that moment, in minutes.
    virtual int zoneMinutes(int64_t wallMilliseconds) const = 0;
    /// Seconds that the machine has slept, like a closed laptop. `seconds` stands still meanwhile.
    virtual double secondsAsleep() const { return 0; }
};

class SystemClock final : public Clock {
public:
    double seconds() const override;
    int64_t wallMilliseconds() const override;
    int zoneMinutes(int64_t wallMilliseconds) const override;
    double secondsAsleep() const override;
};

/// A clock that only moves when it is told to. `advance` runs the loop, every due call at its own instant.
class TestClock final : public Clock {
public:
    double seconds() const override { return _seconds; }
    int64_t wallMilliseconds() const override;
    int zoneMinutes(int64_t) const override { return _zone; }
    double secondsAsleep() const override { return _asleep; }

    void advance(double seconds);
    void sleep(double seconds);
    /// The program stands still, while time goes on.
    void hang(double seconds) { _seconds += seconds; }
    void setWall(int64_t milliseconds);
    void setZone(int minutes) { _zone = minutes; }

private:
    double _seconds = 1000, _asleep = 0;
    int64_t _wallAtStart = 1'767'258'000'000 - 1'000'000;  // 2026-01-01 09:00 when the clock says 1000
    int _zone = 0;
};

}  // namespace tilvora
