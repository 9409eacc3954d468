#include "Core/Services/Diagnostics/Diagnostics.h"

#include <cstdlib>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Basics/Device/Constants.h"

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
    if (_reporter) return;
    _reporter = std::make_unique<CrashReporter>(_configuration->Configure());
    const Constants& build = Current<Constants>();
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
    auto options = _configuration->UpdateConfig(_remoteConfigs ? _remoteConfigs->Get<CrashReportConfig>(key) : nullptr);
    if (options) _reporter->SetOptions(std::move(*options));
}

// ---- For testers ---------------------------------------------------------------------------------------------------

/// Lets testers change the speed of time, and cause errors and crashes.
class DiagnosticsCheats final : public Object, public ICheatProvider {
    DESCRIBED(DiagnosticsCheats)
    std::vector<CheatList> Cheats() override {
        const auto speed = [](std::string label, float scale) {
            return CheatButton(std::move(label), [scale] { Current<Loop>().TimeScale = scale; }, CheatAction::Hide);
        };
        const auto fail = [](const char* message) { throw std::runtime_error(message); };
        return {{"Debug",
                 {speed("Time x0.1", 0.1f), speed("Time x0.5", 0.5f), speed("Time x1", 1), speed("Time x5", 5),
                  CheatButton(
                      "Error", [] { Log::Error("Test error"); }, CheatAction::Hide),
                  CheatButton("Crash", [] { std::abort(); }), CheatButton("Exception", [=] { fail("TestException"); }),
                  CheatButton("Sync Exception", [=] { fail("SyncException"); }),
                  CheatButton("Async Exception", [] { FailLater().Forget(); })}}};
    }
    static Task<> FailLater() {
        co_await Delay(0.1);
        throw std::runtime_error("AsyncException");
    }
};
DESCRIBE(DiagnosticsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
}

}  // namespace Core
