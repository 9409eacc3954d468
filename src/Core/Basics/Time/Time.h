#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Core/Core.h"

namespace Core {

enum class TimeInterval { Day, Hour, Minute, Second };
enum class TimeFormat {
    dd_hh_mm_ss,    ///< 01:02:03:04
    d_h_m_s_short,  ///< 1 d 2 h: the largest unit and the next smaller one
    d_h_m_s,        ///< 1 d 2 h 3 m 4 s
    u,              ///< 2024-05-01 12:00:00Z: the local time at this Unix second
    g,              ///< the local time in the format of the player's country
    d_h_m           ///< like `d_h_m_s_short`, but without seconds
};

/// Formats durations as short texts.
class Time {
public:
    static std::string Format(int64_t seconds, TimeFormat format, const std::string& separator);
    static std::string WidgetFormat(int64_t seconds) { return Format(seconds, TimeFormat::d_h_m_s_short, " "); }

    /// Returns the two fields of a countdown: "1 d" and "2 h", or "02" and "05" if less than a day is left.
    static std::array<std::string, 2> WidgetPartsFormat(int64_t seconds);

    /// Returns only the largest unit, rounded down: "59 m".
    static std::string SingleFormat(int64_t seconds);

    /// Sets the text of a unit, with "{0}" for the number. The localization sets all four.
    static void SetLiteral(TimeInterval interval, std::string literal);
};

}  // namespace Core
