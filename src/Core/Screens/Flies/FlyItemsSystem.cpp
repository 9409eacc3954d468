/*
 * Offers each pack of a completed transaction to the registered systems, by ascending priority,
 * until one returns a flight. A pack first announces a task to its context, then waits for the
 * context's own animation if there is one, and only then flies.
 */
#include "Core/Screens/Flies/FlyItemsSystem.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Core {

DESCRIBE(FlyItemsSystem) {
    is.Marked(Service{});
    is.On<&FlyItemsSystem::OnTransaction>(TransactionEvent::COMPLETE, -1);  // before counters wait for the flights
}

void FlyItemsSystem::Register(IFlyItemSystem& system) {
    Link<IFlyItemSystem>& registered = _systems[system.Priority()];
    // An entry whose system no longer exists holds an empty link, so its priority can be taken
    // again.
    if (registered)
        throw std::logic_error(fmt::format("A fly item system with priority {} already exists", system.Priority()));
    registered = &system;
}

void FlyItemsSystem::Unregister(const IFlyItemSystem& system) {
    std::erase_if(_systems, [&](const auto& entry) { return entry.second == &system; });
}

Task<> FlyItemsSystem::Process(const Transaction& transaction) {
    std::vector<Task<>> flights;
    for (const Pack& pack : transaction.Packs) flights.push_back(Process(pack, transaction));
    return WhenAll(std::move(flights));
}

// Takes copies, because the coroutine may outlast the event that the transaction came from.
Task<> FlyItemsSystem::Process(Pack pack, Transaction transaction) {
    const TaskSource<> landed;  // cancelled with this coroutine, so that counters never wait forever
    transaction.Context->AddAnimationSource(pack.Reference, landed.GetTask());
    if (transaction.Context->AnimationSource) co_await transaction.Context->AnimationSource->GetTask();
    std::optional<Task<>> flight;
    for (const auto& [priority, system] : _systems) {
        if (system && (flight = system->Process(pack, transaction))) break;
    }
    if (flight) co_await *flight;
}

}  // namespace Core
