/*
 * Reads the system's wall clock, time zone and steady clock.
 */
#include "Engine/Loop/Clock.h"

#include <ctime>

namespace Engine {

int64_t Clock::UnixMilliseconds() const {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

std::chrono::seconds Clock::ZoneOffset(int64_t unixSeconds) const {
    const std::time_t moment = unixSeconds;
    std::tm local{};
    // Looks up the offset for the given moment, not for now, so daylight saving time is counted as
    // it applies then.
    localtime_r(&moment, &local);
    return std::chrono::seconds(local.tm_gmtoff);
}

double Clock::Stopwatch() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace Engine
