/*
 * Reports JSON that doesn't fit an enumeration: a wrong kind of value throws, an unknown key is
 * only logged.
 */
#include "Core/Basics/Json/Enums.h"

#include <fmt/format.h>

namespace Core {

void CheckEnumToken(const JsonTree& json, Type type) {
    if (json.is_string() || json.is_number_integer()) return;
    if (json.is_null()) throw JsonException(fmt::format("Cannot convert null value to {}.", QualifiedName(type)));
    // Texts and whole numbers have returned above, so a number that gets here has a fraction or an
    // exponent.
    const char* token = "Float";
    if (json.is_object()) token = "StartObject";
    if (json.is_array()) token = "StartArray";
    if (json.is_boolean()) token = "Boolean";
    throw JsonException(fmt::format("Unexpected token {} when parsing enum.", token));
}

void LogUnknownKey(std::string_view text, Type type) {
    Log::Error(fmt::format("[JsonConverterEnumDictionary] Unable to parse enum value {} of type {}", text,
                           QualifiedName(type)));
}

}  // namespace Core
