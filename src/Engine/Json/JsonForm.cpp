/*
 * Converts objects to JSON trees and back by their class descriptions, and checks the basic kinds
 * of value. Each member's own functions convert its value, while the code here handles keys, nulls
 * and the path in error messages.
 */
#include "Engine/Json/JsonForm.h"

#include <fmt/format.h>

#include "Engine/Objects/Description.h"

namespace Engine::Detail {

void ThrowUnexpected(const char* expected, const JsonTree& found) {
    // Replaces invalid UTF-8, since dump would otherwise throw an exception of its own.
    throw JsonException(fmt::format("Expected {}, found {}", expected, found.dump(-1, ' ', false, JsonTree::error_handler_t::replace).substr(0, 60)));
}

/// The shortest text that reads back as the same float: 0.1, not 0.10000000149.
JsonTree WriteFloat(float value) { return std::isfinite(value) ? JsonTree(std::stod(fmt::format("{}", value))) : JsonTree(); }

double ReadNumber(const JsonTree& json) {
    if (!json.is_number()) ThrowUnexpected("a number", json);
    return json.get<double>();
}

long long ReadInteger(const JsonTree& json, long long least, unsigned long long most) {
    // The library also counts unsigned numbers as integers, so this test comes first. Parsed
    // numbers that aren't negative arrive here, which leaves the lower limit for the other branch.
    // 3.0 is a float and is refused.
    if (json.is_number_unsigned()) {
        const auto value = json.get<unsigned long long>();
        if (value <= most) return static_cast<long long>(value);
    } else if (json.is_number_integer()) {
        const auto value = json.get<long long>();
        if (value >= least) return value;
    }
    ThrowUnexpected("a whole number in range", json);
}

JsonTree WriteDescribed(const ClassInfo& info, const void* object, const JsonMode& mode) {
    JsonTree json = JsonTree::object();
    info.ForEachFromTheTop([&](const ClassInfo& part, void* partObject) {
        for (const MemberInfo& member : part.members) {
            JsonTree value = member.write(partObject, mode);
            if (mode.writesNulls || !value.is_null()) json[member.key] = std::move(value);
        }
    }, const_cast<void*>(object));
    return json;
}

void ReadDescribed(const ClassInfo& info, void* object, const JsonTree& json, const JsonMode& mode) {
    if (!json.is_object()) ThrowUnexpected("an object", json);
    for (const auto& [key, value] : json.items()) {
        const ClassInfo::FoundMember member = info.FindMember(key, object);
        if (!member) {
            if (mode.rejectsUnknownMembers && !key.starts_with('$')) throw JsonException(fmt::format("{} has no member of this name", info.name), key);
            continue;
        }
        // Null leaves the member's present value alone, just like a key that is absent.
        if (value.is_null()) continue;
        try {
            member.info->read(member.owner, value, mode);
        } catch (const JsonException& error) {
            // Each level puts its key in front, so a failure at "Size" within "Image" is reported
            // at "Image.Size".
            throw error.Within(key);
        }
    }
}

}  // namespace Engine::Detail
