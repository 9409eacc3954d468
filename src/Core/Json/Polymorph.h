#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

// Values whose class is one of many: records, rewards, offers. Their JSON begins with "__type", the class's name.
//
//     DESCRIBE(LevelsRecord) {
//         is.A<ProfileRecord>();
//         is.Marked(Polymorph{});
//         is.Stored<&LevelsRecord::_currentLevel>("CurrentLevel");
//     }
//     is.Stored<&Reward::_items, PolymorphicList<RewardItem>>("Items");        // std::vector<std::shared_ptr<RewardItem>>
//     is.Stored<&DuelRecord::_opponent, PolymorphicValue<Player>>("Opponent");  // std::shared_ptr<Player>

/// Registers a class under its own name. Subclasses need a mark of their own.
struct Polymorph {};

/// What can't be read of this class, or of one derived from it, is left out instead of failing the whole file.
struct IgnoreJsonErrors {};

class JsonPolymorph {
public:
    static constexpr const char* Tag = "__type";

    /// The key of a class, empty when it has none; and the class of a key, null when there is none.
    static std::string_view GetTarget(const ClassInfo& info);
    static const ClassInfo* GetClass(std::string_view key);
    static std::vector<std::string_view> Keys();

    /// The value's JSON with its tag: "__type", or "$type" with the qualified name for a class without a key.
    static JsonTree Serialize(Object& value, const JsonMode& mode);

    /// Null for an unknown class, one that is no `wanted`, and a broken value of a class that ignores errors.
    static std::shared_ptr<Object> Deserialize(const JsonTree& json, Type wanted, const JsonMode& mode);

    /// "__type" of a class with a key and nothing otherwise, as lists and single values have it.
    static JsonTree WriteTagged(Object& value, const JsonMode& mode);
    static std::shared_ptr<Object> Make(const ClassInfo& info, const JsonTree& json, const JsonMode& mode);
    static const ClassInfo* ReadTag(const JsonTree& json);
};

template<class T>
std::shared_ptr<T> CastShared(const std::shared_ptr<Object>& object) {
    return object ? std::shared_ptr<T>(object, static_cast<T*>(object->GetClass().Cast(object->Address(), TypeOf<T>()))) : nullptr;
}

template<class T>
struct PolymorphicValue {
    static JsonTree Write(const std::shared_ptr<T>& value, const JsonMode& mode) { return value ? JsonPolymorph::WriteTagged(*value, mode) : JsonTree(); }
    static void Read(const JsonTree& json, std::shared_ptr<T>& value, const JsonMode& mode) {
        const ClassInfo* info = JsonPolymorph::ReadTag(json);
        if (!info) info = &T::Class();
        if (!info->Is(TypeOf<T>())) throw JsonException(std::string(info->name) + " is no " + std::string(ShortName(TypeOf<T>())));
        value = CastShared<T>(JsonPolymorph::Make(*info, json, mode));
    }
};

/// Elements without a tag, or with an unknown one, are left out.
template<class T>
struct PolymorphicList {
    static JsonTree Write(const std::vector<std::shared_ptr<T>>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const auto& value : values) json.push_back(JsonPolymorph::WriteTagged(*value, mode));
        return json;
    }
    static void Read(const JsonTree& json, std::vector<std::shared_ptr<T>>& values, const JsonMode& mode) {
        if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list", json);
        values.clear();
        for (size_t index = 0; index < json.size(); ++index) {
            try {
                if (!json[index].is_object()) Engine::Detail::ThrowUnexpected("an object", json[index]);
                const ClassInfo* info = JsonPolymorph::ReadTag(json[index]);
                if (!info) continue;
                if (!info->Is(TypeOf<T>())) throw JsonException(std::string(info->name) + " is no " + std::string(ShortName(TypeOf<T>())));
                values.push_back(CastShared<T>(JsonPolymorph::Make(*info, json[index], mode)));
            } catch (const JsonException& error) {
                throw error.Within("[" + std::to_string(index) + "]");
            }
        }
    }
};

/// Entries that know their own key, stored as a plain list. Of two with the same key the first one stays.
template<class Entry>
struct MappedList {
    template<class Dictionary>
    static JsonTree Write(const Dictionary& dictionary, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const auto& [key, value] : dictionary) json.push_back(JsonForm<Entry>::Write(*value, mode));
        return json;
    }
    template<class Dictionary>
    static void Read(const JsonTree& json, Dictionary& dictionary, const JsonMode& mode) {
        if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list", json);
        dictionary.Clear();
        for (size_t index = 0; index < json.size(); ++index) {
            if (json[index].is_null()) continue;
            auto value = std::make_shared<Entry>();
            Engine::Detail::ReadElement(*value, json[index], mode, index);
            const std::string key = value->Key();
            if (dictionary.Contains(key)) LogRepeated(key);
            else dictionary.Add(key, std::move(value));
        }
    }

private:
    static void LogRepeated(const std::string& key) { Engine::Log::Error("[Json] The entry \"" + key + "\" stands twice; the first one counts"); }
};

/// An object that a record owns.
template<class T>
struct Owned {
    static JsonTree Write(const std::shared_ptr<T>& value, const JsonMode& mode) { return value ? JsonForm<T>::Write(*value, mode) : JsonTree(); }
    static void Read(const JsonTree& json, std::shared_ptr<T>& value, const JsonMode& mode) {
        if (!value) value = std::make_shared<T>();
        JsonForm<T>::Read(json, *value, mode);
    }
};

}  // namespace Core
