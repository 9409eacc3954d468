#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Core/Player/Rewards/Reward.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Game/Game.h"

namespace Game {

/// Something that is sold for real money.
struct Product {
    DESCRIBED_STRUCT(Product)
    std::string ID;    ///< the game's own ID; `PurchasingSettings` converts it to the store's
    float USD = 0;     ///< for analytics, and as the price if the store has none
    int Discount = 0;  ///< in per cent
    Core::Reward Reward;

    /// Returns the amount of this item in the reward, or without an argument, that of the first consumable item.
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

/// The prefix that replaces `PurchasingSettings::ApplicationID` in the product IDs of an application's store.
struct StoreSettings {
    DESCRIBED_STRUCT(StoreSettings)
    std::string ApplicationID;
    std::string ProductPrefix;
};

/// Whether "settings/purchasing" contains a product with this ID.
bool IsProduct(const std::string& productID);

class PurchasingSettings final : public RemoteConfigSettings<ProductConfig> {
    DESCRIBED(PurchasingSettings)
public:
    std::string ApplicationID;  ///< the part of product IDs that stores replace
    std::string ApplicationCode;
    std::string TestIAP;  ///< the product that testers buy
    std::vector<StoreSettings> Stores;

    void OnLoaded() override;
    std::string ConvertToStoreID(const std::string& productID) const;
    std::string ConvertToProductID(const std::string& storeID) const;

private:
    const StoreSettings* GetStoreSettings() const;  ///< those of this application, or null
};

// ---- Buying --------------------------------------------------------------------------------------------------------

/// Where and why the player buys, for analytics.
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

/// The store's data about a paid purchase.
struct PurchaseMetadata {
    DESCRIBED_STRUCT(PurchaseMetadata)
    std::string Receipt;
    std::string StoreID;
    std::string TransactionID;
    std::string Currency;
    double Price = 0;
    std::string PriceString;
    int Type = 0;  ///< 0 if it can be bought repeatedly
};

/// A purchase, from the player's tap until they have received the reward.
struct Purchase {
    DESCRIBED_STRUCT(Purchase)
    Purchase();
    Purchase(std::string source, Game::Product product, PurchaseStatistic statistic);

    std::string Payload;                ///< ID of the purchase and of its reward
    std::optional<std::string> Source;  ///< ID of the `IInventoryHandler` that sells it
    Game::Product Product;
    std::optional<PurchaseMetadata> Metadata;
    PurchaseStatistic Statistic;
    int64_t Timestamp = 0;  ///< Unix milliseconds
};

}  // namespace Game
