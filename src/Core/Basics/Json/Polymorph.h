#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

// Values whose class is one of many: records, rewards, offers, conditions. Their JSON begins with "__type", the class's
// short name, which must never change, because players' files hold it.
//
//     DESCRIBE(LevelsRecord) {
//         is.A<ProfileRecord>();
//         is.Marked(Polymorph{});
//         is.Stored<&LevelsRecord::_currentLevel>("CurrentLevel");
//     }
//     is.Stored<&Reward::_items, PolymorphicList<RewardItem>>("Items");        // std::vector of std::shared_ptr
//     is.Stored<&DuelRecord::_opponent, PolymorphicValue<Player>>("Opponent");  // std::shared_ptr<Player>
//
// A `std::shared_ptr` without a form of its own is read and written too; see `JsonForm`.

/// Registers a class under its own name. Subclasses need a mark of their own.
struct Polymorph {};

/// What can't be read in a record of this class, or of one derived from it, is left out instead of failing the whole
/// file; but not as long as a whole file may be found, see `JsonMode`.
struct IgnoreJsonErrors {};

class JsonPolymorph {
public:
    /// The key of a class, empty when it has none; and the class of a key, null when there is none.
    static std::string_view GetTarget(const ClassInfo& info);
    static const ClassInfo* GetClass(std::string_view key);

    /// The class that "__type" names.
    static const ClassInfo* ReadTag(const JsonTree& json);

    /// A value of a map: a class without a key is told by "$type".
    static JsonTree Serialize(Object& value, const JsonMode& mode);

    /// Null for an unknown class, one that is no `wanted`, and a broken value of a class that ignores errors.
    static std::shared_ptr<Object> Deserialize(const JsonTree& json, Type wanted, const JsonMode& mode);

    /// A member or an element of a list: a class without a key has no tag.
    static JsonTree Write(Object& value, const JsonMode& mode);

    /// The elements whose class is known, and what `unknown` makes of the others.
    using Unknown = std::shared_ptr<Object> (*)(const JsonTree& element);
    static std::vector<std::shared_ptr<Object>> ReadList(const JsonTree& json, Type wanted, const JsonMode& mode,
                                                         Unknown unknown = nullptr);
};

/// The object as one of its bases or interfaces.
template<class T> std::shared_ptr<T> CastShared(const std::shared_ptr<Object>& object) {
    return {object, static_cast<T*>(object->GetClass().Cast(object->Address(), TypeOf<T>()))};
}

template<class T> struct PolymorphicValue {
    static JsonTree Write(const std::shared_ptr<T>& value, const JsonMode& mode) {
        return value ? JsonPolymorph::Write(dynamic_cast<Object&>(*value), mode) : JsonTree();
    }
    /// Without a known tag, it is an object of the declared class.
    static void Read(const JsonTree& json, std::shared_ptr<T>& value, const JsonMode& mode) {
        const ClassInfo* info = json.is_object() ? JsonPolymorph::ReadTag(json) : nullptr;
        if (!info) {
            if constexpr (Described<T>) {
                value = nullptr;
                return JsonForm<std::shared_ptr<T>>::Read(json, value, mode);
            }
            throw JsonException("There is no known \"__type\"");
        }
        if (!info->Is<T>()) {
            throw JsonException(std::string(info->name) + " is no " + std::string(ShortName(TypeOf<T>())));
        }
        value = CastShared<T>(ReadObject(*info, json, mode));
    }
};

/// What this version doesn't know is left out, unless the class has a static `Unknown` that stands in for it.
template<class T> struct PolymorphicList {
    static JsonTree Write(const std::vector<std::shared_ptr<T>>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const auto& value : values) {
            if (value) json.push_back(JsonPolymorph::Write(dynamic_cast<Object&>(*value), mode));
        }
        return json;
    }
    static void Read(const JsonTree& json, std::vector<std::shared_ptr<T>>& values, const JsonMode& mode) {
        JsonPolymorph::Unknown unknown = nullptr;
        if constexpr (requires(const JsonTree& element) { T::Unknown(element); })
            unknown = [](const JsonTree& element) -> std::shared_ptr<Object> { return T::Unknown(element); };
        const auto objects = JsonPolymorph::ReadList(json, TypeOf<T>(), mode, unknown);
        values.clear();
        for (const auto& object : objects) values.push_back(CastShared<T>(object));
    }
};

}  // namespace Core
