#pragma once

#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Store/Inventory.h"
#include "Game/Store/Payments.h"
#include "Game/Store/PlatformStore.h"

namespace Game {

enum class PurchaseStatus { Success, Failure, Timeout };

struct PurchaseResult {
    Game::Purchase Purchase;
    PurchaseStatus Status = PurchaseStatus::Success;
    PurchaseFailureReason Reason = PurchaseFailureReason::Unknown;  ///< only for failures

    /// Returns the key of the message for the player if the purchase did not succeed.
    const char* Explanation() const;
};

class PurchaseEvent final : public Event {
public:
    static constexpr std::string_view READY = "PurchaseEvent.READY";  ///< prices are known; sent without a purchase
    static constexpr std::string_view START = "PurchaseEvent.START";
    static constexpr std::string_view SUCCESS = "PurchaseEvent.SUCCESS";
    static constexpr std::string_view FAILURE = "PurchaseEvent.FAILURE";
    explicit PurchaseEvent(std::string_view type, std::optional<Game::Purchase> purchase = {})
        : Event(type), Purchase(std::move(purchase)) {}
    const std::optional<Game::Purchase> Purchase;
};

/// The game's only access to the store.
///
/// When the store reports a payment, its reward and the transaction's ID are added to the profile in memory, which is
/// saved soon afterwards. If saving fails, for example because the disk is full, it is repeated every few seconds. Only
/// when the profile is on disk is the store told that the purchase is complete. If the game ends before that, the store
/// reports the payment again at the next start. So the saved profile receives each payment exactly once.
///
/// A purchase that cannot be saved in the inventory is refused before the player pays.
///
/// The store may answer late, twice or never. Players who have stopped waiting can buy other products in the meantime.
class PurchaseManager final : public Object, public ISetupable, public ILateTickable, public IDisposable {
    DESCRIBED(PurchaseManager)
public:
    static constexpr const char* FAIL_KEY = "System.Purchase.FailPurchase";  ///< preference; 0 ignores payments

    Task<bool> Setup() override;
    void LateTick() override;
    void Dispose() override;

    /// Sells a product, and shows an alert if that does not succeed. On success, the reward is already stored under the
    /// purchase's payload: show it with `RewardManager::Collect`. `source` is the ID of the `IInventoryHandler` that is
    /// notified if the player does not wait for the result.
    Task<PurchaseResult> Purchase(std::string source, Product product, PurchaseStatistic statistic,
                                  CancelToken token = {});

    /// Returns whether the store has all of these products. Missing ones are requested again later.
    Task<bool> Fetch(std::vector<Product> products);

    std::string GetPrice(const Product& product) const;      ///< as formatted by the store
    std::string GetFakePrice(const Product& product) const;  ///< the price before the discount

    /// Simulates that the store delivers a product without a request.
    void TestInventoryPurchase(const std::string& productID);

private:
    struct Request {
        Game::Purchase Purchase;
        TaskSource<PurchaseResult> Result;
        std::optional<double> AbandonedAt;  // when the player stopped waiting, by `Loop::RealTime`
    };
    Task<> OpenLater();
    Task<> Open();
    Task<PurchaseResult> Buy(Game::Purchase purchase, CancelToken token);
    Task<PurchaseResult> Wait(std::shared_ptr<Request> request, CancelToken token);
    bool IsBlocked(const std::string& storeID) const;
    std::shared_ptr<Request> TakeRequest(const std::string& storeID);
    void OnPaid(const StoreTransaction& transaction);
    bool Deliver(const StoreTransaction& transaction);
    void OnFailed(const std::string& storeID, PurchaseFailureReason reason, const std::string& message);
    Task<> Acknowledge(std::string transactionID);
    void OnRemoteConfigUpdate() { _settings->Update(_repository); }
    Task<bool> FetchOne(Product product);
    Task<> FetchPending();
    Task<> RequestProducts(std::vector<std::string> storeIDs);
    PaymentProfile& Payments() const { return _profile->Get<PaymentProfile>(); }

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    InventoryManager* _inventory = nullptr;
    RewardManager* _rewards = nullptr;
    WindowManager* _windows = nullptr;
    AlertManager* _alerts = nullptr;
    IGameStateHolder* _states = nullptr;
    IPlatformStore* _store = nullptr;
    PurchasingSettings* _settings = nullptr;
    IRemoteConfigRepository* _repository = nullptr;

    bool _isAvailable = false;
    std::map<std::string, std::shared_ptr<Request>> _requests;  // those that the store has not answered, by store ID
    Handle _paid, _failed;

    std::map<std::string, TaskSource<>> _pending;  // products to request from the store, by store ID
    std::map<std::string, Product> _missing;       // products that the store did not have, by store ID
    bool _isFetching = false;
    double _nextFetch = 0;  // when missing products are requested again, by `Loop::RealTime`
};

/// Returns the price before a discount, in the same format: "$9.98" for "$4.99" at 50 per cent.
std::string PriceBeforeDiscount(const std::string& price, int discount);

}  // namespace Game
