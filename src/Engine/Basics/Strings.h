#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Compares two texts, ignoring the case of the letters A to Z only.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

/// Whether the text is empty or consists of white space.
bool IsBlank(std::string_view text);

/// Decodes a UTF-8 text. Invalid sequences become U+FFFD.
std::u32string ToCharacters(std::string_view text);
std::string ToUtf8(std::u32string_view characters);

/// Convert the letters of any script that has upper and lower case.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

}  // namespace Engine
