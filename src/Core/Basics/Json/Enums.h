#pragma once

#include <charconv>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Basics/Strings.h"

namespace Core {

// Enumerations whose names stand in files; see `NamesOf` for where they are declared. Without a form of its own, an
// enumeration is a plain number.

/// The name of a value, or its number when it has none.
template<class T> std::string EnumToText(T value) {
    for (const auto& [known, name] : NamesOf<T>) {
        if (known == value) return std::string(name);
    }
    return std::to_string(static_cast<std::underlying_type_t<T>>(value));
}

/// Nothing when the text is neither a name nor a number.
template<class T> std::optional<T> EnumFromText(std::string_view text, bool ignoresCase = false) {
    for (const auto& [known, name] : NamesOf<T>) {
        if (name == text || (ignoresCase && EqualsIgnoringCase(name, text))) return known;
    }
    std::underlying_type_t<T> number{};
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end.ec != std::errc() || end.ptr != text.data() + text.size()) return {};
    return static_cast<T>(number);
}

/// Throws for what is neither a text nor a whole number.
void CheckEnumToken(const JsonTree& json, Type type);
void LogUnknownKey(std::string_view text, Type type);

/// An enumeration as its name. One that this version does not know leaves the member as it was.
///
///     template<> struct Engine::JsonForm<Core::Period> : Core::EnumName<Core::Period> {};
template<class T> struct EnumName {
    static JsonTree Write(T value, const JsonMode&) { return EnumToText(value); }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        CheckEnumToken(json, TypeOf<T>());
        value = EnumFromText<T>(json.is_string() ? json.get<std::string>() : json.dump()).value_or(value);
    }
};

/// An enumeration as its number, which also reads names. Any other text fails.
template<class T> struct EnumNumber {
    static JsonTree Write(T value, const JsonMode&) { return static_cast<std::underlying_type_t<T>>(value); }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        CheckEnumToken(json, TypeOf<T>());
        const auto known = EnumFromText<T>(json.is_string() ? json.get<std::string>() : json.dump());
        if (!known) {
            throw JsonException("Error converting value " + json.dump() + " to type '" + QualifiedName(TypeOf<T>()) +
                                "'.");
        }
        value = *known;
    }
};

}  // namespace Core
