/*
 * Checks how durations and dates become text and how the current time follows the clock, the time
 * zone and an added offset. The tests steer time through the Clock in the context, which gives UTC
 * milliseconds and a zone offset, while the expected values are in seconds.
 */
#include "Core/Basics/Time/Time.h"

#include "Core/Basics/Time/Period.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

using namespace Core;

namespace {

struct Duration {
    int64_t seconds;
    TimeFormat format;
    const char* text;
};

TEST(TimeTest, FormatsDurationsAndDates) {
    const Duration durations[] = {
        {93784, TimeFormat::d_h_m_s_short, "1 d 2 h"},
        {86460, TimeFormat::d_h_m_s_short, "1 d"},
        {3605, TimeFormat::d_h_m_s_short, "1 h"},
        {0, TimeFormat::d_h_m_s_short, "0 s"},
        {-7, TimeFormat::d_h_m_s_short, "0 s"},
        {93784, TimeFormat::d_h_m_s, "1 d 2 h 3 m 4 s"},
        {3605, TimeFormat::d_h_m_s, "1 h 5 s"},
        {3665, TimeFormat::d_h_m, "1 h 1 m"},
        {59, TimeFormat::d_h_m, "1 m"},
        {119, TimeFormat::d_h_m, "1 m"},
        {0, static_cast<TimeFormat>(6), ""},
        {1714564800, TimeFormat::u, "2024-05-01 12:00:00Z"},
    };
    // The short format looks at two neighbouring units and drops a zero: 86460 s is 1 d 0 h 1 m,
    // so only 1 d remains. Without a seconds unit, 59 s is raised to 1 m, but 119 s is rounded
    // down.
    for (const auto& [seconds, format, text] : durations) {
        EXPECT_EQ(Time::Format(seconds, format, " "), text) << seconds;
    }
    EXPECT_EQ(Time::Format(1000000, TimeFormat::dd_hh_mm_ss, ":"), "11:13:46:40");
    EXPECT_FALSE(Time::Format(1714564800, TimeFormat::g, "").empty());

    EXPECT_THAT(Time::WidgetPartsFormat(86400), ElementsAre("1 d", "0 h"));
    EXPECT_THAT(Time::WidgetPartsFormat(3725), ElementsAre("01", "02"));
    EXPECT_THAT(Time::WidgetPartsFormat(125), ElementsAre("02", "05"));
    EXPECT_EQ(Time::SingleFormat(172799), "1 d");
    EXPECT_EQ(Time::SingleFormat(0), "0 s");

    Time::SetLiteral(TimeInterval::Hour, "{0}h");
    // Braces that hold something other than 0 stay in the text as they are.
    Time::SetLiteral(TimeInterval::Minute, "a {while}");
    EXPECT_EQ(Time::WidgetFormat(3660), "1h a {while}");
}

TEST(TimeTest, FollowsTheTimeOffsetAndTheTimeZone) {
    auto& clock = static_cast<ManualClock&>(Current<Clock>());
    clock.zone = std::chrono::hours(3);
    // It is 21:30 UTC on day 19000, and so 00:30 on day 19001 in the zone of UTC+3.
    clock.now = (19000 * 86400LL + 21 * 3600 + 1800) * 1000;  // half past midnight, local time
    EXPECT_EQ(TimeMachine::NowSeconds(false) - TimeMachine::NowUnixSeconds(false), 10800);
    EXPECT_EQ(TimeMachine::TotalUnixSeconds(TimeMachine::Now()), TimeMachine::NowUnixSeconds(true));
    EXPECT_EQ(PeriodExtensions::Value(Period::Today), 1800);
    EXPECT_EQ(Time::Format(0, TimeFormat::u, ""), "1970-01-01 03:00:00Z");
    TimeMachine::SetTimelapse(3600);
    EXPECT_EQ(TimeMachine::NowUnixSeconds(true) - TimeMachine::NowUnixSeconds(false), 3600);
    EXPECT_EQ(PeriodExtensions::Value(Period::Today), 5400);
    // Local days count: with the extra hour it is 22:30 UTC, which is still day 19000 there.
    EXPECT_EQ(TimeMachine::DayCounter(), 19001);
    EXPECT_EQ(PeriodExtensions::TotalDays(Period::H8), 1);
}

/// A clock in Central Europe on 31 March 2024, one hour after the change to summer time at 01:00 UTC.
class SpringClock final : public Clock {
public:
    static constexpr int64_t Change = 1711846800;
    int64_t UnixMilliseconds() const override { return (Change + 3600) * 1000; }
    std::chrono::seconds ZoneOffset(int64_t unixSeconds) const override {
        return std::chrono::hours(unixSeconds < Change ? 1 : 2);
    }
};

TEST(TimeTest, TodayStartsAtMidnightEvenIfTheClocksChange) {
    Context::Get().Set<Clock>(std::make_shared<SpringClock>());
    EXPECT_EQ(TimeMachine::NowSeconds(true) % TimeMachine::DAY_IN_S, 4 * 3600);
    // Midnight came at 23:00 UTC, under the old offset of one hour. It is now 02:00 UTC, so three
    // hours have passed although the local clock shows four.
    EXPECT_EQ(PeriodExtensions::Value(Period::Today), 3 * 3600);
}

}  // namespace
