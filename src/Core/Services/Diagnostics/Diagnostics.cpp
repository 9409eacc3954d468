/*
 * Connects the diagnostics service to one CrashReporter, to which it passes scopes, tags and
 * breadcrumbs. Initialize creates the reporter from the local configuration and has to run first,
 * because the other methods use the reporter without a null check. Remote updates go through the
 * same configuration object and replace the reporter's options, not the reporter.
 */
#include "Core/Services/Diagnostics/Diagnostics.h"

#include "Core/Basics/Constants.h"

namespace Core {

DESCRIBE(Diagnostics) {
    is.A<IDiagnostics>();
    is.Marked(Service{});
    is.Injected<&Diagnostics::_configuration>();
    is.Injected<&Diagnostics::_remoteConfigs>(Optional);
    is.InjectedBy<&Diagnostics::Initialize>();
    is.On<&Diagnostics::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

/// Starts the reporter as soon as this service is injected anywhere, so that it misses nothing of the start.
void Diagnostics::Initialize() {
    // A second call keeps the existing reporter, together with its tags and its trail.
    if (_reporter) return;
    _reporter = std::make_unique<CrashReporter>(_configuration->Configure());
    const Constants& build = Current<Constants>();
    // Debug is tested first, so a build with both flags is tagged "Debug", and one with neither
    // "Production".
    SetTags({{"Game.VendorID", Device::VendorID()},
             {"Game.BuildType", build.Debug   ? "Debug"
                                : build.Admin ? "Admin"
                                              : "Production"},
             {"Game.BuildTime", BuildConstants::Get().BuildTime},
             {"Game.Commit", BuildConstants::Get().Commit}});
}

std::unique_ptr<IScope> Diagnostics::StartScope(const std::string& name, const std::string& operation,
                                                const std::string& description) {
    return _reporter->StartTransaction(name, operation, description);
}

void Diagnostics::SetTags(const std::map<std::string, std::string>& tags) { _reporter->SetTags(tags); }

void Diagnostics::AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type,
                                const std::map<std::string, std::string>& data) {
    _reporter->AddBreadcrumb(message, category, type, data);
}

void Diagnostics::OnRemoteConfigUpdate() {
    const std::string key = CrashReportOptionsConfiguration::ConfigID();
    // Without a repository, or without an entry for the key, the configuration receives null. An
    // empty result leaves the reporter's options as they are.
    auto options = _configuration->UpdateConfig(_remoteConfigs ? _remoteConfigs->Get<CrashReportConfig>(key) : nullptr);
    if (options) _reporter->SetOptions(std::move(*options));
}

}  // namespace Core
