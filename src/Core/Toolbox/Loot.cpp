/*
 * Draws random packs of items from two kinds of definitions. A `LootTable` is a tree: a node
 * without children yields its own item, and one with children ignores its item and resolves them
 * by its rule. A `Loot` is a single pack with a probability.
 */
#include "Core/Toolbox/Loot.h"

#include <algorithm>
#include <numeric>

namespace Core {

DESCRIBE(LootTable) {
    is.Stored<&LootTable::Item>("Item");
    is.Stored<&LootTable::Amount>("Amount");
    is.Stored<&LootTable::Chance>("Chance");
    is.Stored<&LootTable::Rule>("Rule");
    is.Stored<&LootTable::NoneWeight>("NoneWeight");
    is.Stored<&LootTable::Loot>("Loot");
}

DESCRIBE(Loot) {
    is.Stored<&Loot::Pack>("Pack");
    is.Stored<&Loot::Probability>("Probability");
}

// Walks along the weights until the draw falls into one. With a none weight of 2 and chances 3 and
// 5, a draw of 4 becomes 2 and takes the first entry; 7 becomes 5, then 2, and takes the second.
const LootTable* LootTable::Pick(const std::vector<LootTable>& loot, float noneWeight, float draw) {
    // Without a none weight, a draw of exactly 0 must still pick an entry.
    if (loot.empty() || (noneWeight > 0 && draw <= noneWeight)) return nullptr;
    draw -= noneWeight;
    for (const LootTable& entry : loot) {
        if (draw <= entry.Chance) return &entry;
        draw -= entry.Chance;
    }
    return &loot.back();  // rounding errors led past the last entry
}

Packs LootTable::Resolve() const {
    if (Loot.empty() && !Item.IsNull()) return {ConsumablePack(Item, Amount.Random())};
    Packs found;
    const auto add = [&found](const LootTable& entry) {
        const Packs more = entry.Resolve();
        found.insert(found.end(), more.begin(), more.end());
    };
    const UnseededRandom random;
    if (Rule == LootRule::One) {
        const float sum = std::accumulate(Loot.begin(), Loot.end(), NoneWeight,
                                          [](float total, const LootTable& entry) { return total + entry.Chance; });
        if (const LootTable* entry = Pick(Loot, NoneWeight, random.NextFloat(0, sum))) add(*entry);
        return found;
    }
    for (const LootTable& entry : Loot) {
        // Unless the rule takes all, each entry has its own draw, so several or none may be found.
        if (Rule == LootRule::All || random.NextFloat(0, 1) <= entry.Chance) add(entry);
    }
    return found;
}

bool LootTable::Contains(const ItemReference& item) const {
    return (Loot.empty() && Item == item) ||
           std::ranges::any_of(Loot, [&](const LootTable& entry) { return entry.Contains(item); });
}

// Adds up all entries whatever their rule and chance, so under `LootRule::One` the result can
// exceed what one draw gives.
Packs LootTable::Max() const {
    if (Loot.empty() && !Item.IsNull()) return {ConsumablePack(Item, Amount.To)};
    Packs all;
    for (const LootTable& entry : Loot) {
        const Packs more = entry.Max();
        all.insert(all.end(), more.begin(), more.end());
    }
    return all;
}

bool Loot::Randomize() const { return UnseededRandom().NextFloat(0, 1) <= Probability; }

// A pack that is not empty is drawn anew at each call, so two calls can differ.
bool Loot::Empty() const { return Pack.Empty() || !Randomize(); }

Packs Loot::Resolve(const std::vector<Loot>& loot) {
    Packs found;
    for (const Loot& entry : loot) {
        if (!entry.Empty()) found.push_back(entry.Pack);
    }
    return found;
}

}  // namespace Core
