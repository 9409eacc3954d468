#include "Core/Toolbox/JsonConverterMongo.h"

#include <fmt/format.h>

namespace Core {

/// Returns the number as binary data, which a tree contains nowhere else, so that `ToText` recognises it.
JsonTree JsonConverterMongo::WriteInteger(long long value, size_t bytes) {
    const std::string text = fmt::format("{}({})", bytes > sizeof(int32_t) ? "NumberLong" : "NumberInt", value);
    return JsonTree::binary({text.begin(), text.end()});
}

std::string JsonConverterMongo::ToText(const JsonTree& json) {
    if (json.is_binary()) return {json.get_binary().begin(), json.get_binary().end()};
    if (!json.is_structured()) return FormatJson(json);
    std::string text;
    for (const auto& [key, value] : json.items()) {
        if (!text.empty()) text += ',';
        if (json.is_object()) text += FormatJson(key) + ':';
        text += ToText(value);
    }
    return json.is_object() ? '{' + text + '}' : '[' + text + ']';
}

}  // namespace Core
