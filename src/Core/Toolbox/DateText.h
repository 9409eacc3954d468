#pragma once

#include <string>
#include <string_view>

#include "Core/Basics/Json/Texts.h"
#include "Core/Basics/Time/TimeMachine.h"

namespace Core {

/// Converts a local date and time to a UTC text like "2024-05-01T12:00:00Z" and back. `DateFromText` also reads other
/// time zones ("+03:00") and ignores fractions of a second. A text without a time zone is local time. Throws
/// `std::invalid_argument` for a malformed text.
std::string DateToText(DateTime date);
DateTime DateFromText(std::string_view text);

}  // namespace Core

template<> struct Engine::JsonForm<Core::DateTime> {
    static JsonTree Write(Core::DateTime date, const JsonMode&) { return Core::DateToText(date); }
    static void Read(const JsonTree& json, Core::DateTime& date, const JsonMode&) {
        Core::ReadText(json, TypeOf<Core::DateTime>(), [&](std::string_view text) { date = Core::DateFromText(text); });
    }
};
