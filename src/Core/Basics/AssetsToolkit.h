#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

// Functions that show the contents of the asset catalogue, to find out why an asset cannot be found. They do nothing
// unless `Constants::Debug` is set.

/// Returns a list of all assets and their files.
std::string TraceResourceLocatorsDetailed();

/// Logs which asset has this GUID or address, if any.
void TraceResourceLocators(const std::string& source, const std::string& guid);

}  // namespace Core
