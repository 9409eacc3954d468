/*
 * Turns a period into seconds, or into whole days by way of the seconds. Some periods depend on
 * the clock, so their values grow between calls.
 */
#include "Core/Basics/Time/Period.h"

#include <algorithm>
#include <limits>

#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Loop/Loop.h"

namespace Core {

int64_t PeriodExtensions::Value(Period period) {
    switch (period) {
        case Period::Total: return std::numeric_limits<int64_t>::max();
        case Period::Today: return TimeMachine::NowUnixSeconds() - TimeMachine::TotalUnixSeconds(TimeMachine::Today());
        case Period::Runtime: return static_cast<int64_t>(Current<Loop>().RealTime());
        case Period::Session: return TimeMachine::NowUnixSeconds() - SessionTimestamp();
        // The other enumerators carry their length in seconds as their value.
        default: return static_cast<int64_t>(period);
    }
}

int64_t PeriodExtensions::TotalDays(Period period) {
    // Rounds down but never below 1: 47 hours count as one day, and so does a run that has just
    // begun.
    return std::max<int64_t>(1, Value(period) / TimeMachine::DAY_IN_S);
}

}  // namespace Core
