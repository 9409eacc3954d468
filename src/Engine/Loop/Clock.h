#pragma once

#include <chrono>
#include <cstdint>

namespace Engine {

/// The device's clock and time zone. Game rules use the game's own clock, which is based on this one.
class Clock {
public:
    virtual ~Clock() = default;

    /// Returns the milliseconds since 1970-01-01 UTC.
    virtual int64_t UnixMilliseconds() const;

    /// Returns how far local time is ahead of UTC at that time.
    virtual std::chrono::seconds ZoneOffset(int64_t unixSeconds) const;

    /// Returns seconds that never go back, for measuring durations.
    virtual double Stopwatch() const;
};

/// A clock that only moves when `Advance` is called.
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
