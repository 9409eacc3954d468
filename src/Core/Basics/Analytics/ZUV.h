#pragma once

#include <string>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// Tells designers how the game is played. Whoever uses it works without it too, so it is injected as `Optional`.
class ZUV {
public:
    virtual ~ZUV() = default;

    /// Properties that are null are left out.
    virtual void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>& properties) = 0;
};

}  // namespace Core
