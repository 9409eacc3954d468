/*
 * Builds a cheat panel that lists the items of one provider twice, first with their consumable
 * amounts and then with their permanent status. Amounts change through `ItemManager::Apply`, which
 * checks them and sends the events. The status is written directly to the profile, so the event is
 * sent from here. Choosing another provider refills the same container in place.
 */
#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Core/Player/Items/ItemManager.h"

namespace Core {

class ItemCheats final : public Object, public ICheatProvider {
    DESCRIBED(ItemCheats)
    std::vector<CheatList> Cheats() override;
    CheatItems CheatsOf(const IItemProvider& provider);

    ItemManager* _items = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};
DESCRIBE(ItemCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&ItemCheats::_items, &ItemCheats::_dispatcher>();
}

/// Shows the items of one provider at a time, initially of the one registered last.
std::vector<CheatList> ItemCheats::Cheats() {
    const auto& providers = _items->_providers;
    if (providers.empty()) return {};
    const auto nameOf = [](const IItemProvider* provider) {
        // The interface offers no name, so a provider must also be an `Object`; for any other, the
        // cast throws `std::bad_cast`.
        return std::string(dynamic_cast<const Object&>(*provider).ClassName());
    };
    std::vector<std::string> names;
    std::ranges::transform(providers, std::back_inserter(names), nameOf);
    const auto items = std::make_shared<CheatItem::Container>(CheatsOf(*providers.back()));
    // The manager's list is captured by reference and searched at each choice, so a provider
    // unregistered in the meantime isn't found and the items stay as they are. Of two providers of
    // the same class, the first is chosen.
    const auto choose = [=, this, &providers](const std::string& chosen) {
        const auto provider = std::ranges::find(providers, chosen, nameOf);
        if (provider != providers.end()) items->Update(CheatsOf(**provider));
        return chosen;
    };
    return {{"ITMS", {CheatChoice("", names.back(), names, choose), items}, 50}};
}

CheatItems ItemCheats::CheatsOf(const IItemProvider& provider) {
    CheatItems items;
    const auto add = [&](const ItemReference& item, std::shared_ptr<CheatItem> control) {
        items.push_back(CheatColumn(item.AssetName(), {std::move(control)}));
    };
    for (const ItemReference& item : provider.Items()) {
        // The item is captured by copy because `Items` returns a temporary list, which is gone
        // after the loop while the controls live on.
        const auto amount = [this, item] { return static_cast<int>(_items->Amount(item)); };
        const auto change = [this, item](int difference) {
            // The result is ignored: a refused change leaves the amount as it was.
            _items->Apply({{ConsumablePack(item, difference)}, TransactionSource::ADMIN});
        };
        add(item, CheatAmount("", amount, {1, 5}, change));
    }
    for (const ItemReference& item : provider.Items()) {
        const bool isObtained = _items->Get(PackKind::Permanent, item).Value & Obtained;
        const auto choose = [this, item](const std::string& chosen) {
            const Pack origin = _items->Get(PackKind::Permanent, item);
            // `SetStatus` replaces the status, whereas `Apply` would combine the new one with the
            // old.
            _items->ProfileOf(item).SetStatus(item, chosen == "Obtained" ? Acquired | Obtained : NeutralStatus);
            const Pack result = _items->Get(PackKind::Permanent, item);
            // Choosing the status that the item already has sends no event.
            if (result != origin) _dispatcher->Dispatch(ItemEvent(origin, result));
            return chosen;
        };
        add(item, CheatChoice("", isObtained ? "Obtained" : "NotObtained", {"Obtained", "NotObtained"}, choose));
    }
    return {CheatColumn("", std::move(items))};
}

}  // namespace Core
