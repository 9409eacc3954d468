#pragma once

#include <string_view>

namespace Engine {

/// Compares letters A to Z without regard to their case, and everything else exactly.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

}  // namespace Engine
