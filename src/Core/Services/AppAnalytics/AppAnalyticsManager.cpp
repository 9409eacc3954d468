/*
 * Passes milestones on to the platform's analytics, if that is available and the settings allow
 * the event. Setup checks the service and opens the gate _isAvailable, which Track tests on each
 * call; events tracked before that are not kept for later. Where no other service is bound, a
 * practice one writes the events to the log.
 */
#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Basics/ZUV.h"
#include "Core/Services/AppAnalytics/AppAnalytics.h"

namespace Core {

DESCRIBE(AppAnalyticsSettings) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/app-analytics"});
    is.Stored<&AppAnalyticsSettings::_mode>("Mode");
    is.Stored<&AppAnalyticsSettings::_supportedEvents>("SupportedEvents");
    is.Stored<&AppAnalyticsSettings::_excludedEvents>("ExcludedEvents");
}

/// Replaces the platform's analytics where there are none. Events are written to the log.
class PracticeAppAnalytics final : public Object, public IAppAnalyticsService {
    DESCRIBED(PracticeAppAnalytics)
    Task<bool> CheckDependencies() override { return Done(true); }
    Task<std::optional<std::string>> GetInstanceID() override { return Done(std::optional(Device::UserID())); }
    void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>&) override {
        Log::Info("[AppAnalytics] Event {}", event);
    }
};
DESCRIBE(PracticeAppAnalytics) { is.A<IAppAnalyticsService>(); }

// IfMissing lets a real service take precedence: the practice one is bound only if there is no
// other.
class AppAnalyticsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(AppAnalyticsInstaller)
    void InstallBindings(Container& container) override { container.Bind<PracticeAppAnalytics>().IfMissing(); }
};
DESCRIBE(AppAnalyticsInstaller) { is.A<IProjectInstaller>(); }

class AppAnalyticsManager final : public Object, public IAppAnalyticsManager, public ISetupable {
    DESCRIBED(AppAnalyticsManager)
public:
    Task<bool> Setup() override;
    void Track(const std::string& event) override;

private:
    AppAnalyticsSettings* _settings = nullptr;
    IAppAnalyticsService* _service = nullptr;
    ZUV* _zuv = nullptr;
    bool _isAvailable = false;
};
DESCRIBE(AppAnalyticsManager) {
    is.A<IAppAnalyticsManager>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::AppAnalytics}, .Dependency = {SetupID::GDPR}});
    is.Injected<&AppAnalyticsManager::_settings, &AppAnalyticsManager::_service, &AppAnalyticsManager::_zuv>();
}

Task<bool> AppAnalyticsManager::Setup() {
    // In the editor, _isAvailable stays false, so Track only logs warnings there.
    if (Current<Constants>().Editor) co_return false;
    if (!co_await _service->CheckDependencies()) {
        Log::Error("[AppAnalytics] A dependency of the service is missing");
        co_return false;
    }
    // Set before waiting for the instance ID, so that events tracked in the meantime are sent. A
    // missing ID does not make the setup fail either; only the property is left out.
    _isAvailable = true;
    if (const auto id = co_await _service->GetInstanceID()) {
        if (Current<Constants>().Admin) Log::Info("[AppAnalytics] Instance ID: {}", *id);
        _zuv->SetProperty("app_analytics_id", *id);
    }
    co_return true;
}

void AppAnalyticsManager::Track(const std::string& event) {
    // In Exclude mode, entries are prefixes: "ad" would also stop "address". In Include mode, the
    // whole name has to match.
    if (_isAvailable && _settings->EventSupported(event))
        _service->LogEvent(event, {});
    else
        Log::Warning("[AppAnalytics] Not available, or not supported: {}", event);
}

}  // namespace Core
