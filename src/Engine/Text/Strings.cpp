/*
 * Lowers ASCII letters during the comparison, so the bytes of other UTF-8 characters must match
 * exactly.
 */
#include "Engine/Text/Strings.h"

#include <algorithm>

namespace Engine {

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    const auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

}  // namespace Engine
