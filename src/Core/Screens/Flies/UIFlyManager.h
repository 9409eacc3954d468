#pragma once

#include "Core/Player/Items/Transaction.h"
#include "Core/Screens/Flies/FlySystem.h"

namespace Core {

/// Shows what the player gets: every pack of a transaction flies from where its context says to the `ItemAnchor` of its
/// item. What has none on the screen does not fly. Only counters wait for it.
///
///     _items->Apply({{ConsumablePack(_config->Hard, 20)}, "daily_gift", {}, FlyFrom("gift.button")});
class UIFlyManager final : public Object {
    DESCRIBED(UIFlyManager)
public:
    /// For what is the player's already, and has not been seen yet. Ends when all of it has landed.
    Task<> Process(const Transaction& transaction);

private:
    void OnTransaction(const TransactionEvent& event) { Process(*event.Transaction).Forget(); }
    Task<> Fly(Pack pack, std::shared_ptr<TransactionContext> context);

    FlySystem* _flySystem = nullptr;
    SwarmsConfig* _config = nullptr;
};

}  // namespace Core
