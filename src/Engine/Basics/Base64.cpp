/*
 * Converts between bytes and padded Base64 text. Both directions pass the bits through an integer,
 * highest first, and share one alphabet in which the index of a letter is its six-bit value.
 */
#include "Engine/Basics/Base64.h"

#include <cstdint>

namespace Engine {

namespace {

constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string EncodeBase64(std::string_view bytes) {
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const auto byte = [&](size_t index) { return index < bytes.size() ? static_cast<uint8_t>(bytes[index]) : 0u; };
        const uint32_t bits = byte(i) << 16 | byte(i + 1) << 8 | byte(i + 2);
        // A group with n bytes needs n + 1 letters, and padding fills the rest. The single byte
        // "M" (77) gives the values 19 and 16, then two signs of padding: "TQ==".
        for (size_t letter = 0; letter < 4; ++letter)
            text += i + letter > bytes.size() ? '=' : Letters[bits >> (18 - 6 * letter) & 63];
    }
    return text;
}

std::optional<std::string> DecodeBase64(std::string_view text) {
    const size_t length = text.size();
    for (int i = 0; i < 2 && text.ends_with('='); ++i) text.remove_suffix(1);
    // The length must be a multiple of 4 with its padding. Without it, a remainder of 1 would
    // leave a letter with only 6 bits, too few for a byte.
    if (length % 4 != 0 || text.size() % 4 == 1) return {};
    std::string bytes;
    uint32_t bits = 0;
    int bitCount = 0;
    for (const char letter : text) {
        const size_t value = Letters.find(letter);
        if (value == std::string_view::npos) return {};
        bits = bits << 6 | static_cast<uint32_t>(value);
        bitCount += 6;
        if (bitCount < 8) continue;
        bitCount -= 8;
        // Bits that were already written remain above these eight, so the mask removes them.
        bytes += static_cast<char>(bits >> bitCount & 0xFF);
    }
    return bytes;
}

}  // namespace Engine
