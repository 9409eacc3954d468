#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Core/Player/Rewards/Reward.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Game/Game.h"

namespace Game {

/// Something that real money buys.
struct Product {
    DESCRIBED_STRUCT(Product)
    std::string ID;    ///< the game's own name; `PurchasingSettings` knows that of the store
    float USD = 0;     ///< for statistics, and as the price where no store says one
    int Discount = 0;  ///< by so many per cent it is cheaper than usual
    Core::Reward Reward;

    /// How much he gets of it, or of what comes first.
    int64_t Evaluate(const ItemReference& item) const;
    int64_t Evaluate() const;
};

class ProductConfig final : public RemoteConfig<ProductConfig> {
    DESCRIBED(ProductConfig)
public:
    std::vector<Product> Products;
    using RemoteConfig::Get;
    const Product* Get(const std::string& productID) const;
};

/// What an application's store writes in front of its products, in place of the game's own word.
struct StoreSettings {
    DESCRIBED_STRUCT(StoreSettings)
    std::string ApplicationID;
    std::string ProductPrefix;
};

/// Whether "settings/purchasing" has a product of this ID.
bool IsProduct(const std::string& productID);

class PurchasingSettings final : public RemoteConfigSettings<ProductConfig> {
    DESCRIBED(PurchasingSettings)
public:
    std::string ApplicationID;  ///< the word that the stores replace
    std::string ApplicationCode;
    std::string TestIAP;  ///< what testers buy
    std::vector<StoreSettings> Stores;

    void OnLoaded() override;
    std::string ConvertToStoreID(const std::string& productID) const;
    std::string ConvertToProductID(const std::string& storeID) const;

private:
    const StoreSettings* Own() const;
};

// ---- Buying --------------------------------------------------------------------------------------------------------

/// For statistics: where and why the player buys.
struct PurchaseStatistic {
    DESCRIBED_STRUCT(PurchaseStatistic)
    std::optional<std::string> Screen;
    std::optional<std::string> Campaign;
    std::optional<std::string> Category;
    std::optional<std::string> Type;
    std::optional<std::string> Item;
    std::optional<std::string> Segment;
};

struct PurchaseCategory {
    static constexpr const char* TEST = "test";
    static constexpr const char* INVENTORY = "inventory";
    static constexpr const char* BANK = "bank";
    static constexpr const char* OFFER = "offer";
    static constexpr const char* BATTLE_PASS = "battle_pass";
};

/// What the store says of a purchase that was paid.
struct PurchaseMetadata {
    DESCRIBED_STRUCT(PurchaseMetadata)
    std::string Receipt;
    std::string StoreID;
    std::string TransactionID;
    std::string Currency;
    double Price = 0;
    std::string PriceString;
    int Type = 0;  ///< 0 for what can be bought again and again
};

/// One wish to buy, from the tap until the goods are the player's.
struct Purchase {
    DESCRIBED_STRUCT(Purchase)
    Purchase();
    Purchase(std::string source, Game::Product product, PurchaseStatistic statistic);

    std::string Payload;                ///< names it, and the reward that belongs to it
    std::optional<std::string> Source;  ///< the `IInventoryHandler` that sells it
    Game::Product Product;
    std::optional<PurchaseMetadata> Metadata;
    PurchaseStatistic Statistic;
    int64_t Timestamp = 0;  ///< Unix milliseconds
};

}  // namespace Game
