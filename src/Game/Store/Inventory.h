#pragma once

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Store/Product.h"

namespace Game {

/// A seller of products, such as an offer or the bank. It is notified of purchases that were paid after its request had
/// ended, for example because the game was closed or the payment took days.
class IInventoryHandler {
public:
    virtual ~IInventoryHandler() = default;
    virtual std::string ID() const = 0;                 ///< the `Source` of its purchases
    virtual int Priority() const = 0;                   ///< among handlers with the same ID, the lowest is called first
    virtual bool Handle(const Purchase& purchase) = 0;  ///< whether it accepts the purchase; the reward is given anyway
};

/// The purchases that have begun and are not completed yet, and the products of the store. What the player owns is not
/// stored here, but in the profile.
struct Inventory {
    DESCRIBED_STRUCT(Inventory)
    static constexpr size_t PURCHASE_LIMIT = 100;

    std::vector<Product> Products;     ///< all products that the store has ever had
    std::vector<Purchase> Purchases;   ///< started; the payment may still arrive
    std::vector<Purchase> Unhandled;   ///< paid, but not accepted by a handler yet
    std::vector<Purchase> Unverified;  ///< delivered, but not verified by the server yet

    void Validate();  ///< removes outdated and invalid purchases
};

/// Matches the store's deliveries with the purchases that the player has started.
///
/// The game can be killed at any time, so the inventory's file and the profile must always be consistent: a purchase
/// begins only after it has been saved here. Once it is paid, it is removed only after the profile has been saved.
class InventoryManager final : public Object, public ISetupable, public ILateTickable {
    DESCRIBED(InventoryManager)
public:
    static constexpr const char* INVENTORY_FILE = "Inventory.json";

    Task<bool> Setup() override;
    void LateTick() override;

    /// Completes once all changes made so far are on disk.
    Task<> SaveSafely();

    void AddProduct(const Product& product);

    /// Saves a purchase, and returns whether that succeeded. If not, the purchase must not begin: if the store reported
    /// its payment after a restart, the seller and a part of the reward would be unknown.
    bool AddPurchase(const Purchase& purchase);
    void RemovePurchase(const Purchase& purchase);

    /// Returns the purchase of this transaction, or else the latest one that was started for this product. If there is
    /// neither, returns a new purchase without a source, or nothing if the product is unknown.
    std::optional<Purchase> FindPurchase(const std::string& productID, const std::string& transactionID) const;

    /// Links a purchase to the transaction in its metadata, until that is finished.
    void SetPaid(const Purchase& purchase);
    Task<> FinishTransaction(std::string transactionID);

    /// Notifies the handler that sold the purchase, now or as soon as it is added.
    void HandlePurchase(const Purchase& purchase);

    const std::vector<Purchase>& GetUnverified() const { return _inventory.Unverified; }
    void RemoveUnverified(const Purchase& purchase);

    void AddHandler(IInventoryHandler& handler);
    void RemoveHandler(IInventoryHandler& handler);

private:
    bool Save();  // if it fails, it is repeated after a pause
    void OnProfileLoaded();
    void OnQuit();
    void DeliverAllUnhandled();
    void DeliverUnhandled(IInventoryHandler& handler);
    bool Deliver(IInventoryHandler& handler, const Purchase& purchase) const;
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
