#pragma once

#include <chrono>
#include <cstdint>

#include "Core/Core.h"
#include "Engine/Basics/Signal.h"

namespace Core {

/// A local date and time.
using DateTime = std::chrono::local_seconds;

/// The game's clock: the device's clock plus an offset, the `Timelapse`, which testers can change and the profile
/// stores. Records contain whole seconds, either Unix seconds or local time, but never both in one field.
class TimeMachine {
public:
    static constexpr int64_t SECOND_IN_MS = 1000;
    static constexpr int64_t DAY_IN_MS = 86400000;
    static constexpr int64_t MINUTE_IN_S = 60;
    static constexpr int64_t HOUR_IN_S = 3600;
    static constexpr int64_t DAY_IN_S = 86400;
    static constexpr int64_t WEEK_IN_DAYS = 7;

    /// Returns the local date and time, including the offset.
    static DateTime Now() { return SecondsToDateTime(NowSeconds()); }
    static std::chrono::local_days Today() { return std::chrono::floor<std::chrono::days>(Now()); }

    /// Returns the number of days since 1 January 1970, local time.
    static int64_t DayCounter() { return Today().time_since_epoch().count(); }

    /// `ToLocal` converts Unix seconds to the local date and time, `DayOf` to the local day.
    static DateTime ToLocal(int64_t unixSeconds);
    static std::chrono::local_days DayOf(int64_t unixSeconds) {
        return std::chrono::floor<std::chrono::days>(ToLocal(unixSeconds));
    }

    static constexpr bool OF_DEVICE = false;  ///< argument for the time of the device, without the offset

    /// These two return the Unix time.
    static int64_t NowUnixSeconds(bool withOffset = true) { return NowUnixMilliseconds(withOffset) / SECOND_IN_MS; }
    static int64_t NowUnixMilliseconds(bool withOffset = true);

    /// These two return the time since midnight on 1 January 1970, local time.
    static int64_t NowSeconds(bool withOffset = true) { return NowMilliseconds(withOffset) / SECOND_IN_MS; }
    static int64_t NowMilliseconds(bool withOffset = true);

    /// These two convert between a local date and time and its seconds since 1970, local time.
    static DateTime SecondsToDateTime(int64_t seconds) { return DateTime(std::chrono::seconds(seconds)); }
    static int64_t TotalSeconds(DateTime date) { return date.time_since_epoch().count(); }

    /// Converts a local date and time to Unix seconds.
    static int64_t TotalUnixSeconds(DateTime date);

    static int64_t Timelapse() { return Current<Offset>().Seconds; }  ///< the offset in seconds
    static void SetTimelapse(int64_t seconds);
    static Signal<>& OnTimelapseChanged() { return Current<Offset>().OnChanged; }

private:
    struct Offset {
        int64_t Seconds = 0;
        Signal<> OnChanged;
    };
};

}  // namespace Core
