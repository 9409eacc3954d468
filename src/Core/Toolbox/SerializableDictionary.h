/*
 * Stores a dictionary in JSON as a list of key and value pairs, so that a key can be of any type
 * with a `JsonForm`. The form of the dictionary passes each pair to the form of the entry, which
 * uses those of the key and the value. Both read through `ReadMember`, so "_entries", "_key" and
 * "_value" are all mandatory.
 */
#pragma once

#include <fmt/format.h>

#include "Core/Basics/Collections/OrderedDictionary.h"

namespace Core {

/// An ordered dictionary for settings whose keys are numbers, enumerations or references instead of names:
///     {"_entries": [{"_key": 0.5, "_value": "sad"}, {"_key": 1, "_value": "happy"}]}
/// If a key occurs twice, its entry has the position of the first and the value of the last occurrence.
template<class Key, class Value> class SerializableDictionary : public OrderedDictionary<Key, Value> {
public:
    using OrderedDictionary<Key, Value>::OrderedDictionary;
};

template<class TKey, class TValue> struct SerializableEntry {
    TKey Key{};
    TValue Value{};
};

}  // namespace Core

template<class Key, class Value> struct Engine::JsonForm<Core::SerializableEntry<Key, Value>> {
    static JsonTree Write(const Core::SerializableEntry<Key, Value>& entry, const JsonMode& mode) {
        JsonTree json;
        json["_key"] = JsonForm<Key>::Write(entry.Key, mode);
        json["_value"] = JsonForm<Value>::Write(entry.Value, mode);
        return json;
    }
    static void Read(const JsonTree& json, Core::SerializableEntry<Key, Value>& entry, const JsonMode& mode) {
        ReadMember(json, "_key", entry.Key, mode);
        ReadMember(json, "_value", entry.Value, mode);
    }

    // An exception from a nested form passes through `Within` at each level: one from a bad value
    // gets "_value" here, then "_entries" from the call for the dictionary.
    template<class T> static void ReadMember(const JsonTree& json, const char* name, T& value, const JsonMode& mode) {
        const auto member = json.find(name);
        if (member == json.end()) throw JsonException(fmt::format("Missing member \"{}\"", name));
        try {
            JsonForm<T>::Read(*member, value, mode);
        } catch (const JsonException& error) { throw error.Within(name); }
    }
};

template<class Key, class Value> struct Engine::JsonForm<Core::SerializableDictionary<Key, Value>> {
    using Entry = Core::SerializableEntry<Key, Value>;

    static JsonTree Write(const Core::SerializableDictionary<Key, Value>& dictionary, const JsonMode& mode) {
        JsonTree json;
        // Made an array at once, so that an empty dictionary still has the member that `Read`
        // requires.
        JsonTree& entries = json["_entries"] = JsonTree::array();
        for (const auto& [key, value] : dictionary) entries.push_back(JsonForm<Entry>::Write({key, value}, mode));
        return json;
    }
    static void Read(const JsonTree& json, Core::SerializableDictionary<Key, Value>& dictionary, const JsonMode& mode) {
        // The entries go into a list of their own first. If one of them is malformed, the
        // exception leaves before `Clear`, and the dictionary keeps its content.
        std::vector<Entry> entries;
        JsonForm<Entry>::ReadMember(json, "_entries", entries, mode);
        dictionary.Clear();
        for (auto& [key, value] : entries) dictionary[key] = std::move(value);
    }
};
