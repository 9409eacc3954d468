#include "Core/Basics/Time/TimeMachine.h"

#include "Engine/Loop/Clock.h"

namespace Core {

int64_t TimeMachine::NowUnixMilliseconds(bool withOffset) {
    return Current<Clock>().UnixMilliseconds() + (withOffset ? Timelapse() * SECOND_IN_MS : 0);
}

int64_t TimeMachine::NowMilliseconds(bool withOffset) {
    return NowUnixMilliseconds(withOffset) +
           Current<Clock>().ZoneOffset(NowUnixSeconds(OF_DEVICE)).count() * SECOND_IN_MS;
}

DateTime TimeMachine::ToLocal(int64_t unixSeconds) {
    return SecondsToDateTime(unixSeconds) + Current<Clock>().ZoneOffset(unixSeconds);
}

/// The zone's offset is known only for a Unix time, so it is first looked up for an estimate.
int64_t TimeMachine::TotalUnixSeconds(DateTime date) {
    const Clock& clock = Current<Clock>();
    const int64_t seconds = TotalSeconds(date);
    const int64_t estimate = seconds - clock.ZoneOffset(seconds).count();
    return seconds - clock.ZoneOffset(estimate).count();
}

void TimeMachine::SetTimelapse(int64_t seconds) {
    Current<Offset>().Seconds = seconds;
    OnTimelapseChanged()();
}

}  // namespace Core
