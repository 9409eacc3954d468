#pragma once

#include <array>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <type_traits>
#include <vector>

#include "Engine/Basics/JsonTree.h"
#include "Engine/Basics/Names.h"
#include "Engine/Basics/Type.h"

namespace Engine {

class ClassInfo;
class Object;

/// Resolves paths in a template to objects and components while the template is instantiated.
class IObjectLinks {
public:
    virtual ~IObjectLinks() = default;

    /// Returns the object at the path if it is of this type, or else its first component that is. Throws if there is
    /// none.
    void* Find(const std::string& path, Type wanted);

    /// Calls `fits` with the object at the path and then with each of its components, until it returns true. Returns
    /// false if it never does.
    virtual bool Find(const std::string& path, const std::function<bool(Object&)>& fits) = 0;
};

/// Options for converting between values and JSON. They differ between saves and the files that designers write.
struct JsonMode {
    bool rejectsUnknownMembers = false;  // for designers' files, to find misspellings; saves may be of other versions
    bool writesNulls = false;
    bool rejectsBrokenRecords = false;  // instead of skipping them, if there may be an intact copy of the save
    IObjectLinks* links = nullptr;      // set while a template is instantiated
    JsonTree (*writeInteger)(long long value, size_t bytes) = nullptr;  // custom format for integers and enumerations
};

/// Converts one type to and from JSON: `Write` returns its tree, `Read` fills an existing value. New types need a
/// specialisation, except for described structs and classes.
template<class T, class = void> struct JsonForm;

namespace Detail {

JsonTree WriteDescribed(const ClassInfo& info, const void* object, const JsonMode& mode,
                        JsonTree json = JsonTree::object());
void ReadDescribed(const ClassInfo& info, void* object, const JsonTree& json, const JsonMode& mode);
JsonTree WriteFloat(float value);
double ReadNumber(const JsonTree& json);
long long ReadInteger(const JsonTree& json, long long min, unsigned long long max);
std::string ReadEnumText(const JsonTree& json, Type type);  ///< a name, or a number as text
[[noreturn]] void ThrowUnexpected(const char* expected, const JsonTree& found);
[[noreturn]] void ThrowNoValue(const JsonTree& found, Type type);

/// Read and write the tag "$type", which names a class. Reading returns null if the tag is missing or the class
/// unknown.
const ClassInfo* ReadTypeTag(const JsonTree& json, const char* key = "$type");
JsonTree WriteTypeTag(const ClassInfo& info);

std::shared_ptr<Object> ReadOwned(const JsonTree& json, const std::shared_ptr<Object>& existing,
                                  const ClassInfo& declared, const JsonMode& mode);
JsonTree WriteOwned(Object& value, const ClassInfo& declared, const JsonMode& mode);

template<class T> void ReadElement(T& value, const JsonTree& json, const JsonMode& mode, size_t index) {
    try {
        JsonForm<T>::Read(json, value, mode);
    } catch (const JsonException& error) { throw error.Within("[" + std::to_string(index) + "]"); }
}

}  // namespace Detail

template<class T>
concept Described = requires { T::Class(); };

/// Returns the class's own description. Does not compile for a class that only inherits one, since it would be taken
/// for its base class.
template<Described T> const ClassInfo& ClassOf() {
    static_assert(std::is_same_v<typename T::DescribedClass, std::remove_const_t<T>>,
                  "This class inherits a description and needs one of its own");
    return T::Class();
}

template<> struct JsonForm<bool> {
    static JsonTree Write(bool value, const JsonMode&) { return value; }
    static void Read(const JsonTree& json, bool& value, const JsonMode&) {
        if (!json.is_boolean()) Detail::ThrowUnexpected("true or false", json);
        value = json.get<bool>();
    }
};

template<class T> struct JsonForm<T, std::enable_if_t<std::is_integral_v<T>>> {
    static JsonTree Write(T value, const JsonMode& mode) {
        return mode.writeInteger ? mode.writeInteger(static_cast<long long>(value), sizeof value) : JsonTree(value);
    }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        value = static_cast<T>(Detail::ReadInteger(json, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
};

template<class T> struct JsonForm<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static JsonTree Write(T value, const JsonMode&) {
        if constexpr (std::is_same_v<T, float>)
            return Detail::WriteFloat(value);
        else
            return value;
    }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        value = static_cast<T>(Detail::ReadNumber(json));
    }
};

/// Writes an enumeration as a number. Reads numbers and names; an unknown name is an error.
template<class T> struct NumberForm {
    static JsonTree Write(T value, const JsonMode& mode) {
        using Number = std::underlying_type_t<T>;
        return JsonForm<Number>::Write(static_cast<Number>(value), mode);
    }
    static void Read(const JsonTree& json, T& value, const JsonMode&) {
        const auto found = EnumFromText<T>(Detail::ReadEnumText(json, TypeOf<T>()));
        if (!found) Detail::ThrowNoValue(json, TypeOf<T>());
        value = *found;
    }
};

/// Writes an enumeration as its name if it has names (see `NamesOf`), and otherwise as a number. Reads both. An unknown
/// name is an error in designers' files. In a save, which a newer version may have written, it leaves the value
/// unchanged.
template<class T> struct JsonForm<T, std::enable_if_t<std::is_enum_v<T>>> {
    static JsonTree Write(T value, const JsonMode& mode) {
        return HasNames<T> && !mode.writeInteger ? JsonTree(EnumToText(value)) : NumberForm<T>::Write(value, mode);
    }
    static void Read(const JsonTree& json, T& value, const JsonMode& mode) {
        if (!HasNames<T> || mode.rejectsUnknownMembers) return NumberForm<T>::Read(json, value, mode);
        value = EnumFromText<T>(Detail::ReadEnumText(json, TypeOf<T>())).value_or(value);
    }
};

template<> struct JsonForm<std::string> {
    static JsonTree Write(const std::string& value, const JsonMode&) { return value; }
    static void Read(const JsonTree& json, std::string& value, const JsonMode&) {
        if (!json.is_string()) Detail::ThrowUnexpected("a string", json);
        value = json.get_ref<const std::string&>();
    }
};

template<class T> struct JsonForm<std::optional<T>> {
    static JsonTree Write(const std::optional<T>& value, const JsonMode& mode) {
        return value ? JsonForm<T>::Write(*value, mode) : JsonTree();
    }
    static void Read(const JsonTree& json, std::optional<T>& value, const JsonMode& mode) {
        if (json.is_null()) return value.reset();
        if (!value) value.emplace();
        JsonForm<T>::Read(json, *value, mode);
    }
};

/// Reading appends to the existing elements.
template<class T> struct JsonForm<std::vector<T>> {
    static JsonTree Write(const std::vector<T>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const T& value : values) json.push_back(JsonForm<T>::Write(value, mode));
        return json;
    }
    static void Read(const JsonTree& json, std::vector<T>& values, const JsonMode& mode) {
        if (!json.is_array()) Detail::ThrowUnexpected("a list", json);
        for (size_t index = 0; index < json.size(); ++index) {
            T value{};
            Detail::ReadElement(value, json[index], mode, index);
            values.push_back(std::move(value));
        }
    }
};

/// Written as a list. Reading ignores repeated elements.
template<class T> struct JsonForm<std::set<T>> {
    static JsonTree Write(const std::set<T>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const T& value : values) json.push_back(JsonForm<T>::Write(value, mode));
        return json;
    }
    static void Read(const JsonTree& json, std::set<T>& values, const JsonMode& mode) {
        std::vector<T> elements;
        JsonForm<std::vector<T>>::Read(json, elements, mode);
        values = std::set<T>(std::make_move_iterator(elements.begin()), std::make_move_iterator(elements.end()));
    }
};

/// Written as an object with one member per entry. Reading replaces entries of the same name and keeps the others.
template<class T> struct JsonForm<std::map<std::string, T>> {
    static JsonTree Write(const std::map<std::string, T>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::object();
        for (const auto& [key, value] : values) json[key] = JsonForm<T>::Write(value, mode);
        return json;
    }
    static void Read(const JsonTree& json, std::map<std::string, T>& values, const JsonMode& mode) {
        if (!json.is_object()) Detail::ThrowUnexpected("an object", json);
        for (const auto& [key, member] : json.items()) {
            T value{};
            try {
                JsonForm<T>::Read(member, value, mode);
            } catch (const JsonException& error) { throw error.Within(key); }
            values.insert_or_assign(key, std::move(value));
        }
    }
};

template<class T, size_t Size> struct JsonForm<std::array<T, Size>> {
    static JsonTree Write(const std::array<T, Size>& values, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const T& value : values) json.push_back(JsonForm<T>::Write(value, mode));
        return json;
    }
    static void Read(const JsonTree& json, std::array<T, Size>& values, const JsonMode& mode) {
        if (!json.is_array() || json.size() != Size) {
            Detail::ThrowUnexpected(("a list of length " + std::to_string(Size)).c_str(), json);
        }
        for (size_t index = 0; index < Size; ++index) Detail::ReadElement(values[index], json[index], mode, index);
    }
};

/// Keeps the JSON as it is, for members that are interpreted later.
template<> struct JsonForm<JsonTree> {
    static JsonTree Write(const JsonTree& value, const JsonMode&) { return value; }
    static void Read(const JsonTree& json, JsonTree& value, const JsonMode&) { value = json; }
};

template<class T> struct JsonForm<T, std::enable_if_t<Described<T>>> {
    static JsonTree Write(const T& value, const JsonMode& mode) {
        return Detail::WriteDescribed(ClassOf<T>(), &value, mode);
    }
    static void Read(const JsonTree& json, T& value, const JsonMode& mode) {
        Detail::ReadDescribed(ClassOf<T>(), &value, json, mode);
    }
};

/// An owned object. If it is of a subclass, its JSON begins with "$type": "Core.Cat, Core". Null is an error in lists
/// and maps, because code that iterates over them does not expect it.
template<class T> struct JsonForm<std::shared_ptr<T>> {
    static_assert(Described<T>, "This type can't be stored in JSON: it is neither an asset nor described");

    static JsonTree Write(const std::shared_ptr<T>& value, const JsonMode& mode) {
        if (!value) return {};
        if constexpr (std::is_base_of_v<Object, T>)
            return Detail::WriteOwned(*value, ClassOf<T>(), mode);
        else
            return JsonForm<T>::Write(*value, mode);
    }
    static void Read(const JsonTree& json, std::shared_ptr<T>& value, const JsonMode& mode) {
        if constexpr (std::is_base_of_v<Object, T>) {
            value = std::static_pointer_cast<T>(Detail::ReadOwned(json, value, ClassOf<T>(), mode));
        } else {
            if (!value) value = std::make_shared<T>();
            JsonForm<T>::Read(json, *value, mode);
        }
    }
};

/// Creates and reads an object of a class that is only known at run time.
std::shared_ptr<Object> ReadObject(const ClassInfo& info, const JsonTree& json, const JsonMode& mode);

}  // namespace Engine
