#pragma once

#include "Core/Basics/Random/Range.h"
#include "Core/Player/Items/Pack.h"
#include "Game/Game.h"

namespace Game {

enum class LootRule {
    All,       ///< everything
    ByChance,  ///< each by its own probability
    One        ///< one of them, as likely as its weight, or nothing
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::LootRule> = Engine::Names<Game::LootRule>(
    {{Game::LootRule::All, "All"}, {Game::LootRule::ByChance, "ByChance"}, {Game::LootRule::One, "One"}});

namespace Game {

/// What somebody may find: things, and tables of things within it.
///
///     { "Rule": "One", "NoneWeight": 1, "Loot": [{ "Item": "items/coin", "Amount": [5, 20], "Chance": 3 },
///                                                { "Loot": [ ... ], "Chance": 1 }] }
class LootTable {
    DESCRIBED_STRUCT(LootTable)
    ItemReference Item;  ///< a thing; a table has `Loot` instead
    RangeInt Amount{1, 1};
    float Chance = 1;  ///< its probability or weight, as the table around it says
    LootRule Rule = LootRule::All;
    float NoneWeight = 0;
    std::vector<LootTable> Loot;

    Packs Resolve() const;  ///< draws anew each time
    bool Contains(const ItemReference& item) const;
    Packs Most() const;  ///< what there is of everything at best

    /// Which of these weights a number from 0 to their sum falls on, after that of nothing.
    static const LootTable* Pick(const std::vector<LootTable>& loot, float noneWeight, float draw);
};

/// A pack of any kind that one gets by chance.
class Loot {
    DESCRIBED_STRUCT(Loot)
    Core::Pack Pack;
    float Probability = 1;

    bool Randomize() const;  ///< draws anew each time
    bool Empty() const;      ///< there is nothing, or one doesn't get it this time

    static Packs Resolve(const std::vector<Loot>& loot);
};

}  // namespace Game
