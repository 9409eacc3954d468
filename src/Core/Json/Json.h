#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Text and values. Every failure reaches the caller as a `JsonException` that names the place.
class Json {
public:
    template<class T>
    static std::string Serialize(const T& value, bool isIndented = false) {
        return ToText(JsonForm<T>::Write(value, {}), isIndented);
    }
    template<class T>
    static T Deserialize(std::string_view text) {
        T value{};
        Read(text, value);
        return value;
    }
    template<class T>
    static void Read(std::string_view text, T& value) {
        JsonForm<T>::Read(Parse(text), value, {});
    }

    static JsonTree Parse(std::string_view text);

    /// Broken letters are replaced: one cut nickname must not stop the saving.
    static std::string ToText(const JsonTree& json, bool isIndented = false);
};

}  // namespace Core
