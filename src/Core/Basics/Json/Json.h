#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Converts values to JSON text and back. Every failure is thrown as a `JsonException` that names the position in the
/// text.
///
/// The JSON form of a value is defined once, in the description of its class:
///     is.Stored<&LevelsRecord::_currentLevel>("CurrentLevel");              // with the form of its type
///     is.Stored<&OfferRecord::_data, PolymorphicValue<OfferData>>("Data");  // with a custom form
///
/// Reading fills an existing value: members that are missing or null in the text keep their value, lists are appended
/// to, and unknown members are ignored. Ordered dictionaries and polymorphic members are replaced instead.
class Json {
public:
    template<class T> static std::string Serialize(const T& value, bool isIndented = false, const JsonMode& mode = {}) {
        return ToText(JsonForm<T>::Write(value, mode), isIndented);
    }
    template<class T> static T Deserialize(std::string_view text, const JsonMode& mode = {}) {
        T value{};
        Read(text, value, mode);
        return value;
    }
    template<class T> static void Read(std::string_view text, T& value, const JsonMode& mode = {}) {
        const JsonTree json = Parse(text);
        try {
            JsonForm<T>::Read(json, value, mode);
        } catch (const JsonException& error) { throw error.In(text); }
    }

    static JsonTree Parse(std::string_view text) { return ParseJson(text); }
    static std::string ToText(const JsonTree& json, bool isIndented = false) { return FormatJson(json, isIndented); }
};

}  // namespace Core
