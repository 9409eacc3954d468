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

/// A product as the store sells it here.
struct StoreProduct {
    std::string StoreID;
    double Price = 0;
    std::string PriceString;  ///< as players read it
    std::string Currency;     ///< "USD"
    int Type = 0;             ///< 0 for what can be bought again and again
};

/// Something that was paid.
struct StoreTransaction {
    std::string ID;
    std::string StoreID;
    std::string Receipt;
};

/// The shop of the platform, which takes the money. Products have its own names here.
class IPlatformStore {
public:
    virtual ~IPlatformStore() = default;

    /// Ends with why the store can't sell, in its own words; empty when it can. It may lack some of the products. As
    /// long as it can't sell, it is asked again now and then.
    virtual Task<std::string> Initialize(std::vector<std::string> storeIDs) = 0;

    /// Asks for more of them. Ends with what is wrong; empty when it has them all.
    virtual Task<std::string> Fetch(std::vector<std::string> storeIDs) = 0;
    virtual const StoreProduct* Find(const std::string& storeID) const = 0;

    /// Shows the player what it costs. `OnPaid` or `OnFailed` tells how it went; nobody relies on when. A failure may
    /// come without the name of its product.
    virtual void Buy(const std::string& storeID) = 0;

    /// Told again and again, also after restarts, until the game has acknowledged the transaction.
    Signal<const StoreTransaction&> OnPaid;
    Signal<const std::string& /*storeID*/, PurchaseFailureReason, const std::string& /*message*/> OnFailed;
    virtual void Acknowledge(const std::string& transactionID) = 0;
};

}  // namespace Game
