#pragma once

#include <charconv>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Basics/Geometry.h"

namespace Core {

std::string Replace(std::string text, std::string_view from, std::string_view to);  ///< replaces every occurrence
std::string ToSentenceCase(std::string_view text);             ///< "levelEditorTool" becomes "level editor tool"
std::string ToSnakeCase(std::string_view text);                ///< "BuyTrick" becomes "buy_trick"
std::string ToNumberGroups(int64_t number);                    ///< "1 000 000"
std::string ToNumberGroups(std::floating_point auto number) {  ///< rounds first
    return ToNumberGroups(static_cast<int64_t>(std::round(number)));
}
std::string FirstCharToUpper(std::string_view text);  ///< throws if the text is empty
std::string ToHexString(Colour colour);               ///< "#E8432CFF"

/// Whether two colours differ by less than `tolerance` percent, averaged over red, green and blue. Ignores opacity.
bool ColorTest(Colour a, Colour b, float tolerance);

std::string_view TrimBlanks(std::string_view text);  ///< without white space at both ends

/// Parses a text that consists of a number and nothing else. Returns nothing for any other text.
template<class Number> std::optional<Number> ToNumber(std::string_view text) {
    Number number{};
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

/// Parses an integer that may have white space around it. "NaN" is 0. Throws `std::invalid_argument` for any other
/// text.
int GetInt(std::string_view text);

/// Compares in natural order: "item 2" comes before "item 10", and a blank text before all others. The result is
/// negative if `a` comes first.
int NaturalCompare(std::string_view a, std::string_view b);

/// Makes the text invisible from the character at `index` on, by a colour tag, so that a label lays it out as before.
std::string ToOpacity(std::string_view text, size_t index);

/// Keeps only Latin, Cyrillic, Chinese, Japanese and Korean letters, digits and common punctuation marks. Arabic
/// letters are removed, too.
std::string RemoveEmoji(std::string_view text);

/// Returns the name of the exception's class for logs, e.g. "std::runtime_error".
std::string TypeNameOf(const std::exception& error);

/// Replaces two codes for characters that translators cannot type: "&zwsp;" by a space of no width, which allows a line
/// break, and "&wj;" by a word joiner, which prevents one.
std::string ReplaceZWSP(std::string text);

/// `EncodeNewLines` replaces every line break, of any platform, by a backslash and an "n". `DecodeNewLines` does the
/// reverse.
std::string EncodeNewLines(std::string text);
std::string DecodeNewLines(std::string text);

}  // namespace Core
