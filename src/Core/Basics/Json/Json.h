#pragma once

#include <string>
#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Text and values. Every failure reaches the caller as a `JsonException` that names the place.
///
/// How a value looks in JSON is said once, in the description of its class:
///     is.Stored<&Chest::_coins>("Coins");                           // numbers, texts, lists, described structs
///     is.Stored<&Chest::_price, PolymorphicValue<IPack>>("Price");  // with a form of its own
///
/// Reading fills a constructed value: what the text lacks, or has as null, stays as the constructor left it; lists gain
/// elements; unknown members are ignored. The forms of `Core/Basics/Json` and of dictionaries replace what was there.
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
