#pragma once

#include <map>
#include <optional>
#include <vector>

#include "Core/Player/Items/Item.h"

namespace Core {

/// A row of a price table.
struct ItemCost {
    DESCRIBED_STRUCT(ItemCost)
    ItemReference Item;
    int Price = 0;
    int UnlockPrice = 0;
};

/// A source of prices for some items.
class IItemCostProvider {
public:
    virtual ~IItemCostProvider() = default;
    virtual std::optional<int> TryGetPrice(const ItemReference& item) const = 0;
    virtual std::optional<int> TryGetUnlockPrice(const ItemReference& item) const = 0;
};

/// Looks prices up in two tables, which the subclass fills.
class AbstractItemCostProvider : public IItemCostProvider {
public:
    std::optional<int> TryGetPrice(const ItemReference& item) const override { return Find(ItemCosts, item); }
    std::optional<int> TryGetUnlockPrice(const ItemReference& item) const override {
        return Find(ItemUnlockCosts, item);
    }

protected:
    using Costs = std::map<ItemReference, int>;
    Costs ItemCosts;
    Costs ItemUnlockCosts;

private:
    static std::optional<int> Find(const Costs& costs, const ItemReference& item) {
        const auto cost = costs.find(item);
        return cost == costs.end() ? std::optional<int>() : cost->second;
    }
};

/// Returns prices from the first provider that has them, and throws if none does.
class ItemCostManager final : public Object {
    DESCRIBED(ItemCostManager)
public:
    void Register(const IItemCostProvider& provider) { _providers.push_back(&provider); }
    void Unregister(const IItemCostProvider& provider);

    int GetPrice(const ItemReference& item) const;
    int GetUnlockPrice(const ItemReference& item) const;

private:
    std::vector<const IItemCostProvider*> _providers;
};

}  // namespace Core
