#pragma once

#include "Core/Basics/Cheats/CheatList.h"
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
    PurchaseFailureReason Reason = PurchaseFailureReason::Unknown;  ///< of a failure

    /// What a player reads who hasn't got it.
    const char* Explanation() const;
};

class PurchaseEvent final : public Event {
public:
    static constexpr std::string_view READY = "PurchaseEvent.READY";  ///< prices are known; there is no purchase
    static constexpr std::string_view START = "PurchaseEvent.START";
    static constexpr std::string_view SUCCESS = "PurchaseEvent.SUCCESS";
    static constexpr std::string_view FAILURE = "PurchaseEvent.FAILURE";
    explicit PurchaseEvent(std::string_view type, std::optional<Game::Purchase> purchase = {})
        : Event(type), Purchase(std::move(purchase)) {}
    const std::optional<Game::Purchase> Purchase;
};

/// The game's only door to the store.
///
/// What the store says was paid becomes the player's exactly once, whenever the game ends: its reward and the name of
/// the transaction are saved together; then the store is told that it need not deliver again.
///
/// The store may answer late, twice or never. Whoever has waited long enough can buy other things meanwhile.
class PurchaseManager final : public Object,
                              public ISetupable,
                              public ICheatProvider,
                              public ILateTickable,
                              public IDisposable {
    DESCRIBED(PurchaseManager)
public:
    Task<bool> Setup() override;
    void LateTick() override;
    void Dispose() override;

    /// Ends when the player has bought it, or hasn't and has read why. A success has stored the reward already, under
    /// the purchase's payload: show it with `RewardManager::Collect`. The source is the `IInventoryHandler` that hears
    /// of it if the player doesn't wait.
    Task<PurchaseResult> Purchase(std::string source, Product product, PurchaseStatistic statistic,
                                  CancelToken token = {});

    /// Ends with whether the store has them all. What it lacks it is asked for again, later and beside others.
    Task<bool> Fetch(std::vector<Product> products);

    std::string GetPrice(const Product& product) const;      ///< as the store writes it
    std::string GetFakePrice(const Product& product) const;  ///< what it would cost without its discount

    /// As if the store had delivered this without being asked.
    void TestInventoryPurchase(const std::string& productID);

    std::vector<CheatList> Cheats() override;

private:
    struct Request {
        Game::Purchase purchase;
        TaskSource<PurchaseResult> result;
        std::optional<double> leftAt;  // by the player, who doesn't wait any more
    };
    Task<> OpenLater();
    Task<> Open();
    Task<PurchaseResult> Buy(Game::Purchase purchase, CancelToken token);
    Task<PurchaseResult> Wait(std::shared_ptr<Request> request, CancelToken token);
    bool IsInTheWay(const std::string& storeID) const;
    std::shared_ptr<Request> TakeRequest(const std::string& storeID);
    void OnPaid(const StoreTransaction& transaction);
    bool Deliver(const StoreTransaction& transaction);
    void OnFailed(const std::string& storeID, PurchaseFailureReason reason, const std::string& message);
    Task<> Acknowledge(std::string transactionID);
    void OnRemoteConfigUpdate() { _settings->Update(_repository); }
    Task<bool> FetchOne(Product product);
    Task<> FetchWanted();
    Task<> AskFor(std::vector<std::string> storeIDs);
    Task<> TestPurchase();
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
    std::map<std::string, std::shared_ptr<Request>> _requests;  // without an answer, by the store's names
    Handle _paid, _failed;

    std::map<std::string, TaskSource<>> _wanted;  // products that the store shall look for
    std::map<std::string, Product> _lacking;      // that it hadn't
    bool _isFetching = false;
    double _fetchAt = 0;
};

/// "$9.98" for "$4.99" at 50 per cent, in the store's own way of writing.
std::string PriceBeforeDiscount(const std::string& price, int discount);

}  // namespace Game
