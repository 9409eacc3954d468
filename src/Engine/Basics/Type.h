#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Identifies a type at run time. There is one record for each type, so two `Type` values are equal if they stand for
/// the same type.
struct TypeRecord {
    std::string_view name;  // with the namespace: "Engine::Task<int>"
};
using Type = const TypeRecord*;

namespace Detail {

template<class T> constexpr std::string_view FullName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    text.remove_suffix(1);
    return text;
}

template<class T> inline constexpr TypeRecord typeRecord{FullName<T>()};

}  // namespace Detail

template<class T> constexpr Type TypeOf() { return &Detail::typeRecord<T>; }

/// Returns the class's name without its namespace: "LevelTracker".
constexpr std::string_view ShortName(Type type) {
    const size_t arguments = type->name.find('<');
    const size_t colon = type->name.substr(0, arguments).rfind(':');
    return type->name.substr(colon == std::string_view::npos ? 0 : colon + 1);
}

/// Returns the class's name with its namespace, as in logs and files: "Game.LevelTracker".
std::string QualifiedName(Type type);

}  // namespace Engine
