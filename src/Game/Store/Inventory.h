#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/GameState/GameState.h"
#include "Game/Store/Product.h"

namespace Game {

/// Somebody who sells products: an offer, the bank. He hears of what was paid after his request had ended: the game was
/// closed meanwhile, or the payment took days.
class IInventoryHandler {
public:
    virtual ~IInventoryHandler() = default;
    virtual std::string ID() const = 0;                 ///< the `Source` of his purchases
    virtual int Priority() const = 0;                   ///< of several with one ID, the lowest is asked first
    virtual bool Handle(const Purchase& purchase) = 0;  ///< whether he takes note of it; the goods are given anyway
};

/// What is kept of purchases across restarts, beside the player's profile.
struct Inventory {
    DESCRIBED_STRUCT(Inventory)
    static constexpr size_t PURCHASE_LIMIT = 100;

    std::vector<Product> Products;     ///< that the store has had once
    std::vector<Purchase> Purchases;   ///< begun, and perhaps paid one day
    std::vector<Purchase> Unhandled;   ///< paid, but nobody has taken note
    std::vector<Purchase> Unverified;  ///< given, but the server hasn't confirmed them

    void Validate();  ///< drops what has waited for too long
};

/// Knows who wanted what the store delivers.
class InventoryManager final : public Object, public ISetupable, public ILateTickable {
    DESCRIBED(InventoryManager)
public:
    static constexpr const char* INVENTORY_FILE = "Inventory.json";

    Task<bool> Setup() override;
    void LateTick() override;
    void Save();

    void AddProduct(const Product& product);
    void AddPurchase(const Purchase& purchase);
    void RemovePurchase(const Purchase& purchase);

    /// The newest that was begun for this product. Without one it is a new one, of nobody; null for an unknown product.
    std::optional<Purchase> FindPurchase(const std::string& productID) const;

    /// Tells the one who wanted it, now or when he comes.
    void HandlePurchase(const Purchase& purchase);

    const std::vector<Purchase>& GetUnverified() const { return _inventory.Unverified; }
    void AddUnverified(const Purchase& purchase);
    void RemoveUnverified(const Purchase& purchase);

    void AddHandler(IInventoryHandler& handler);
    void RemoveHandler(IInventoryHandler& handler);

private:
    void HandOver(IInventoryHandler& handler);

    IGameStateHolder* _states = nullptr;
    PurchasingSettings* _settings = nullptr;
    std::vector<IInventoryHandler*> _handlers;  // by priority
    Inventory _inventory;
    bool _isReady = false;
    bool _isDirty = false;
};

}  // namespace Game
