#pragma once

#include "Core/Basics/Random/Range.h"
#include "Core/Core.h"
#include "Core/Player/Items/Pack.h"

namespace Core {

enum class LootRule {
    All,       ///< all entries
    ByChance,  ///< each entry with its own probability
    One        ///< one entry, drawn by weight, or nothing
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::LootRule> = Engine::Names<Core::LootRule>(
    {{Core::LootRule::All, "All"}, {Core::LootRule::ByChance, "ByChance"}, {Core::LootRule::One, "One"}});

namespace Core {

/// Random rewards: an item, or a table of items and of further tables.
///
///     { "Rule": "One", "NoneWeight": 1, "Loot": [{ "Item": "items/coin", "Amount": [5, 20], "Chance": 3 },
///                                                { "Loot": [ ... ], "Chance": 1 }] }
class LootTable {
    DESCRIBED_STRUCT(LootTable)
    ItemReference Item;  ///< for a single item; a table has `Loot` instead
    RangeInt Amount{1, 1};
    float Chance = 1;  ///< its probability or weight, depending on the rule of the table that contains it
    LootRule Rule = LootRule::All;
    float NoneWeight = 0;
    std::vector<LootTable> Loot;

    Packs Resolve() const;  ///< makes a new random draw
    bool Contains(const ItemReference& item) const;
    Packs Max() const;  ///< every item with its largest amount

    /// Returns the entry that the random number `draw` selects, by weight. `draw` is between 0 and the sum of all
    /// weights, which includes `noneWeight`: the lowest numbers select nothing, and the result is null.
    static const LootTable* Pick(const std::vector<LootTable>& loot, float noneWeight, float draw);
};

/// A pack of any kind that the player receives with a certain probability.
class Loot {
    DESCRIBED_STRUCT(Loot)
    Core::Pack Pack;
    float Probability = 1;

    bool Randomize() const;  ///< makes a new random draw
    bool Empty() const;      ///< true if there is no pack, or if a new random draw fails

    static Packs Resolve(const std::vector<Loot>& loot);
};

}  // namespace Core
