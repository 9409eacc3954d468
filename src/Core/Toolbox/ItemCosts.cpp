/*
 * Finds the price of an item by asking providers in the order of their registration. The list
 * holds bare pointers, so a provider must be unregistered before it is destroyed.
 */
#include "Core/Toolbox/ItemCosts.h"

#include <fmt/format.h>

#include <algorithm>

namespace Core {

DESCRIBE(ItemCost) {
    is.Stored<&ItemCost::Item>("Item");
    is.Stored<&ItemCost::Price>("Price");
    is.Stored<&ItemCost::UnlockPrice>("UnlockPrice");
}
DESCRIBE(ItemCostManager) { is.Marked(Service{}); }

void ItemCostManager::Unregister(const IItemCostProvider& provider) {
    // Removes one entry: a provider registered twice stays until the second call, and an unknown
    // one is ignored.
    const auto found = std::ranges::find(_providers, &provider);
    if (found != _providers.end()) _providers.erase(found);
}

int ItemCostManager::GetPrice(const ItemReference& item) const {
    for (const IItemCostProvider* provider : _providers) {
        // A price of 0 counts as found; only an absent value leads to the next provider.
        if (const auto price = provider->TryGetPrice(item)) return *price;
    }
    throw std::invalid_argument(fmt::format("No price found for item {}", item.Guid()));
}

int ItemCostManager::GetUnlockPrice(const ItemReference& item) const {
    for (const IItemCostProvider* provider : _providers) {
        if (const auto price = provider->TryGetUnlockPrice(item)) return *price;
    }
    throw std::invalid_argument(fmt::format("No unlock price found for item {}", item.Guid()));
}

}  // namespace Core
