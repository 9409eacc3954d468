#pragma once

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Json/Polymorph.h"

namespace Core {

/// For `Stored`: a dictionary of polymorphic objects. Each is written with its "__type", or with "$type" if its class
/// has no key. Reading skips entries of unknown classes, or adds their JSON to `unknown` if it is given.
///
///     OrderedDictionary<std::string, std::shared_ptr<Animal>> _animals;
///     is.Stored<&Zoo::_animals, PolymorphicDictionary>("Animals");
struct PolymorphicDictionary {
    template<class Key, class T> using Dictionary = OrderedDictionary<Key, std::shared_ptr<T>>;
    using Unknown = OrderedDictionary<std::string, JsonTree>;

    template<class Key, class T> static JsonTree Write(const Dictionary<Key, T>& dictionary, const JsonMode& mode) {
        JsonTree json = JsonTree::object();
        for (const auto& [key, value] : dictionary)
            json[JsonForm<Dictionary<Key, T>>::ToText(key)] =
                JsonPolymorph::Serialize(dynamic_cast<Object&>(*value), mode);
        return json;
    }

    template<class Key, class T>
    static void Read(const JsonTree& json, Dictionary<Key, T>& dictionary, const JsonMode& mode,
                     Unknown* unknown = nullptr) {
        dictionary.Clear();
        if (json.is_null()) return;
        if (!json.is_object()) Engine::Detail::ThrowUnexpected("an object", json);
        for (const auto& [name, member] : json.items()) {
            try {
                if (!member.is_object()) Engine::Detail::ThrowUnexpected("an object", member);
                const auto value = JsonPolymorph::Deserialize(member, TypeOf<T>(), mode);
                const auto key = value ? JsonForm<Dictionary<Key, T>>::FromText(name) : std::nullopt;
                if (key)
                    dictionary[*key] = CastShared<T>(value);
                else if (unknown && !JsonPolymorph::ReadTag(member))
                    unknown->Merge(name, member);
            } catch (const JsonException& error) { throw error.Within(name); }
        }
    }
};

}  // namespace Core
