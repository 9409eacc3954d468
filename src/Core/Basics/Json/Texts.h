#pragma once

#include <array>
#include <chrono>
#include <span>
#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Basics/Geometry.h"

namespace Core {

// Values that are stored as a single text.

/// Reads a value with `parse`, a function that throws if the text is malformed. The `JsonException` names the type.
template<class Parse> void ReadText(const JsonTree& json, Type type, Parse parse) {
    const bool isText = json.is_string();
    const std::string text = isText ? json.get<std::string>() : json.dump();
    try {
        if (!isText) throw std::invalid_argument(text);
        parse(std::string_view(text));
    } catch (const std::exception&) {
        throw JsonException("Error parsing " + QualifiedName(type) + (isText ? " string: " : " object: ") + text);
    }
}

/// For `Stored`: coordinates with up to three decimals, "1.235;-0.5;2".
struct VectorText {
    template<size_t Size> static JsonTree Write(const std::array<float, Size>& vector, const JsonMode&) {
        return Join(vector);
    }
    template<size_t Size> static void Read(const JsonTree& json, std::array<float, Size>& vector, const JsonMode&) {
        ReadText(json, TypeOf<std::array<float, Size>>(), [&](std::string_view text) { Split(text, vector); });
    }
    static JsonTree Write(Vector2 vector, const JsonMode&) { return Join(std::array{vector.x, vector.y}); }
    static void Read(const JsonTree& json, Vector2& vector, const JsonMode& mode) {
        std::array<float, 2> parts{};
        Read(json, parts, mode);
        vector = {parts[0], parts[1]};
    }

private:
    static std::string Join(std::span<const float> numbers);
    static void Split(std::string_view text, std::span<float> numbers);
};

/// A duration in units of 100 nanoseconds.
using TimeSpan = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;

/// Converts a duration to a text like "01:30:00" or "-1.02:03:04.5000000" (days before the first dot) and back.
/// `TimeSpanFromText` also reads "7" as days and "01:30" as hours and minutes, and throws `std::invalid_argument` for a
/// malformed text.
std::string TimeSpanToText(TimeSpan value);
TimeSpan TimeSpanFromText(std::string_view text);

}  // namespace Core

template<> struct Engine::JsonForm<Core::TimeSpan> {
    static JsonTree Write(Core::TimeSpan value, const JsonMode&) { return Core::TimeSpanToText(value); }
    static void Read(const JsonTree& json, Core::TimeSpan& value, const JsonMode&) {
        Core::ReadText(json, TypeOf<Core::TimeSpan>(),
                       [&](std::string_view text) { value = Core::TimeSpanFromText(text); });
    }
};
