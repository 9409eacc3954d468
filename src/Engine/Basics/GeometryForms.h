#pragma once

#include <optional>
#include <string_view>

#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/JsonForm.h"

namespace Engine {

/// A vector is written as [x, y].
template<> struct JsonForm<Vector2> {
    static JsonTree Write(Vector2 value, const JsonMode& mode) {
        return JsonForm<std::array<float, 2>>::Write({value.x, value.y}, mode);
    }
    static void Read(const JsonTree& json, Vector2& value, const JsonMode& mode) {
        std::array<float, 2> numbers{};
        JsonForm<std::array<float, 2>>::Read(json, numbers, mode);
        value = {numbers[0], numbers[1]};
    }
};

/// Parses "#RRGGBB" or "#RRGGBBAA". Returns nothing for any other text.
std::optional<Colour> ReadColour(std::string_view text);

template<> struct JsonForm<Colour> {
    static JsonTree Write(Colour value, const JsonMode& mode);
    static void Read(const JsonTree& json, Colour& value, const JsonMode& mode);
};

}  // namespace Engine
