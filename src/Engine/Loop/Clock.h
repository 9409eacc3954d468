#pragma once

#include <chrono>
#include <cstdint>
#include <string>

namespace Engine {

/// The device's clock and its time zone. Game rules read the game's own clock, which is built on this one.
class Clock {
public:
    virtual ~Clock() = default;

    /// Milliseconds since 1970, in UTC.
    virtual int64_t UnixMilliseconds() const;

    /// What local time is ahead of UTC at that moment.
    virtual std::chrono::seconds ZoneOffset(int64_t unixSeconds) const;

    /// Seconds that only ever grow, for measuring.
    virtual double Stopwatch() const;
};

/// A clock that stands still until somebody moves it.
class ManualClock final : public Clock {
public:
    int64_t UnixMilliseconds() const override { return now; }
    std::chrono::seconds ZoneOffset(int64_t) const override { return zone; }
    double Stopwatch() const override { return static_cast<double>(now) / 1000; }

    void Advance(double seconds) { now += static_cast<int64_t>(seconds * 1000); }

    int64_t now = 1'700'000'000'000;
    std::chrono::seconds zone{0};
};

}  // namespace Engine
