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

std::string Replace(std::string text, std::string_view from, std::string_view to);  ///< wherever it stands
std::string ToSentenceCase(std::string_view text);             ///< "levelEditorTool" becomes "level editor tool"
std::string ToSnakeCase(std::string_view text);                ///< "BuyTrick" becomes "buy_trick"
std::string ToNumberGroups(int64_t number);                    ///< "1 000 000"
std::string ToNumberGroups(std::floating_point auto number) {  ///< the same, rounded
    return ToNumberGroups(static_cast<int64_t>(std::round(number)));
}
std::string FirstCharToUpper(std::string_view text);  ///< throws when there is none
std::string ToHexString(Colour colour);               ///< "#E8432CFF"

/// Whether two colours differ by less than so many hundredths, whatever their opacity.
bool ColorTest(Colour one, Colour other, float tolerance);

std::string_view WithoutBlanks(std::string_view text);  ///< around it, that is

/// The number that the whole text is, if it is one.
template<class Number> std::optional<Number> ToNumber(std::string_view text) {
    Number number{};
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

/// A whole number with white space around it, if anything; "NaN" is 0. Throws for any other text.
int GetInt(std::string_view text);

/// As people sort: "item 2" comes before "item 10", and what is blank before everything. Below 0 when `a` comes first.
int NaturalCompare(std::string_view a, std::string_view b);

/// Everything from this character on keeps its place in a label, and can't be seen.
std::string ToOpacity(std::string_view text, size_t place);

/// Leaves the letters, digits and marks of the languages that our readers' fonts have. Arabic is not among them.
std::string RemoveEmoji(std::string_view text);

/// "std::runtime_error", for logs.
std::string TypeNameOf(const std::exception& error);

/// Writers of texts can't type these: "&zwsp;" lets a line break, "&wj;" does not.
std::string ReplaceZWSP(std::string text);

/// Every line break, of whatever kind, becomes a backslash with an "n"; and the way back.
std::string EncodeNewLines(std::string text);
std::string DecodeNewLines(std::string text);

}  // namespace Core
