#pragma once

#include <string_view>

#include "Core/Core.h"

namespace Core {

/// Takes out the value that the path of an error names, or else what should hold it, so that the rest can be read.
/// False when there is neither.
bool RemoveBroken(JsonTree& json, std::string_view path);

}  // namespace Core
