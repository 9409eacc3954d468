/*
 * Draws random rewards in two ways. A `LootTable` is a tree: `Resolve` descends through the
 * entries its rule selects and joins the packs of the leaves into one list. A `Loot` is a single
 * pack with its own probability.
 */
#include "Game/Items/Loot.h"

#include <algorithm>
#include <numeric>

namespace Game {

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

const LootTable* LootTable::Pick(const std::vector<LootTable>& loot, float noneWeight, float draw) {
    if (loot.empty() || (noneWeight > 0 && draw <= noneWeight)) return nullptr;
    draw -= noneWeight;
    for (const LootTable& one : loot) {
        if (draw <= one.Chance) return &one;
        draw -= one.Chance;
    }
    return &loot.back();  // rounding errors led past the last entry
}

Packs LootTable::Resolve() const {
    // A leaf. Without an item or entries, the code below finds nothing.
    if (Loot.empty() && !Item.IsNull()) return {ConsumablePack(Item, Amount.Random())};
    Packs found;
    const auto add = [&found](const LootTable& one) {
        const Packs more = one.Resolve();
        found.insert(found.end(), more.begin(), more.end());
    };
    const UnseededRandom random;
    if (Rule == LootRule::One) {
        const float sum = std::accumulate(Loot.begin(), Loot.end(), NoneWeight,
                                          [](float total, const LootTable& one) { return total + one.Chance; });
        if (const LootTable* one = Pick(Loot, NoneWeight, random.NextFloat(0, sum))) add(*one);
        return found;
    }
    for (const LootTable& one : Loot) {
        // `All` ignores `Chance`, and draws no number.
        if (Rule == LootRule::All || random.NextFloat(0, 1) <= one.Chance) add(one);
    }
    return found;
}

bool LootTable::Contains(const ItemReference& item) const {
    return (Loot.empty() && Item == item) ||
           std::ranges::any_of(Loot, [&](const LootTable& one) { return one.Contains(item); });
}

Packs LootTable::Max() const {
    if (Loot.empty() && !Item.IsNull()) return {ConsumablePack(Item, Amount.To)};
    Packs all;
    for (const LootTable& one : Loot) {
        const Packs more = one.Max();
        all.insert(all.end(), more.begin(), more.end());
    }
    return all;
}

bool Loot::Randomize() const { return UnseededRandom().NextFloat(0, 1) <= Probability; }

// Each call may answer differently for the same pack, so `Resolve` asks once and acts on that
// answer.
bool Loot::Empty() const { return Pack.Empty() || !Randomize(); }

Packs Loot::Resolve(const std::vector<Loot>& loot) {
    Packs found;
    for (const Loot& one : loot) {
        if (!one.Empty()) found.push_back(one.Pack);
    }
    return found;
}

}  // namespace Game
