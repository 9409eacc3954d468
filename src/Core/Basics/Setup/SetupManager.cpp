/*
 * Runs asynchronous service setups in the order that their dependencies demand. `Setup` registers
 * the services that the container knows and calls `StartAll`, which launches each waiting service
 * whose dependencies are granted. When one succeeds, `Start` calls `StartAll` again, so the grants
 * spread from service to service. The status in each entry drives all of this, and entries are
 * never removed, so an index stays valid across suspensions.
 */
#include "Core/Basics/Setup/SetupManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Loop/Clock.h"

namespace Core {

DESCRIBE(SetupManager) {
    is.A<ISetupManager>();
    is.Marked(Service{});
    is.Injected<&SetupManager::_container, &SetupManager::_dispatcher>();
}

/// If several services grant the same ID, it is ready as soon as one of them has succeeded.
bool SetupManager::IsReady(SetupID id) const {
    return std::ranges::any_of(_services, [=](const Entry& service) {
        return service.Status == SetupStatus::Success && Contains(service.Attribute.Grant, id);
    });
}

// An empty list is ready, which is why services without dependencies start at once.
bool SetupManager::IsReady(const std::vector<SetupID>& ids) const {
    return std::ranges::all_of(ids, [this](SetupID id) { return IsReady(id); });
}

float SetupManager::Progress(const std::vector<SetupID>& ids) const {
    // Before `Setup`, no service is registered, so `Grantable` would remove all IDs.
    const std::vector<SetupID> awaited = _isInitialized ? Grantable(ids) : ids;
    // Nothing to wait for counts as complete and avoids dividing by zero. With three IDs, of which
    // one is granted by no service and one is ready, the result is 1 / 2 = 0.5.
    if (awaited.empty()) return 1;
    return static_cast<float>(std::ranges::count_if(awaited, [this](SetupID id) { return IsReady(id); })) /
           static_cast<float>(awaited.size());
}

/// Removes the IDs that no service grants, because waiting for them would never end.
std::vector<SetupID> SetupManager::Grantable(std::vector<SetupID> ids) const {
    std::erase_if(ids, [this](SetupID id) {
        return std::ranges::none_of(_services,
                                    [=](const Entry& service) { return Contains(service.Attribute.Grant, id); });
    });
    return ids;
}

void SetupManager::Register(ISetupable& setupable) {
    Object& object = dynamic_cast<Object&>(setupable);
    const auto* attribute = object.GetClass().FindMark<SetupAttribute>();
    _services.push_back({&setupable, object.weak_from_this(), std::string(object.ClassName()),
                         attribute ? *attribute : SetupAttribute()});
    // Before initialization a service is only collected; `Setup` starts it later.
    if (_isInitialized) StartAll();
}

Task<> SetupManager::Setup(std::vector<SetupID> ids, IScope* scope) {
    _scope = scope;
    const Finally clearScope([this] { _scope = nullptr; });
    if (!_isInitialized) {
        for (ISetupable* setupable : _container->ResolveAll<ISetupable>()) Register(*setupable);
        _isInitialized = true;
    }
    StartAll();
    ids = Grantable(ids);
    // A failure does not end this wait. It goes on until a service that grants the ID succeeds,
    // for example after `Retry`.
    co_await WaitUntil([this, ids] { return IsReady(ids); });
}

void SetupManager::StartAll() {
    // An index survives a `Register` that enlarges the vector during a start; an iterator might
    // not.
    for (size_t i = 0; i < _services.size(); ++i) {
        const Entry& service = _services[i];
        if (service.Status == SetupStatus::Waiting && !service.Life.expired() && IsReady(service.Attribute.Dependency))
            Start(i).Forget();
    }
}

Task<> SetupManager::Start(size_t index) {
    // Leaving `Waiting` before the first suspension keeps a further `StartAll` from starting the
    // service twice.
    _services[index].Status = SetupStatus::Loading;
    // Copies, because the vector may move its entries while the setup is awaited.
    const std::string name = _services[index].Name;
    const std::vector<SetupID> grant = _services[index].Attribute.Grant;
    const auto child = std::ranges::any_of(grant, [](SetupID id) { return Contains(Current<RequiredSetup>().Ids, id); })
                           ? StartChild(_scope, name)
                           : nullptr;
    bool isSuccess = false;
    try {
        const double begin = Current<Clock>().Stopwatch();
        // An exception leaves `isSuccess` false, so it counts as a failure.
        isSuccess = co_await _services[index].Setupable->Setup();
        Log::Info("[Loading] {}: {} ({}ms)", name, isSuccess ? "success!" : "failure!",
                  (Current<Clock>().Stopwatch() - begin) * 1000);
    } catch (...) { Log::Exception(std::current_exception()); }
    _services[index].Status = isSuccess ? SetupStatus::Success : SetupStatus::Failure;
    // The status is set first, so listeners that ask `IsReady` already see the new state.
    _dispatcher->Dispatch(SetupEvent(isSuccess ? SetupEvent::SUCCESS : SetupEvent::FAILURE, grant));
    if (isSuccess) StartAll();
}

std::vector<std::string> SetupManager::Failures(const std::vector<SetupID>& ids) const {
    std::vector<std::string> names;
    // A work list: if Lives waits for a failed Profile, Profile is appended and its service is
    // named. Skipping IDs already listed ends the loop even for circular dependencies.
    std::vector<SetupID> missing = ids;
    for (size_t i = 0; i < missing.size(); ++i) {  // grows by the dependencies found in the loop
        if (IsReady(missing[i])) continue;
        for (const Entry& service : _services) {
            if (!Contains(service.Attribute.Grant, missing[i])) continue;
            if (service.Status == SetupStatus::Failure && !Contains(names, service.Name)) names.push_back(service.Name);
            std::ranges::copy_if(service.Attribute.Dependency, std::back_inserter(missing),
                                 [&](SetupID dependency) { return !Contains(missing, dependency); });
        }
    }
    return names;
}

void SetupManager::Retry() {
    for (Entry& service : _services) {
        if (service.Status == SetupStatus::Failure) service.Status = SetupStatus::Waiting;
    }
    StartAll();
}

}  // namespace Core
