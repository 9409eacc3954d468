#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Core.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// Reports milestones to the platform's own analytics. Inject it as `Optional`, since the game must work without it.
class IAppAnalyticsManager {
public:
    virtual ~IAppAnalyticsManager() = default;
    virtual void Track(const std::string& event) = 0;
};

/// The platform's analytics. Its tasks complete on the main thread.
class IAppAnalyticsService {
public:
    virtual ~IAppAnalyticsService() = default;

    /// Whether everything that the service needs is available.
    virtual Task<bool> CheckDependencies() = 0;
    virtual Task<std::optional<std::string>> GetInstanceID() = 0;
    virtual void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>& parameters) = 0;
};

/// Selects the events to send: all except those that start with an excluded text, or only the supported ones.
class AppAnalyticsSettings final : public DataAsset {
    DESCRIBED(AppAnalyticsSettings)
public:
    enum class Mode { Exclude, Include };
    bool EventSupported(const std::string& event) const {
        if (event.empty()) return false;
        if (_mode == Mode::Include) return Contains(_supportedEvents, event);
        return std::ranges::none_of(_excludedEvents,
                                    [&](const std::string& prefix) { return event.starts_with(prefix); });
    }

private:
    Mode _mode = Mode::Exclude;
    std::vector<std::string> _supportedEvents;
    std::vector<std::string> _excludedEvents;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::AppAnalyticsSettings::Mode> =
    Engine::Names<Core::AppAnalyticsSettings::Mode>({{Core::AppAnalyticsSettings::Mode::Exclude, "Exclude"},
                                                     {Core::AppAnalyticsSettings::Mode::Include, "Include"}});
