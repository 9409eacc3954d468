#pragma once

#include <cstdint>
#include <string>

#include "Core/Core.h"
#include "Engine/Objects/Names.h"
#include "Engine/Signal.h"

namespace Core {

/// The game's clock: the device's, moved by a stored offset that cheats can change. Records hold whole Unix seconds.
class TimeMachine {
public:
    static constexpr int64_t SECOND_IN_MS = 1000;
    static constexpr int64_t MINUTE_IN_S = 60;
    static constexpr int64_t HOUR_IN_S = 3600;
    static constexpr int64_t DAY_IN_S = 86400;

    static int64_t Timelapse() { return State().timelapse; }
    static void SetTimelapse(int64_t seconds);
    static Signal<>& OnTimelapseChanged() { return State().onChanged; }

    // With the flag, the offset counts.
    static int64_t NowUnixSeconds(bool timelapse) { return NowUnixMilliseconds(timelapse) / SECOND_IN_MS; }
    static int64_t NowUnixMilliseconds(bool timelapse);

    /// What the player's clock shows, counted as if it were UTC.
    static int64_t NowSeconds(bool timelapse) { return ToLocal(NowUnixSeconds(timelapse)); }

    /// The Unix second at which the player's day began.
    static int64_t Today();

    /// The player's days since 1 January 1970.
    static int64_t DayCounter() { return NowSeconds(true) / DAY_IN_S; }

    /// 0 is Sunday.
    static int DayOfWeek() { return static_cast<int>((DayCounter() + 4) % 7); }

    static int64_t ToLocal(int64_t unixSeconds);

private:
    struct Shared {
        int64_t timelapse = 0;
        Signal<> onChanged;
    };
    static Shared& State() { return Current<Shared>(); }
};

/// A time that reaches back from now: so many seconds, or what the sentinels stand for.
enum class Period : int32_t {
    Undefined = 0, Total = -10, Today = -20, Runtime = -25, Session = -30,
    M1 = 60, H1 = 3600, H2 = 7200, H3 = 10800, H4 = 14400, H8 = 28800,
    D1 = 86400, D2 = 172800, D3 = 259200, D4 = 345600, D5 = 432000, D6 = 518400, D7 = 604800,
    D14 = 1209600, D15 = 1296000, D30 = 2592000, D180 = 15552000
};

class PeriodExtensions {
public:
    /// In seconds. `Total` is the largest number there is: never add to it.
    static int64_t Value(Period period);
    static int64_t TotalDays(Period period);  ///< at least one

    static int64_t SessionTimestamp() { return Current<Session>().timestamp; }
    static void SetSessionTimestamp(int64_t unixSeconds) { Current<Session>().timestamp = unixSeconds; }

private:
    struct Session {
        int64_t timestamp = 0;
    };
};

enum class TimeInterval { Day, Hour, Minute, Second };
enum class TimeFormat {
    dd_hh_mm_ss,    ///< 01:02:03:04
    d_h_m_s_short,  ///< 1 d 2 h: the largest unit and the one after it
    d_h_m_s,        ///< 1 d 2 h 3 m 4 s
    d_h_m = 5       ///< like the short one, but never seconds
};

/// Durations as short texts.
class Time {
public:
    static std::string Format(int64_t seconds, TimeFormat format, const std::string& separator);
    static std::string WidgetFormat(int64_t seconds) { return Format(seconds, TimeFormat::d_h_m_s_short, " "); }

    /// The text of a unit, with "{0}" for the number. Localization sets all four.
    static void SetLiteral(TimeInterval interval, std::string literal);
};

}  // namespace Core

namespace Engine {
template<>
inline constexpr auto NamesOf<Core::Period> = Names<Core::Period>({{Core::Period::Undefined, "Undefined"}, {Core::Period::Total, "Total"},
    {Core::Period::Today, "Today"}, {Core::Period::Runtime, "Runtime"}, {Core::Period::Session, "Session"}, {Core::Period::M1, "M1"}, {Core::Period::H1, "H1"},
    {Core::Period::H2, "H2"}, {Core::Period::H3, "H3"}, {Core::Period::H4, "H4"}, {Core::Period::H8, "H8"}, {Core::Period::D1, "D1"}, {Core::Period::D2, "D2"},
    {Core::Period::D3, "D3"}, {Core::Period::D4, "D4"}, {Core::Period::D5, "D5"}, {Core::Period::D6, "D6"}, {Core::Period::D7, "D7"}, {Core::Period::D14, "D14"},
    {Core::Period::D15, "D15"}, {Core::Period::D30, "D30"}, {Core::Period::D180, "D180"}});
}
