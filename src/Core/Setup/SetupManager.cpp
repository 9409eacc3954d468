/*
 * Sets up services in the order of their dependencies: each one grants some IDs, and starts once
 * all IDs it depends on are granted. Setup collects the services and starts those that can run.
 * Each success calls StartAll again for those that waited for it, so independent services can load
 * side by side. A failed service stays failed until Retry returns it to waiting.
 */
#include "Core/Setup/SetupManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "Engine/Loop/Clock.h"

namespace Core {

DESCRIBE(SetupManager) {
    is.A<ISetupManager>();
    is.Injected<&SetupManager::_container>();
    is.Injected<&SetupManager::_dispatcher>();
}

namespace {

bool Share(const std::vector<SetupID>& a, const std::vector<SetupID>& b) {
    return std::ranges::any_of(a, [&](SetupID id) { return std::ranges::find(b, id) != b.end(); });
}

}  // namespace

bool SetupManager::IsReady(SetupID id) const {
    // One successful service is enough, even if others that grant the same ID are still loading.
    return std::ranges::any_of(_services, [&](const Service& service) { return service.status == SetupStatus::Success && Share(service.attribute.Grant, {id}); });
}

bool SetupManager::IsReady(const std::vector<SetupID>& ids) const {
    // True for an empty list, so a service without dependencies can start at once.
    return std::ranges::all_of(ids, [this](SetupID id) { return IsReady(id); });
}

float SetupManager::Progress(const std::vector<SetupID>& ids) const {
    // Avoids a division by zero; nothing to wait for counts as complete.
    if (ids.empty()) return 1;
    return static_cast<float>(std::ranges::count_if(ids, [this](SetupID id) { return IsReady(id); })) / static_cast<float>(ids.size());
}

void SetupManager::Register(ISetupable& setupable) {
    const ClassInfo& info = dynamic_cast<Object&>(setupable).GetClass();
    const auto* attribute = info.Find<SetupAttribute>();
    _services.push_back({&setupable, std::string(info.name), attribute ? *attribute : SetupAttribute()});
    // Before the first Setup, services are only collected. Later ones have missed its StartAll and
    // are started from here.
    if (_isInitialized) StartAll();
}

Task<> SetupManager::Setup(std::vector<SetupID> ids, IScope* scope) {
    _scope = scope;
    const Finally forget([this] { _scope = nullptr; });
    // Only the first call resolves the services; otherwise each would be registered again.
    if (!_isInitialized) {
        for (ISetupable* setupable : _container->ResolveAll<ISetupable>()) Register(*setupable);
        _isInitialized = true;
    }
    StartAll();
    // Waits for success only. After a failure this goes on waiting until Retry succeeds or another
    // service grants the ID.
    co_await WaitUntil([this, ids] { return IsReady(ids); });
}

void SetupManager::StartAll() {
    for (size_t i = 0; i < _services.size(); ++i) {
        if (_services[i].status == SetupStatus::Waiting && IsReady(_services[i].attribute.Dependency)) Start(i).Forget();
    }
}

Task<> SetupManager::Start(size_t number) {
    // Set before anything else, so that a further StartAll does not start the same service twice.
    _services[number].status = SetupStatus::Loading;
    // The name and the grants are copied, and the service is addressed by number, because Register
    // can enlarge the vector during the wait and invalidate references.
    const std::string name = _services[number].name;
    const std::vector<SetupID> grant = _services[number].attribute.Grant;
    const auto child = Share(grant, RequiredSetup::ID_LIST) ? StartChild(_scope, name) : nullptr;
    // Stays false if the setup throws, so an exception ends as a failure and not as endless
    // loading.
    bool isSuccess = false;
    try {
        const double begin = Current<Clock>().Stopwatch();
        isSuccess = co_await _services[number].setupable->Setup();
        Log::Info(fmt::format("[Loading] {}: {} ({}ms)", name, isSuccess ? "success!" : "failure!", (Current<Clock>().Stopwatch() - begin) * 1000));
    } catch (...) {
        Log::Exception(std::current_exception());
    }
    // Has to precede the event and StartAll, since IsReady and Failures read the status.
    _services[number].status = isSuccess ? SetupStatus::Success : SetupStatus::Failure;
    _dispatcher->Dispatch(SetupEvent(isSuccess ? SetupEvent::SUCCESS : SetupEvent::FAILURE, grant));
    if (isSuccess) StartAll();
}

std::vector<std::string> SetupManager::Failures(const std::vector<SetupID>& ids) const {
    std::vector<std::string> names;
    for (const Service& service : _services) {
        if (service.status == SetupStatus::Failure && Share(service.attribute.Grant, ids)) names.push_back(service.name);
    }
    return names;
}

void SetupManager::Retry() {
    for (Service& service : _services) {
        // Services that have succeeded are not set up again.
        if (service.status == SetupStatus::Failure) service.status = SetupStatus::Waiting;
    }
    StartAll();
}

}  // namespace Core
