/*
 * Checks item prices and loot tables. Prices come from providers registered with an
 * ItemCostManager, whose order of registration decides between them. Loot tables are read from
 * JSON and then either picked from with a given draw, which makes the outcome exact, or resolved
 * with real randomness, where only the range can be checked.
 */
#include "Core/Basics/Json/Json.h"
#include "Core/Toolbox/ItemCosts.h"
#include "Core/Toolbox/Loot.h"
#include "Support.h"

using namespace Core;

namespace {

const ItemReference coin("coin"), lives("lives"), token("tok");

class Menu final : public AbstractItemCostProvider {
public:
    // Gives both items the same price, so a test can tell by the price which provider answered.
    Menu(int price, const ItemReference& onlyHere) { ItemCosts = {{coin, price}, {onlyHere, price}}; }
};

TEST(ItemCostTest, FirstProviderOfAnItemSetsItsPrice) {
    ItemCostManager costs;
    const Menu menu(5, lives), specials(3, token);
    costs.Register(menu);
    costs.Register(specials);
    EXPECT_EQ(costs.GetPrice(coin), 5);
    EXPECT_EQ(costs.GetPrice(token), 3);
    costs.Unregister(menu);
    // With the first provider gone, the second one's price for the shared item takes effect.
    EXPECT_EQ(costs.GetPrice(coin), 3);
    EXPECT_THROW(costs.GetPrice(lives), std::invalid_argument);
    EXPECT_THROW(costs.GetUnlockPrice(coin), std::invalid_argument);
}

TEST(LootTest, DrawsOnABoundaryPickTheEarlierEntry) {
    const auto table = Json::Deserialize<LootTable>(
        R"({"Rule": "One", "NoneWeight": 1, "Loot": [{"Item": "a", "Chance": 2}, {"Item": "b", "Chance": 3}]})");
    const LootTable *first = &table.Loot[0], *second = &table.Loot[1];
    // The weights 1, 2 and 3 add up to 6: draws up to 1 give nothing, up to 3 the first entry, up
    // to 6 the second. The first pair spells out its types because the type of the list is deduced
    // from it.
    for (const auto& [draw, expected] : {std::pair{0.0f, (const LootTable*)nullptr},
                                         {1.0f, nullptr},
                                         {1.5f, first},
                                         {3.0f, first},
                                         {3.5f, second},
                                         {6.0f, second}})
        EXPECT_EQ(LootTable::Pick(table.Loot, table.NoneWeight, draw), expected) << draw;
}

TEST(LootTest, NestedTablesAreResolved) {
    const auto table = Json::Deserialize<LootTable>(R"({"Loot": [
        {"Item": "a", "Amount": [2, 5]},
        {"Rule": "ByChance", "Loot": [{"Item": "b", "Chance": 1}, {"Item": "c", "Chance": -1}]},
        {"Rule": "One", "Loot": [{"Item": "d", "Amount": [7, 7]}]}]})");
    const ItemReference a("a"), b("b"), c("c"), d("d");
    Packs found = table.Resolve();
    ASSERT_EQ(found.size(), 3);
    EXPECT_GE(found[0].Value, 2);
    EXPECT_LE(found[0].Value, 5);
    // The amount is random between 2 and 5, so it is levelled before the exact comparison.
    found[0].Value = 0;
    EXPECT_EQ(found, (Packs{ConsumablePack(a, 0), ConsumablePack(b, 1), ConsumablePack(d, 7)}));
    // A chance of -1 keeps "c" out of the result, yet Contains and Max still count it.
    EXPECT_TRUE(table.Contains(c));
    EXPECT_EQ(table.Max(),
              (Packs{ConsumablePack(a, 5), ConsumablePack(b, 1), ConsumablePack(c, 1), ConsumablePack(d, 7)}));
}

}  // namespace
