#pragma once

#include <map>
#include <optional>

#include "Core/Player/Items/Transaction.h"

namespace Core {

/// Shows the player what he gets. Usually it flies to the `ItemAnchor` of its item; a feature that shows its packs in
/// another way registers its own system.
class IFlyItemSystem {
public:
    virtual ~IFlyItemSystem() = default;
    virtual int Priority() const = 0;  ///< the lowest is asked first; each has its own

    /// Ends when all of the pack has arrived; nothing when it isn't for this system, and the next one is asked.
    virtual std::optional<Task<>> Process(const Pack& pack, const Transaction& transaction) = 0;
};

/// Shows every pack of every transaction, from where its context says. Only counters wait for it.
///
///     _items->Apply({{ConsumablePack(_config->Hard, 20)}, "daily_gift", {}, FlyFrom("gift.button")});
class FlyItemsSystem final : public Object {
    DESCRIBED(FlyItemsSystem)
public:
    void Register(IFlyItemSystem& system);  ///< throws when there is one of this priority
    void Unregister(const IFlyItemSystem& system);

    /// For what is the player's already, and has not been seen yet. Ends when all of it has arrived.
    Task<> Process(const Transaction& transaction);

private:
    void OnTransaction(const TransactionEvent& event) { Process(*event.Transaction).Forget(); }
    Task<> Process(Pack pack, Transaction transaction);

    std::map<int, Link<IFlyItemSystem>> _systems;
};

}  // namespace Core
