#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

// What the catalogue of assets holds, for those who wonder why one is not found. Only in debug builds.

/// Every asset with its file; empty in other builds.
std::string TraceResourceLocatorsDetailed();

/// Writes to the log what stands under this GUID or address.
void TraceResourceLocators(const std::string& source, const std::string& guid);

}  // namespace Core
