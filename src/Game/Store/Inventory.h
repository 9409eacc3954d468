#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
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
///
/// A sudden end may come at any time, so both files must always tell the whole story together: a purchase is noted here
/// before the store and the profile know of it, and forgotten here after the profile has been written.
class InventoryManager final : public Object, public ISetupable, public ILateTickable {
    DESCRIBED(InventoryManager)
public:
    static constexpr const char* INVENTORY_FILE = "Inventory.json";

    Task<bool> Setup() override;
    void LateTick() override;

    /// Ends when all that is noted until now lies on the disk.
    Task<> SaveSafely();

    void AddProduct(const Product& product);
    void AddPurchase(const Purchase& purchase);
    void RemovePurchase(const Purchase& purchase);

    /// What belongs to this transaction, or else the newest that was begun for this product. Without one it is a new
    /// one, of nobody; null for an unknown product.
    std::optional<Purchase> FindPurchase(const std::string& productID, const std::string& transactionID) const;

    /// From now on, the purchase belongs to the transaction that it names, until that is done.
    void SetPaid(const Purchase& purchase);
    Task<> FinishTransaction(std::string transactionID);

    /// Tells the one who wanted it, now or when he comes.
    void HandlePurchase(const Purchase& purchase);

    const std::vector<Purchase>& GetUnverified() const { return _inventory.Unverified; }
    void RemoveUnverified(const Purchase& purchase);

    void AddHandler(IInventoryHandler& handler);
    void RemoveHandler(IInventoryHandler& handler);

private:
    void Save();
    void OnProfileLoaded();
    void HandOverAll();
    void HandOver(IInventoryHandler& handler);
    bool HasTakenNote(IInventoryHandler& handler, const Purchase& purchase) const;
    Task<> RemoveUnhandled(std::string payload);

    IGameStateHolder* _states = nullptr;
    PurchasingSettings* _settings = nullptr;
    ProfileManager* _profile = nullptr;
    std::vector<IInventoryHandler*> _handlers;  // by priority
    Inventory _inventory;
    bool _isReady = false;
    bool _hasProfile = false;
    bool _isDirty = false;
    double _retryAt = 0;
};

}  // namespace Game
