#pragma once

#include <map>
#include <memory>
#include <vector>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Player/Items/ItemProfile.h"
#include "Core/Player/Items/Transaction.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

/// Serves some items from a profile of its own.
class IItemProvider {
public:
    virtual ~IItemProvider() = default;
    virtual std::vector<ItemReference> Items() const = 0;
    virtual ItemProfile& Profile() const = 0;
};

/// Refills one unit after another up to its maximum.
struct RechargeableConfig {
    DESCRIBED_STRUCT(RechargeableConfig)
    ItemReference Item;
    int Interval = 0;  ///< seconds for a unit
    int Maximum = 0;
};

/// All items of the game, and what a new player gets of them.
class ItemConfig : public DataAsset {
    DESCRIBED(ItemConfig)
public:
    std::vector<ItemReference> Items;
    std::vector<RechargeableConfig> Rechargeables;
    Packs InitialItems;
};

class ItemEvent final : public Event {
public:
    static constexpr std::string_view CHANGE = "ItemEvent.CHANGE";
    ItemEvent(Pack origin, Pack result) : Event(CHANGE), Origin(std::move(origin)), Result(std::move(result)) {}
    const Pack Origin;  ///< what was held
    const Pack Result;  ///< and what is held now
    const ItemReference& Item() const;
};

/// The one way to read and change what the player owns.
class ItemManager final : public Object, public ICheatProvider {
    DESCRIBED(ItemManager)
public:
    /// The first provider of an item keeps it. When it goes, nobody serves the item.
    void Register(IItemProvider& provider);
    void Unregister(IItemProvider& provider);
    bool IsRegistered(const ItemReference& item) const { return _mapping.contains(item.Guid()); }

    /// What is held. Like all that follows but `Has`, it throws for an item without a provider.
    Pack Get(PackKind kind, const ItemReference& item) const { return ProfileOf(item).Get(kind, item); }
    int64_t Amount(const ItemReference& item) const { return Get(PackKind::Consumable, item).Value; }

    /// Whether the player has at least this.
    bool Has(const Pack& pack) const;
    bool Has(const Packs& packs) const;

    /// Whether this could be applied, or with `negate` taken.
    bool Check(const Pack& pack, bool negate = false) const { return ProfileOf(pack.Reference).Check(pack, negate); }
    bool Check(const Packs& packs, bool negate = false) const;

    /// Everything or nothing: false when a part of it is refused. Each change is told before the next one is made, and
    /// the whole transaction at its end.
    bool Apply(const Transaction& transaction);

    std::vector<CheatList> Cheats() override;

private:
    CheatItems CheatsOf(const IItemProvider& provider);
    void Inject(std::vector<IItemProvider*> providers);
    ItemProfile& ProfileOf(const ItemReference& item) const;

    EventDispatcher* _dispatcher = nullptr;
    std::vector<IItemProvider*> _providers;
    std::map<std::string, IItemProvider*> _mapping;  // by GUID
};

}  // namespace Core
