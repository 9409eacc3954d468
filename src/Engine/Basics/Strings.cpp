/*
 * Compares and converts UTF-8 text. Comparison and the blank test look at single bytes and know
 * only ASCII, while decoding, encoding and case conversion go through ICU.
 */
#include "Engine/Basics/Strings.h"

#include <unicode/locid.h>
#include <unicode/unistr.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace Engine {

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    // Bytes of multi-byte characters lie outside A to Z, so they must match exactly.
    const auto lower = [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
    };
    return std::ranges::equal(a, b, {}, lower, lower);
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == std::string_view::npos; }

std::u32string ToCharacters(std::string_view text) {
    std::u32string characters;
    const auto length = static_cast<int32_t>(text.size());
    for (int32_t offset = 0; offset < length;) {
        UChar32 character;
        // Moves `offset` past the character or the invalid sequence, so the loop has no step of
        // its own. A negative result marks invalid input.
        U8_NEXT(text.data(), offset, length, character);
        characters += character < 0 ? U'\uFFFD' : static_cast<char32_t>(character);
    }
    return characters;
}

std::string ToUtf8(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) {
        char bytes[4];
        int32_t length = 0;
        // Checks nothing, so callers must pass valid code points. These need at most four bytes;
        // U+20AC takes three.
        U8_APPEND_UNSAFE(bytes, length, character);
        text.append(bytes, static_cast<size_t>(length));
    }
    return text;
}

static icu::UnicodeString ToUnicode(std::string_view text) {
    return icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
}

// The root locale keeps the result independent of the system's language. The length may change:
// "ß" becomes "SS".
std::string ToUpper(std::string_view text) {
    std::string upper;
    return ToUnicode(text).toUpper(icu::Locale::getRoot()).toUTF8String(upper);
}

std::string ToLower(std::string_view text) {
    std::string lower;
    return ToUnicode(text).toLower(icu::Locale::getRoot()).toUTF8String(lower);
}

}  // namespace Engine
