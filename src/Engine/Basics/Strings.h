#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Compares letters A to Z without regard to their case, and everything else exactly.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

/// Nothing but white space, if anything.
bool IsBlank(std::string_view text);

/// The characters of a UTF-8 text; broken ones become U+FFFD.
std::u32string ToCharacters(std::string_view text);
std::string ToUtf8(std::u32string_view characters);

/// In capital or small letters, where a script has them.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

}  // namespace Engine
