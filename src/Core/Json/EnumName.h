#pragma once

#include <charconv>

#include "Core/Core.h"
#include "Engine/Objects/Names.h"

namespace Core {

/// An enumeration as its name; a value without one is its number, as a text. Saves may hold either, or a number, and a
/// name that this version does not know leaves the member as it was.
template<class T>
struct EnumName {
    static JsonTree Write(T value, const JsonMode& mode) {
        const JsonTree name = NamedForm<T>::Write(value, mode);
        return name.is_string() ? name : JsonTree(std::to_string(name.get<int>()));
    }
    static void Read(const JsonTree& json, T& value, const JsonMode& mode) {
        if (json.is_number_integer()) return JsonForm<T>::Read(json, value, mode);
        if (!json.is_string()) Engine::Detail::ThrowUnexpected("a name", json);
        const std::string& text = json.get_ref<const std::string&>();
        for (const auto& [known, name] : NamesOf<T>) {
            if (name == text) value = known;
        }
        int number = 0;
        const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
        if (!text.empty() && end.ec == std::errc() && end.ptr == text.data() + text.size()) value = static_cast<T>(number);
    }
};

}  // namespace Core
