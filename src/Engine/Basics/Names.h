#pragma once

#include <array>
#include <string_view>
#include <utility>

#include "Engine/Basics/JsonForm.h"

namespace Engine {

/// An enumeration that designers write as words. Declared beside it:
///
///     template<> inline constexpr auto NamesOf<Blend> = Names<Blend>({{Blend::Normal, "Normal"}, {Blend::Additive,
///     "Additive"}});
template<class T> inline constexpr auto NamesOf = nullptr;

template<class T, size_t Count>
constexpr std::array<std::pair<T, std::string_view>, Count> Names(
    const std::pair<T, std::string_view> (&names)[Count]) {
    return std::to_array(names);
}

/// For `Stored`: writes the word, and reads words only.
template<class T> struct NamedForm {
    static JsonTree Write(T value, const JsonMode&) {
        for (const auto& [known, name] : NamesOf<T>) {
            if (known == value) return std::string(name);
        }
        return static_cast<int>(value);
    }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        std::string expected;
        for (const auto& [known, name] : NamesOf<T>) {
            if (json == name) {
                value = known;
                return;
            }
            expected += (expected.empty() ? "" : ", ") + std::string(name);
        }
        Detail::ThrowUnexpected(("one of " + expected).c_str(), json);
    }
};

}  // namespace Engine
