#pragma once

#include <map>
#include <vector>

#include "Core/Player/Items/ItemProfile.h"
#include "Core/Player/Items/Transaction.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Core {

/// Defines a group of items, and the profile that stores how many of them the player has.
class IItemProvider {
public:
    virtual ~IItemProvider() = default;
    virtual std::vector<ItemReference> Items() const = 0;
    virtual ItemProfile& Profile() const = 0;
};

/// Settings of an item that refills by itself, one unit at a time, up to a maximum.
struct RechargeableConfig {
    DESCRIBED_STRUCT(RechargeableConfig)
    ItemReference Item;
    int Interval = 0;  ///< seconds per unit
    int Maximum = 0;
};

/// The items of the game, and the packs that a new player starts with.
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
    const Pack Origin;  ///< the holding before the change
    const Pack Result;  ///< the holding after it
    const ItemReference& Item() const;
};

/// The only way to read and change what the player owns.
class ItemManager final : public Object {
    DESCRIBED(ItemManager)
public:
    /// If several providers define an item, the first one is used. Once it is unregistered, the item has no provider.
    void Register(IItemProvider& provider);
    void Unregister(IItemProvider& provider);
    bool IsRegistered(const ItemReference& item) const { return _mapping.contains(item.Guid()); }

    /// Returns the player's holding. Throws if the item has no provider, as do all functions below except `Has`.
    Pack Get(PackKind kind, const ItemReference& item) const { return ProfileOf(item).Get(kind, item); }
    int64_t Amount(const ItemReference& item) const { return Get(PackKind::Consumable, item).Value; }

    /// Whether the player has at least this much.
    bool Has(const Pack& pack) const;
    bool Has(const Packs& packs) const;

    /// Whether the pack can be applied, or with `negate`, taken away.
    bool Check(const Pack& pack, bool negate = false) const { return ProfileOf(pack.Reference).Check(pack, negate); }
    bool Check(const Packs& packs, bool negate = false) const;

    /// Applies all packs, or returns false and applies none if any of them is refused. Sends an `ItemEvent` after each
    /// change, and a `TransactionEvent` at the end.
    bool Apply(const Transaction& transaction);

private:
    friend class ItemCheats;
    void Inject(std::vector<IItemProvider*> providers);
    ItemProfile& ProfileOf(const ItemReference& item) const;

    EventDispatcher* _dispatcher = nullptr;
    std::vector<IItemProvider*> _providers;
    std::map<std::string, IItemProvider*> _mapping;  // the provider of each item, by the item's GUID
};

}  // namespace Core
