#pragma once

#include <string>
#include <vector>

#include "Engine/Basics/Signal.h"
#include "Game/Game.h"

namespace Game {

enum class PurchaseFailureReason {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::PurchaseFailureReason> = Engine::Names<Game::PurchaseFailureReason>({
    {Game::PurchaseFailureReason::PurchasingUnavailable, "PurchasingUnavailable"},
    {Game::PurchaseFailureReason::ExistingPurchasePending, "ExistingPurchasePending"},
    {Game::PurchaseFailureReason::ProductUnavailable, "ProductUnavailable"},
    {Game::PurchaseFailureReason::SignatureInvalid, "SignatureInvalid"},
    {Game::PurchaseFailureReason::UserCancelled, "UserCancelled"},
    {Game::PurchaseFailureReason::PaymentDeclined, "PaymentDeclined"},
    {Game::PurchaseFailureReason::DuplicateTransaction, "DuplicateTransaction"},
    {Game::PurchaseFailureReason::Unknown, "Unknown"},
});

namespace Game {

/// A product with its price in the player's store.
struct StoreProduct {
    std::string StoreID;
    double Price = 0;
    std::string PriceString;  ///< formatted for players
    std::string Currency;     ///< such as "USD"
    int Type = 0;             ///< 0 if it can be bought repeatedly
};

/// A completed payment.
struct StoreTransaction {
    std::string ID;
    std::string StoreID;
    std::string Receipt;
};

/// The platform's store, which handles payments. Here, products are identified by the store's own IDs.
class IPlatformStore {
public:
    virtual ~IPlatformStore() = default;

    /// Opens the store. The result is empty on success, otherwise the store's error message. Even on success, some of
    /// the products may be missing. Called again from time to time until it succeeds with all of them.
    virtual Task<std::string> Initialize(std::vector<std::string> storeIDs) = 0;

    /// Requests more products. The result is empty if the store has all of them, otherwise an error message.
    virtual Task<std::string> Fetch(std::vector<std::string> storeIDs) = 0;
    virtual const StoreProduct* Find(const std::string& storeID) const = 0;

    /// Asks the player to pay. The outcome is reported by `OnPaid` or `OnFailed`, at any time or never. A failure may
    /// lack the product's ID.
    virtual void Buy(const std::string& storeID) = 0;

    /// Raised repeatedly, also after restarts, until the game has acknowledged the transaction.
    Signal<const StoreTransaction&> OnPaid;
    Signal<const std::string& /*storeID*/, PurchaseFailureReason, const std::string& /*message*/> OnFailed;
    virtual void Acknowledge(const std::string& transactionID) = 0;
};

}  // namespace Game
