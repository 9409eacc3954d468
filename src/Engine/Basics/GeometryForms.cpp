/*
 * Converts colours to and from hexadecimal JSON strings, with two digits per channel and opacity
 * last. Opacity is written only if it is not exactly 1, and `ReadColour` takes a missing one as
 * opaque.
 */
#include "Engine/Basics/GeometryForms.h"

#include <fmt/format.h>

#include <charconv>

namespace Engine {

JsonTree JsonForm<Colour>::Write(Colour value, const JsonMode&) {
    const auto byte = [](float channel) {
        return static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    const std::string text = fmt::format("#{:02X}{:02X}{:02X}", byte(value.r), byte(value.g), byte(value.b));
    return value.a == 1 ? text : text + fmt::format("{:02X}", byte(value.a));
}

void JsonForm<Colour>::Read(const JsonTree& json, Colour& value, const JsonMode&) {
    const auto colour = json.is_string() ? ReadColour(json.get_ref<const std::string&>()) : std::nullopt;
    if (!colour) Detail::ThrowUnexpected("a colour like \"#E8432C\"", json);
    value = *colour;
}

std::optional<Colour> ReadColour(std::string_view text) {
    uint32_t bytes = 0;
    const char* end = text.data() + text.size();
    // The length check limits the number to eight digits, which fit into 32 bits.
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    if (std::from_chars(text.data() + 1, end, bytes, 16).ptr != end) return {};
    // Appends full opacity: "#E8432C" becomes 0xE8432CFF, so red is at bit 24 in both forms.
    if (text.size() == 7) bytes = bytes << 8 | 0xFF;
    const auto channel = [&](int shift) { return static_cast<float>(bytes >> shift & 0xFF) / 255; };
    return Colour{channel(24), channel(16), channel(8), channel(0)};
}

}  // namespace Engine
