/*
 * Provides the game's clock, which can be shifted by a timelapse in seconds, and the lengths of
 * periods measured with it. It also writes durations as text, with unit names that can be replaced
 * for each language and are shared by all callers.
 */
#include "Core/Time/TimeMachine.h"

#include <fmt/format.h>

#include <array>
#include <limits>
#include <vector>

#include "Engine/Loop/Clock.h"

namespace Core {

void TimeMachine::SetTimelapse(int64_t seconds) {
    State().timelapse = seconds;
    State().onChanged();
}

int64_t TimeMachine::NowUnixMilliseconds(bool timelapse) {
    return Current<Clock>().UnixMilliseconds() + (timelapse ? Timelapse() * SECOND_IN_MS : 0);
}

int64_t TimeMachine::ToLocal(int64_t unixSeconds) { return unixSeconds + Current<Clock>().ZoneOffset(unixSeconds).count(); }

/// The zone at midnight may differ from the zone now.
int64_t TimeMachine::Today() {
    // This is midnight as the local clock shows it, so the zone's offset must be subtracted. If
    // the zone went from +1 to +2 hours during the night, the estimate with +2 is an hour early,
    // but the offset found there is +1, which gives the right moment.
    const int64_t midnight = DayCounter() * DAY_IN_S;
    const Clock& clock = Current<Clock>();
    const int64_t estimate = midnight - clock.ZoneOffset(NowUnixSeconds(true)).count();
    return midnight - clock.ZoneOffset(estimate).count();
}

int64_t PeriodExtensions::Value(Period period) {
    switch (period) {
        // Stands for no limit; adding to it would overflow.
        case Period::Total: return std::numeric_limits<int64_t>::max();
        case Period::Today: return TimeMachine::NowUnixSeconds(true) - TimeMachine::Today();
        case Period::Runtime: return static_cast<int64_t>(Current<Loop>().UnscaledTime());
        case Period::Session: return TimeMachine::NowUnixSeconds(true) - SessionTimestamp();
        // The other periods have their length as their enum value.
        default: return static_cast<int64_t>(period);
    }
}

// Counts whole days, but at least one: 36 hours give 1, and so do 5 minutes.
int64_t PeriodExtensions::TotalDays(Period period) { return std::max<int64_t>(1, Value(period) / TimeMachine::DAY_IN_S); }

namespace {

struct TimeLiterals {
    // Used until `SetLiteral` replaces them. The order must match the values of `TimeInterval`,
    // which serve as indices.
    std::array<std::string, 4> texts{"{0} d", "{0} h", "{0} m", "{0} s"};
};

std::string Part(TimeInterval interval, int64_t number) {
    std::string text = Current<TimeLiterals>().texts[static_cast<size_t>(interval)];
    const size_t place = text.find("{0}");
    // A text without the placeholder is used as it is, without the number.
    if (place != std::string::npos) text.replace(place, 3, std::to_string(number));
    return text;
}

}  // namespace

void Time::SetLiteral(TimeInterval interval, std::string literal) { Current<TimeLiterals>().texts[static_cast<size_t>(interval)] = std::move(literal); }

std::string Time::Format(int64_t seconds, TimeFormat format, const std::string& separator) {
    // 93784 seconds give 1 day, 2 hours, 3 minutes and 4 seconds.
    const std::array<int64_t, 4> units{seconds / 86400, seconds / 3600 % 24, seconds / 60 % 60, seconds % 60};
    if (format == TimeFormat::dd_hh_mm_ss) {
        return fmt::format("{0:02}{4}{1:02}{4}{2:02}{4}{3:02}", units[0], units[1], units[2], units[3], separator);
    }
    // This format has no seconds, so less than a minute is shown as one minute instead of an empty
    // text.
    if (format == TimeFormat::d_h_m && seconds < 60) return Part(TimeInterval::Minute, 1);
    // The loop below skips units that aren't positive, and would return nothing here.
    if (seconds <= 0) return Part(TimeInterval::Second, 0);

    const size_t last = format == TimeFormat::d_h_m ? 3 : 4;
    std::string text;
    for (size_t unit = 0; unit < last; ++unit) {
        const bool isSecondUnit = !text.empty();
        if (units[unit] > 0) text += (isSecondUnit ? separator : "") + Part(static_cast<TimeInterval>(unit), units[unit]);
        // Other formats end after the unit that follows the first one shown, even if it is zero:
        // 93784 gives "1 d" and "2 h", but 86580 only "1 d". With `d_h_m_s` the latter also gets
        // "3 m".
        if (isSecondUnit && format != TimeFormat::d_h_m_s) break;
    }
    return text;
}

}  // namespace Core
