/*
 * Converts between local times and ISO 8601 texts. Reading takes the date and time first, then the
 * rest as fraction and zone; a time with a zone is reduced to UTC and then moved to local time.
 */
#include "Core/Toolbox/DateText.h"

#include <fmt/chrono.h>

#include <cstdio>

namespace Core {

std::string DateToText(DateTime date) {
    return fmt::format("{:%Y-%m-%dT%H:%M:%SZ}", fmt::gmtime(static_cast<time_t>(TimeMachine::TotalUnixSeconds(date))));
}

DateTime DateFromText(std::string_view text) {
    const std::string whole(text);  // `sscanf` needs a terminated string
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, end = 0;
    // `%n` is not counted, so six fields mean success; `end` is then where the fraction or zone
    // begins.
    const int count =
        std::sscanf(whole.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d%n", &year, &month, &day, &hour, &minute, &second, &end);
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    const bool isTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    if (count != 6 || !date.ok() || !isTime) throw std::invalid_argument("Not a date");
    const DateTime dateTime = std::chrono::local_days(date) + std::chrono::hours(hour) + std::chrono::minutes(minute) +
                              std::chrono::seconds(second);

    std::string_view zone = std::string_view(whole).substr(static_cast<size_t>(end));
    // For ".123" without a zone the search returns `npos`, which `std::min` limits to the length.
    if (zone.starts_with('.')) zone.remove_prefix(std::min(zone.find_first_not_of("0123456789", 1), zone.size()));
    if (zone.empty()) return dateTime;
    if (zone == "Z") return TimeMachine::ToLocal(TimeMachine::TotalSeconds(dateTime));
    char sign = 0;
    if (std::sscanf(zone.data(), "%c%2d:%2d%n", &sign, &hour, &minute, &end) != 3 ||
        static_cast<size_t>(end) != zone.size() || (sign != '+' && sign != '-'))
        throw std::invalid_argument("Not a time zone");
    // The sign applies to hours and minutes together: "-03:30" gives 210 * -60 = -12600, so 12:00
    // becomes 15:30 UTC.
    const int64_t ahead = (hour * 60 + minute) * (sign == '-' ? -60 : 60);
    return TimeMachine::ToLocal(TimeMachine::TotalSeconds(dateTime) - ahead);
}

}  // namespace Core
