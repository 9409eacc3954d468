#include "Core/Basics/Time/Time.h"

#include <fmt/chrono.h>
#include <fmt/format.h>
#include <unicode/datefmt.h>

#include <algorithm>

#include "Core/Basics/TextExtensions.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Device/Device.h"

namespace Core {

namespace {

struct TimeLiterals {
    std::array<std::string, 4> Texts{"{0} d", "{0} h", "{0} m", "{0} s"};
};

/// Returns a number with its unit, like "2 h". A translation may lack the "{0}", which must not cause an error.
std::string WithUnit(TimeInterval interval, int64_t number) {
    const std::string& text = Current<TimeLiterals>().Texts[static_cast<size_t>(interval)];
    return Replace(text, "{0}", std::to_string(number));
}

/// Returns the days, hours, minutes and seconds of a duration.
std::array<int64_t, 4> Split(int64_t seconds) {
    return {seconds / 86400, seconds / 3600 % 24, seconds / 60 % 60, seconds % 60};
}

/// Joins all units that are not 0, down to `last`. The short form contains at most the largest one and the next smaller
/// one.
std::string JoinUnits(int64_t seconds, TimeInterval last, bool isShort, const std::string& separator) {
    const auto units = Split(seconds);
    std::string text;
    for (size_t unit = 0; unit <= static_cast<size_t>(last); ++unit) {
        const bool isFirst = text.empty();
        if (units[unit] > 0)
            text += (isFirst ? "" : separator) + WithUnit(static_cast<TimeInterval>(unit), units[unit]);
        if (isShort && !isFirst) break;
    }
    return text;
}

/// Converts Unix seconds to local time, as seconds since 1970.
int64_t ToLocal(int64_t unixSeconds) { return TimeMachine::TotalSeconds(TimeMachine::ToLocal(unixSeconds)); }

/// Returns the local date and time in the format of the player's country.
std::string LocalDate(int64_t unixSeconds) {
    const DeviceFacts& device = Current<DeviceFacts>();
    const icu::Locale locale(device.language.c_str(), device.country.c_str());
    const std::unique_ptr<icu::DateFormat> format(
        icu::DateFormat::createDateTimeInstance(icu::DateFormat::kShort, icu::DateFormat::kShort, locale));
    std::string text;
    if (!format) return text;
    format->setTimeZone(*icu::TimeZone::getGMT());  // the time is converted already
    icu::UnicodeString date;
    return format->format(static_cast<double>(ToLocal(unixSeconds)) * 1000, date).toUTF8String(text);
}

}  // namespace

void Time::SetLiteral(TimeInterval interval, std::string literal) {
    Current<TimeLiterals>().Texts[static_cast<size_t>(interval)] = std::move(literal);
}

std::string Time::Format(int64_t seconds, TimeFormat format, const std::string& separator) {
    const std::string zero = WithUnit(TimeInterval::Second, 0);
    switch (format) {
        case TimeFormat::dd_hh_mm_ss: {
            const auto units = Split(std::abs(seconds));
            return fmt::format("{0:02}{4}{1:02}{4}{2:02}{4}{3:02}", units[0], units[1], units[2], units[3], separator);
        }
        case TimeFormat::d_h_m_s_short:
            return seconds > 0 ? JoinUnits(seconds, TimeInterval::Second, true, separator) : zero;
        case TimeFormat::d_h_m_s:
            return seconds > 0 ? JoinUnits(seconds, TimeInterval::Second, false, separator) : zero;
        case TimeFormat::d_h_m: return JoinUnits(std::max<int64_t>(seconds, 60), TimeInterval::Minute, true, separator);
        case TimeFormat::u: return fmt::format("{:%Y-%m-%d %H:%M:%S}Z", fmt::gmtime(ToLocal(seconds)));
        case TimeFormat::g: return LocalDate(seconds);
    }
    return "";
}

std::array<std::string, 2> Time::WidgetPartsFormat(int64_t seconds) {
    const auto units = Split(seconds);
    if (units[0] > 0) return {WithUnit(TimeInterval::Day, units[0]), WithUnit(TimeInterval::Hour, units[1])};
    const size_t first = units[1] > 0 ? 1 : 2;
    return {fmt::format("{:02}", units[first]), fmt::format("{:02}", units[first + 1])};
}

std::string Time::SingleFormat(int64_t seconds) {
    const auto units = Split(seconds);
    for (const TimeInterval unit : {TimeInterval::Day, TimeInterval::Hour, TimeInterval::Minute}) {
        if (const int64_t number = units[static_cast<size_t>(unit)]; number > 0) return WithUnit(unit, number);
    }
    return WithUnit(TimeInterval::Second, seconds);
}

}  // namespace Core
