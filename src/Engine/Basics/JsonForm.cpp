/*
 * Fills objects from JSON and writes them back by walking the member lists of their classes, and
 * supplies the checks and errors that the templates in the header share. For an owned object,
 * reading first settles on a class, then reuses or creates an object of it and fills that member
 * by member; writing adds a tag where the class would otherwise be lost. Errors are thrown at the
 * wrong value and gain their path on the way out.
 */
#include "Engine/Basics/JsonForm.h"

#include <fmt/format.h>

#include "Engine/Basics/ClassInfo.h"

namespace Engine {

void* IObjectLinks::Find(const std::string& path, Type wanted) {
    void* found = nullptr;
    // Stores the result of the cast, so that the pointer from the first object that fits is still
    // at hand when the search ends.
    const auto castsToWanted = [&](Object& object) {
        found = object.GetClass().Cast(object.Address(), wanted);
        return found != nullptr;
    };
    if (Find(path, castsToWanted)) return found;
    throw JsonException(fmt::format("There is no {} at \"{}\"", ShortName(wanted), path));
}

}  // namespace Engine

namespace Engine::Detail {

void ThrowUnexpected(const char* expected, const JsonTree& found) {
    throw JsonException(fmt::format("Expected {}, found {}", expected, FormatJson(found).substr(0, 60)));
}

void ThrowNoValue(const JsonTree& found, Type type) {
    const std::string value = found.is_string() ? found.get<std::string>() : FormatJson(found);
    throw JsonException(fmt::format("Error converting value {} to type '{}'.", value, QualifiedName(type)));
}

/// Returns the shortest number that reads back as the same float: 0.1, not 0.10000000149. Infinity and NaN become null.
JsonTree WriteFloat(float value) {
    return std::isfinite(value) ? JsonTree(std::stod(fmt::format("{}", value))) : JsonTree();
}

double ReadNumber(const JsonTree& json) {
    if (!json.is_number()) ThrowUnexpected("a number", json);
    return json.get<double>();
}

// The result may only carry the bits of the value: 18446744073709551615 is returned as -1, and the
// caller's cast to its unsigned type restores it. The minimum must not be above zero, because
// unsigned numbers are checked against the maximum alone.
long long ReadInteger(const JsonTree& json, long long min, unsigned long long max) {
    if (json.is_number_unsigned()) {
        const auto value = json.get<unsigned long long>();
        if (value <= max) return static_cast<long long>(value);
    } else if (json.is_number_integer()) {
        const auto value = json.get<long long>();
        // A plain <= would convert -1 to the largest unsigned number and so reject it.
        if (value >= min && std::cmp_less_equal(value, max)) return value;
    }
    // Also reached by 3.0, which is not stored as an integer, and by 200 for a signed byte.
    ThrowUnexpected("a whole number in range", json);
}

std::string ReadEnumText(const JsonTree& json, Type type) {
    if (json.is_string()) return json.get<std::string>();
    if (json.is_number_integer()) return json.dump();
    if (json.is_null()) throw JsonException(fmt::format("Cannot convert null value to {}.", QualifiedName(type)));
    const char* token = json.is_object()    ? "StartObject"
                        : json.is_array()   ? "StartArray"
                        : json.is_boolean() ? "Boolean"
                                            : "Float";
    throw JsonException(fmt::format("Unexpected token {} when parsing enum.", token));
}

JsonTree WriteDescribed(const ClassInfo& info, const void* object, const JsonMode& mode, JsonTree json) {
    const auto write = [&](const ClassInfo& part, void* partObject) {
        for (const MemberInfo& member : part.members) {
            JsonTree value = member.write(partObject, mode);
            if (mode.writesNulls || !value.is_null()) json[member.key] = std::move(value);
        }
    };
    info.ForEachFromTheTop(write, const_cast<void*>(object));
    // Puts back what ReadDescribed set aside as unknown, so that reading and writing an object
    // does not drop it.
    if (const JsonTree* unknown = info.UnknownMembers(const_cast<void*>(object))) json.update(*unknown);
    return json;
}

void ReadDescribed(const ClassInfo& info, void* object, const JsonTree& json, const JsonMode& mode) {
    if (!json.is_object()) ThrowUnexpected("an object", json);
    JsonTree* unknown = info.UnknownMembers(object);
    for (const auto& [key, value] : json.items()) {
        const ClassInfo::FoundMember member = info.FindMember(key, object);
        if (!member) {
            // Tags are not members. They must pass before the next check, which would reject them
            // in designers' files.
            if (key.starts_with('$') || key == "__type") continue;
            if (mode.rejectsUnknownMembers)
                throw JsonException(fmt::format("{} has no member of this name", info.name), key);
            if (unknown) (*unknown)[key] = value;
            continue;
        }
        // Null leaves the member unchanged, even an optional one, whose own form would clear it.
        if (value.is_null()) continue;
        // The path grows from the inside outwards: "Size", "[2].Size", "Objects[2].Size".
        // Exceptions of the JSON library have no such path, so theirs starts with this key.
        try {
            member.info->read(member.owner, value, mode);
        } catch (const JsonException& error) { throw error.Within(key); } catch (const JsonTree::exception& error) {
            throw JsonException(error.what(), key);
        }
    }
}

/// Reads a tag like "Core.Cat, Core". If the qualified name is unknown, the short name decides, since other programs
/// may write a different module or namespace.
const ClassInfo* ReadTypeTag(const JsonTree& json, const char* key) {
    const auto tag = json.find(key);
    if (tag == json.end() || !tag->is_string()) return nullptr;
    const std::string& text = tag->get_ref<const std::string&>();
    const std::string_view name = std::string_view(text).substr(0, text.find(','));
    const ClassInfo* info = Classes::Find(name);
    // For "Core.Cat" this looks up "Cat". Without a dot or plus, npos + 1 is 0 and the whole name
    // is tried again.
    return info ? info : Classes::Find(name.substr(name.find_last_of(".+") + 1));
}

JsonTree WriteTypeTag(const ClassInfo& info) {
    const std::string& name = info.qualifiedName;
    return {{"$type", fmt::format("{}, {}", name, name.substr(0, name.find('.')))}};
}

std::shared_ptr<Object> ReadOwned(const JsonTree& json, const std::shared_ptr<Object>& existing,
                                  const ClassInfo& declared, const JsonMode& mode) {
    if (!json.is_object()) ThrowUnexpected("an object", json);
    const ClassInfo* info = ReadTypeTag(json);
    if (!info) info = ReadTypeTag(json, "__type");
    if (!info) info = existing ? &existing->GetClass() : &declared;
    // JsonForm casts the returned pointer to the declared type without checking it, so a wrong
    // class has to be stopped here.
    if (!info->Is(declared.type))
        throw JsonException(fmt::format("{} is not derived from {}", info->name, declared.name));
    // An object can't change its class, so another class means a new object. Otherwise the
    // existing one is filled in place, and whoever shares it sees the new values.
    if (!existing || &existing->GetClass() != info) return ReadObject(*info, json, mode);
    ReadDescribed(*info, existing->Address(), json, mode);
    return existing;
}

JsonTree WriteOwned(Object& value, const ClassInfo& declared, const JsonMode& mode) {
    const ClassInfo& info = value.GetClass();
    return WriteDescribed(info, value.Address(), mode, &info == &declared ? JsonTree::object() : WriteTypeTag(info));
}

}  // namespace Engine::Detail

// Members that the JSON leaves out keep the values they have after construction. If reading
// throws, the shared pointer releases the half-filled object.
std::shared_ptr<Engine::Object> Engine::ReadObject(const ClassInfo& info, const JsonTree& json, const JsonMode& mode) {
    if (!info.make)
        throw JsonException(
            fmt::format("{} can't be created: it is abstract or has no described constructor", info.name));
    const std::shared_ptr<Object> object = info.New();
    Detail::ReadDescribed(info, object->Address(), json, mode);
    return object;
}
