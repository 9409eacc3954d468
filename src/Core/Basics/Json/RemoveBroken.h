#pragma once

#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Removes the value at the path that an error names, or its closest existing parent, so that the rest can be read.
/// Returns false if neither exists.
bool RemoveBroken(JsonTree& json, std::string_view path);

}  // namespace Core
