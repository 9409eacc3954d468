#pragma once

#include <cstdint>

#include "Core/Core.h"

namespace Core {

/// A period that ends now. The value is its length in seconds; the negative values are explained beside them.
enum class Period : int32_t {
    Undefined = 0,
    Total = -10,    ///< all time
    Today = -20,    ///< since midnight, local time
    Runtime = -25,  ///< since the program started
    Session = -30,  ///< since the session started
    M1 = 60,
    H1 = 3600,
    H2 = 7200,
    H3 = 10800,
    H4 = 14400,
    H8 = 28800,
    D1 = 86400,
    D2 = 172800,
    D3 = 259200,
    D4 = 345600,
    D5 = 432000,
    D6 = 518400,
    D7 = 604800,
    D14 = 1209600,
    D15 = 1296000,
    D30 = 2592000,
    D180 = 15552000
};

class PeriodExtensions {
public:
    /// Returns the length in seconds. For `Total` it is the largest `int64_t`, so nothing may be added to it.
    static int64_t Value(Period period);
    static int64_t TotalDays(Period period);  ///< in whole days, at least 1

    /// Returns the start of the session in Unix seconds, or 0 before the first session.
    static int64_t SessionTimestamp() { return Current<Session>().Timestamp; }
    static void SetSessionTimestamp(int64_t unixSeconds) { Current<Session>().Timestamp = unixSeconds; }

private:
    struct Session {
        int64_t Timestamp = 0;
    };
};

}  // namespace Core

namespace Engine {

template<>
inline constexpr auto NamesOf<Core::Period> = [] {
    using enum Core::Period;
    return Names<Core::Period>({
        {Undefined, "Undefined"},
        {Total, "Total"},
        {Today, "Today"},
        {Runtime, "Runtime"},
        {Session, "Session"},
        {M1, "M1"},
        {H1, "H1"},
        {H2, "H2"},
        {H3, "H3"},
        {H4, "H4"},
        {H8, "H8"},
        {D1, "D1"},
        {D2, "D2"},
        {D3, "D3"},
        {D4, "D4"},
        {D5, "D5"},
        {D6, "D6"},
        {D7, "D7"},
        {D14, "D14"},
        {D15, "D15"},
        {D30, "D30"},
        {D180, "D180"},
    });
}();

}  // namespace Engine
