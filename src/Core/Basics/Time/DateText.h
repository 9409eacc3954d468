#pragma once

#include <string>
#include <string_view>

#include "Core/Basics/Json/Texts.h"
#include "Core/Basics/Time/TimeMachine.h"

namespace Core {

/// What the player's clock shows, as a text that means the same everywhere: "2024-05-01T12:00:00Z". Reads other zones
/// ("+03:00") and parts of a second as well; a text without a zone is the player's own time. Throws
/// `std::invalid_argument`.
std::string DateToText(DateTime date);
DateTime DateFromText(std::string_view text);

}  // namespace Core

template<> struct Engine::JsonForm<Core::DateTime> {
    static JsonTree Write(Core::DateTime date, const JsonMode&) { return Core::DateToText(date); }
    static void Read(const JsonTree& json, Core::DateTime& date, const JsonMode&) {
        Core::ReadText(json, TypeOf<Core::DateTime>(), [&](std::string_view text) { date = Core::DateFromText(text); });
    }
};
