#pragma once

#include <map>
#include <optional>

#include "Core/Player/Items/Transaction.h"

namespace Core {

/// Animates packs that the player receives. By default, they fly to the `ItemAnchor` of their item. A feature that
/// shows its packs in another way registers its own system.
class IFlyItemSystem {
public:
    virtual ~IFlyItemSystem() = default;
    virtual int Priority() const = 0;  ///< lower numbers are tried first; must be unique

    /// Returns a task that completes when the whole pack has arrived, or nothing if this system does not animate the
    /// pack. The next system is tried then.
    virtual std::optional<Task<>> Process(const Pack& pack, const Transaction& transaction) = 0;
};

/// Animates the packs of all transactions, starting at the position that their context defines. Only counters wait for
/// these animations.
///
///     _items->Apply({{ConsumablePack(_config->Hard, 20)}, "daily_gift", {}, FlyFrom("gift.button")});
class FlyItemsSystem final : public Object {
    DESCRIBED(FlyItemsSystem)
public:
    void Register(IFlyItemSystem& system);  ///< throws if there already is one with this priority
    void Unregister(const IFlyItemSystem& system);

    /// Animates packs that the player already owns but has not seen arriving. Completes when all of them have arrived.
    Task<> Process(const Transaction& transaction);

private:
    void OnTransaction(const TransactionEvent& event) { Process(*event.Transaction).Forget(); }
    Task<> Process(Pack pack, Transaction transaction);

    std::map<int, Link<IFlyItemSystem>> _systems;
};

}  // namespace Core
