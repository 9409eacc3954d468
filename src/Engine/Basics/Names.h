#pragma once

#include <array>
#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "Engine/Basics/Strings.h"

namespace Engine {

/// The names of an enumeration's values in files. Specialised next to the enumeration:
///
///     template<> inline constexpr auto NamesOf<Blend> =
///         Names<Blend>({{Blend::Normal, "Normal"}, {Blend::Additive, "Additive"}});
template<class T> inline constexpr auto NamesOf = nullptr;

template<class T>
concept HasNames = !std::is_same_v<std::remove_cv_t<decltype(NamesOf<T>)>, std::nullptr_t>;

template<class T, size_t Count>
constexpr std::array<std::pair<T, std::string_view>, Count> Names(
    const std::pair<T, std::string_view> (&names)[Count]) {
    return std::to_array(names);
}

/// Returns the name of a value, or its number if it has none.
template<class T> std::string EnumToText(T value) {
    if constexpr (HasNames<T>) {
        for (const auto& [candidate, name] : NamesOf<T>) {
            if (candidate == value) return std::string(name);
        }
    }
    return std::to_string(static_cast<std::underlying_type_t<T>>(value));
}

/// Parses a name or a number. Returns nothing if the text is neither.
template<class T> std::optional<T> EnumFromText(std::string_view text, bool ignoresCase = false) {
    if constexpr (HasNames<T>) {
        for (const auto& [value, name] : NamesOf<T>) {
            if (name == text || (ignoresCase && EqualsIgnoringCase(name, text))) return value;
        }
    }
    std::underlying_type_t<T> number{};
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end.ec != std::errc() || end.ptr != text.data() + text.size()) return {};
    return static_cast<T>(number);
}

}  // namespace Engine
