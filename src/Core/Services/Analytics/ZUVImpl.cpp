/*
 * Sends analytics calls to a service, or holds them until there is one. Calls pass through
 * SendOrQueue, which drops them while the analytics are off, queues them while there is no
 * service, and otherwise sends them at once. Setup loads the saved events in the background,
 * creates the service, and then sends the player's properties and the queued calls. Later signals
 * refresh, save or clear the service, and do nothing if it does not exist.
 */
#include "Core/Services/Analytics/ZUVImpl.h"

#include <limits>

#include "Core/Basics/Background.h"
#include "Core/Basics/Pool/PooledContainer.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Core {

DESCRIBE(ZUVImpl) {
    is.A<ZUV>();
    is.A<ISetupable>();
    // SessionManager grants the session, so its first events are logged before this setup and wait
    // in `_calls`.
    is.Marked(SetupAttribute{.Grant = {SetupID::Analytics}, .Dependency = {SetupID::Session, SetupID::GDPR}});
    is.Injected<&ZUVImpl::_profile, &ZUVImpl::_servers>();
    is.Injected<&ZUVImpl::_diagnostics>(Optional);
    is.On<&ZUVImpl::OnResume>(ApplicationEventSignal::RESUME);
    is.On<&ZUVImpl::OnCleanup>(ApplicationEventSignal::CLEANUP);
    constexpr int Last = std::numeric_limits<int>::max();  // after all other listeners, which may still log events
    is.On<&ZUVImpl::OnPause>(ApplicationEventSignal::PAUSE, Last);
    is.On<&ZUVImpl::OnPause>(ApplicationEventSignal::QUIT, Last);
}

/// Binds the analytics, unless a test has bound its own.
class AnalyticsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(AnalyticsInstaller)
    void InstallBindings(Container& container) override {
        if (!container.TryResolve<ZUV>()) container.Bind<ZUVImpl>().Eagerly();
    }
};
DESCRIBE(AnalyticsInstaller) { is.A<IProjectInstaller>(); }

// ---- Calls ---------------------------------------------------------------------------------------------------------

void ZUVImpl::SetProperties(const Values& properties) { SendOrQueue({.Values = properties}); }
void ZUVImpl::LogEvent(const std::string& event, const Values& properties) { SendOrQueue({event, properties}); }

void ZUVImpl::SendOrQueue(Call call) {
    constexpr size_t MaxCalls = 10000;
    if (!_isActive) return;
    if (_service) return Send(call);
    // Without a server URL no service is created and nothing empties the queue, so its length is
    // capped. Call 10001 pushes out the first.
    if (_calls.size() == MaxCalls) _calls.pop_front();
    _calls.push_back(std::move(call));
}

void ZUVImpl::Send(const Call& call) {
    const PooledContainer<Values> pairs;
    // Updates of the player's properties get neither a timestamp nor the common parameters.
    if (call.Event) {
        pairs->Add("timestamp_client", TimeMachine::NowUnixSeconds());
        for (const auto& [parameter, value] : _parameters) pairs->Merge(parameter, value);
    }
    pairs->Merge("eventType", call.Event ? LOG_EVENT : SET_PROPS);
    if (call.Event) pairs->Merge("event", *call.Event);
    _service->Send(pairs->Merge(call.Values, true));
}

bool ZUVImpl::Switch() {
    _isActive = !_isActive;
    // The initializer of `_isActive` compares with exactly "True", so the two spellings must
    // match.
    Current<Preferences>().Set(KEY, std::string(_isActive ? "True" : "False"));
    return _isActive;
}

// ---- The service ---------------------------------------------------------------------------------------------------

Task<bool> ZUVImpl::Setup() {
    const std::string server = _servers->Get("ZUVServerURL");
    if (server.empty()) {
        Log::Warning("[ZUV] Service NOT available: server URL is not setuped!");
        SetUserProperties();
        co_return true;
    }
    const auto load = [folder = Current<DataFolder>().Path()] { return std::make_shared<ZUVQueue>(folder); };
    const std::shared_ptr<ZUVQueue> queue = co_await Current<Background>().Run(load);
    _service = std::make_shared<ZUVService>(
        ZUVService::Sender{server, BuildConstants::Get().ApplicationName, _profile->UserID(), _profile->UserSeed(),
                           Device::Platform(), Device::Version()},
        queue, _diagnostics);
    _service->UpdateSession();
    // The service exists now, so while the analytics are on, these properties go out at once,
    // ahead of the queued calls.
    SetUserProperties();
    for (const Call& call : std::exchange(_calls, {})) Send(call);
    _service->Run().Forget();
    co_return true;
}

void ZUVImpl::SetUserProperties() {
    const JsonTree isAdmin = Current<Constants>().Admin ? JsonTree(true) : JsonTree();
    Values properties{{"platform", Device::Platform()},
                      {"vendor_id", Device::VendorID()},
                      {"profile_seed", _profile->UserSeed()},
                      {"current_version", Device::Version()},
                      {"inactive", "$$unset"},
                      {"admin", isAdmin}};
    for (const auto& [property, value] : _profile->Profile().Parameters()) {
        // The fixed properties above win over profile parameters of the same name.
        if (!properties.Contains(property)) properties.Add(property, value);
    }
    SetProperties(properties);
    if (Current<Constants>().Admin) SetProperty("admin", true);
}

void ZUVImpl::OnResume() {
    if (_service) _service->UpdateSession();
}

void ZUVImpl::OnPause() {
    if (_service) _service->Persist();
}

/// Deletes all saved events. Events logged afterwards are no longer saved.
void ZUVImpl::OnCleanup() {
    // The member is emptied first, so a later OnPause finds no service and cannot write the
    // deleted events back.
    if (const auto service = std::exchange(_service, nullptr)) service->Clear();
}

void ZUVImpl::Reinit(std::string userID, std::string userSeed) {
    // Before the service exists there is nothing to switch, as Setup reads the user from
    // `_profile`.
    if (!_service) return;
    _service->SetUser(std::move(userID), std::move(userSeed));
    // These come from `_profile`, not from the arguments, so the profile must already hold the new
    // player.
    SetUserProperties();
}

}  // namespace Core
