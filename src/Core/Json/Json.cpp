/*
 * Parses text into JSON trees and prints them, turning the library's parse errors into
 * `JsonException`.
 */
#include "Core/Json/Json.h"

namespace Core {

JsonTree Json::Parse(std::string_view text) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    try {
        return JsonTree::parse(text);
    } catch (const JsonTree::parse_error& error) {
        throw JsonException(error.what());
    }
}

// An indent of -1 puts everything on one line; 2 breaks lines and indents each level by two
// spaces.
std::string Json::ToText(const JsonTree& json, bool isIndented) { return json.dump(isIndented ? 2 : -1, ' ', false, JsonTree::error_handler_t::replace); }

}  // namespace Core
