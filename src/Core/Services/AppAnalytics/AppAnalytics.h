#pragma once

#include <optional>
#include <string>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Core.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// Tells the platform's own analytics of milestones. Whoever uses it works without it too, so it is injected as
/// `Optional`.
class IAppAnalyticsManager {
public:
    virtual ~IAppAnalyticsManager() = default;
    virtual void Track(const std::string& event) = 0;
};

/// The platform's analytics. Its answers come on the main thread, however it works.
class IAppAnalyticsService {
public:
    virtual ~IAppAnalyticsService() = default;

    /// Whether everything that it needs is there.
    virtual Task<bool> CheckDependencies() = 0;
    virtual Task<std::optional<std::string>> GetInstanceID() = 0;
    virtual void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>& parameters) = 0;
};

}  // namespace Core
