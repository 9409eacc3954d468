#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Core/Core.h"

namespace Core {

enum class TimeInterval { Day, Hour, Minute, Second };
enum class TimeFormat {
    dd_hh_mm_ss,    ///< 01:02:03:04
    d_h_m_s_short,  ///< 1 d 2 h: the largest unit and the one after it
    d_h_m_s,        ///< 1 d 2 h 3 m 4 s
    u,              ///< 2024-05-01 12:00:00Z: what the player's clock shows at this Unix second
    g,              ///< the same as his country writes it
    d_h_m           ///< like the short one, but never seconds
};

/// Durations as short texts.
class Time {
public:
    static std::string Format(int64_t seconds, TimeFormat format, const std::string& separator);
    static std::string WidgetFormat(int64_t seconds) { return Format(seconds, TimeFormat::d_h_m_s_short, " "); }

    /// For a countdown of two fields: "1 d" and "2 h", or "02" and "05".
    static std::array<std::string, 2> WidgetPartsFormat(int64_t seconds);

    /// The largest whole unit: "59 m".
    static std::string SingleFormat(int64_t seconds);

    /// The text of a unit, with "{0}" for the number. Localization sets all four.
    static void SetLiteral(TimeInterval interval, std::string literal);
};

}  // namespace Core
