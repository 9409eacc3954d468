#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

// Polymorphic values, such as records, rewards, offers and conditions. Their JSON begins with "__type", the short name
// of the class. It must never change, because players' files contain it.
//
//     DESCRIBE(LevelsRecord) {
//         is.A<ProfileRecord>();
//         is.Marked(Polymorph{});
//         is.Stored<&LevelsRecord::_currentLevel>("CurrentLevel");
//     }
//     is.Stored<&OfferRecord::_data, PolymorphicValue<OfferData>>("Data");                    // a shared_ptr
//     is.Stored<&AdvertConfig::Requirements, PolymorphicList<IRequirement>>("Requirements");  // a vector of them
//
// A `std::shared_ptr` can also be stored without one of these forms; see `JsonForm`.

/// A mark for classes that "__type" can name. Subclasses need their own mark.
struct Polymorph {};

/// A mark for classes whose unreadable members are skipped instead of failing the whole file. Also applies to derived
/// classes. Has no effect while an intact copy of the file may still be found; see `JsonMode::rejectsBrokenRecords`.
struct IgnoreJsonErrors {};

class JsonPolymorph {
public:
    /// Returns the key of a class, which is its "__type", or an empty text if it has none.
    static std::string_view GetTarget(const ClassInfo& info);

    /// Returns the class with this key, or null.
    static const ClassInfo* GetClass(std::string_view key);

    /// Returns the class that "__type" names, or null.
    static const ClassInfo* ReadTag(const JsonTree& json);

    /// Writes a value of a dictionary. A class without a key is written with "$type" instead.
    static JsonTree Serialize(Object& value, const JsonMode& mode);

    /// Reads a value of a dictionary. Returns null if its class is unknown or not derived from `base`. Also returns
    /// null if an object of a class marked with `IgnoreJsonErrors` cannot be read even without its broken members.
    static std::shared_ptr<Object> Deserialize(const JsonTree& json, Type base, const JsonMode& mode);

    /// Writes a member of a class or an element of a list. A class without a key is written without a tag.
    static JsonTree Write(Object& value, const JsonMode& mode);

    /// Reads a list. Elements of unknown classes are an error in settings (`rejectsUnknownMembers`). Elsewhere they are
    /// replaced by the result of `unknown`, or skipped if it is null.
    using Unknown = std::shared_ptr<Object> (*)(const JsonTree& element);
    static std::vector<std::shared_ptr<Object>> ReadList(const JsonTree& json, Type base, const JsonMode& mode,
                                                         Unknown unknown = nullptr);
};

/// Casts an object to one of its bases or interfaces.
template<class T> std::shared_ptr<T> CastShared(const std::shared_ptr<Object>& object) {
    return {object, static_cast<T*>(object->GetClass().Cast(object->Address(), TypeOf<T>()))};
}

/// For `Stored`: a single polymorphic object.
template<class T> struct PolymorphicValue {
    static JsonTree Write(const std::shared_ptr<T>& value, const JsonMode& mode) {
        return value ? JsonPolymorph::Write(dynamic_cast<Object&>(*value), mode) : JsonTree();
    }
    /// Reads an object of the declared class if there is no known tag.
    static void Read(const JsonTree& json, std::shared_ptr<T>& value, const JsonMode& mode) {
        const ClassInfo* info = json.is_object() ? JsonPolymorph::ReadTag(json) : nullptr;
        if (!info) {
            if constexpr (Described<T>) {
                value = nullptr;
                return JsonForm<std::shared_ptr<T>>::Read(json, value, mode);
            }
            throw JsonException("Missing or unknown \"__type\"");
        }
        if (!info->Is<T>()) {
            throw JsonException(std::string(info->name) + " is not derived from " +
                                std::string(ShortName(TypeOf<T>())));
        }
        value = CastShared<T>(ReadObject(*info, json, mode));
    }
};

/// For `Stored`: a list of polymorphic objects. Elements of unknown classes are an error in settings. Elsewhere they
/// are skipped, unless T has a static function `Unknown` that makes a placeholder for them.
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
