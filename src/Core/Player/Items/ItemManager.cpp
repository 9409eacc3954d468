/*
 * Directs every read and change of the player's holdings to the profile of the provider that
 * defines the item. Providers register their items in a map by GUID, and `ProfileOf` looks them up
 * there. `Apply` checks the whole transaction first, then changes one holding after another and
 * sends an event for each. Below the manager stand the provider of the configured items, the
 * initial grant for new players, and a trigger that reacts to changed holdings.
 */
#include "Core/Player/Items/ItemManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Player/Profile/ProfileLoader.h"

namespace Core {

DESCRIBE(RechargeableConfig) {
    is.Stored<&RechargeableConfig::Item>("Item");
    is.Stored<&RechargeableConfig::Interval>("Interval");
    is.Stored<&RechargeableConfig::Maximum>("Maximum");
}
DESCRIBE(ItemConfig) {
    is.A<DataAsset>();
    is.Stored<&ItemConfig::Items>("Items");
    is.Stored<&ItemConfig::Rechargeables>("Rechargeables");
    is.Stored<&ItemConfig::InitialItems>("InitialItems");
}
DESCRIBE(ItemManager) {
    is.Marked(Service{});
    is.Injected<&ItemManager::_dispatcher>();
    is.InjectedBy<&ItemManager::Inject>();
}

// An event describes one item, so both holdings must refer to it. The constructor doesn't test
// this; a mismatch throws only when a listener asks for the item.
const ItemReference& ItemEvent::Item() const {
    if (Origin.Reference == Result.Reference) return Result.Reference;
    throw std::invalid_argument(
        fmt::format("Item references do not match: {} vs {}", Origin.Reference.Guid(), Result.Reference.Guid()));
}

// ---- Providers -----------------------------------------------------------------------------------------------------

void ItemManager::Inject(std::vector<IItemProvider*> providers) {
    // The order of this list decides which provider gets an item that several of them define.
    for (IItemProvider* provider : providers) Register(*provider);
}

void ItemManager::Register(IItemProvider& provider) {
    _providers.push_back(&provider);
    // `emplace` leaves an existing entry alone, which is what lets the first provider win. The
    // items are read only now, so those that a provider adds later stay unknown until it is
    // registered again.
    for (const ItemReference& item : provider.Items()) _mapping.emplace(item.Guid(), &provider);
}

void ItemManager::Unregister(IItemProvider& provider) {
    const auto found = std::ranges::find(_providers, &provider);
    if (found != _providers.end()) _providers.erase(found);
    // Entries are removed by provider and not by its current `Items`, so none is left behind with
    // a dangling pointer if that list has changed since. An unknown provider changes nothing.
    std::erase_if(_mapping, [&](const auto& entry) { return entry.second == &provider; });
}

// The provider is asked for its profile on each call; the manager keeps no reference to it.
ItemProfile& ItemManager::ProfileOf(const ItemReference& item) const {
    const auto provider = _mapping.find(item.Guid());
    if (provider == _mapping.end())
        throw std::out_of_range(fmt::format("No provider is registered for the item \"{}\"", item.Guid()));
    return provider->second->Profile();
}

// ---- Holdings ------------------------------------------------------------------------------------------------------

bool ItemManager::Has(const Pack& pack) const {
    // `Get` would throw for an item without a provider; here such an item just counts as not
    // owned.
    if (!IsRegistered(pack.Reference)) return false;
    const int64_t held = Get(pack.Kind, pack.Reference).Value;
    // A permanent holding is a set of bits, and all the wanted ones must be there: holding 3
    // satisfies 1, since 3 & 1 is 1, but holding 1 doesn't satisfy 3. Other kinds compare amounts.
    return pack.Kind == PackKind::Permanent ? (held & pack.Value) == pack.Value : held >= pack.Value;
}

bool ItemManager::Has(const Packs& packs) const {
    return std::ranges::all_of(packs, [this](const Pack& pack) { return Has(pack); });
}

bool ItemManager::Check(const Packs& packs, bool negate) const {
    return std::ranges::all_of(packs, [=, this](const Pack& pack) { return Check(pack, negate); });
}

bool ItemManager::Apply(const Transaction& transaction) {
    // An item without a provider makes this throw, before any holding has changed.
    if (!Check(transaction.Packs)) return false;
    // An empty transaction succeeds without sending an event.
    if (transaction.Empty()) return true;
    const auto shared = std::make_shared<const Transaction>(transaction);  // listeners may keep it
    for (const Pack& pack : shared->Packs) {
        if (pack.Empty()) continue;
        // The holding must be read before the change, as the profile doesn't keep the former value
        // for the event.
        const Pack origin = Get(pack.Kind, pack.Reference);
        if (!Check(pack)) {  // a listener to the previous change has spent the item
            Log::Error("[ItemManager] {} can't be applied any more: the player has {}", pack.ToString(),
                       origin.ToString());
            continue;
        }
        ProfileOf(pack.Reference).Apply(pack);
        // The result is read back rather than computed, since kinds differ in how they combine:
        // time is extended, bits are merged. Listeners run inside this call and may change
        // holdings themselves, so nothing read earlier is reused for the next pack.
        _dispatcher->Dispatch(ItemEvent(origin, Get(pack.Kind, pack.Reference)));
    }
    _dispatcher->Dispatch(TransactionEvent(shared));
    return true;
}

// ---- The game's own items ------------------------------------------------------------------------------------------

/// Provides the items of `ItemConfig`, such as currencies, lives and tricks, and stores them in the player's profile.
class ItemProvider final : public Object, public IItemProvider, public ISetupable {
    DESCRIBED(ItemProvider)
public:
    Task<bool> Setup() override { return Done(true); }
    std::vector<ItemReference> Items() const override {
        // The config is an optional injection; without one, the provider has no items.
        return _config ? _config->Items : std::vector<ItemReference>();
    }
    ItemProfile& Profile() const override { return _profile->Get<ItemProfile>(); }

private:
    ProfileManager* _profile = nullptr;
    ItemConfig* _config = nullptr;
};
DESCRIBE(ItemProvider) {
    is.A<IItemProvider>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Items}});
    is.Injected<&ItemProvider::_profile>();
    is.Injected<&ItemProvider::_config>(Optional);
}

/// Gives new players their initial items.
class ItemInitializer final : public Object, public IProfileInitializer {
    DESCRIBED(ItemInitializer)
public:
    void Initialize() override {
        // Without a config nothing is granted. A refusal is logged and doesn't stop the creation
        // of the profile here.
        if (_config && !_items->Apply({_config->InitialItems, TransactionSource::INITIAL}))
            Log::Error("[ItemInitializer] The initial items can't be granted");
    }

private:
    ItemManager* _items = nullptr;
    ItemConfig* _config = nullptr;
};
DESCRIBE(ItemInitializer) {
    is.A<IProfileInitializer>();
    is.Injected<&ItemInitializer::_items>();
    is.Injected<&ItemInitializer::_config>(Optional);
}

// Reacts to single changes, not to transactions: one that changes three holdings calls `Fire`
// three times.
class ItemChangedTrigger final : public Trigger {
    DESCRIBED(ItemChangedTrigger)
    void OnChange() { Fire(); }
};
DESCRIBE(ItemChangedTrigger) {
    is.A<Trigger>();
    is.Marked(Service{});
    is.On<&ItemChangedTrigger::OnChange>(ItemEvent::CHANGE);
}

}  // namespace Core
