#include "Game/Store/PurchaseManager.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Player/Items/Transaction.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Engine/Device/Device.h"

namespace Game {

static constexpr double StoreTimeout = 60;  // for requests to the store, in seconds

DESCRIBE(PurchaseManager) {
    is.A<ISetupable>();
    is.A<ILateTickable>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Billing},
                             .Dependency = {SetupID::GDPR, SetupID::Profile, SetupID::Inventory}});
    is.Injected<&PurchaseManager::_dispatcher, &PurchaseManager::_profile, &PurchaseManager::_inventory,
                &PurchaseManager::_rewards, &PurchaseManager::_windows, &PurchaseManager::_alerts,
                &PurchaseManager::_states, &PurchaseManager::_store, &PurchaseManager::_settings>();
    is.Injected<&PurchaseManager::_repository>(Optional);
    is.On<&PurchaseManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

Task<bool> PurchaseManager::Setup() {
    _paid = _store->OnPaid.Listen([this](const StoreTransaction& transaction) { OnPaid(transaction); });
    _failed = _store->OnFailed.Listen([this](const std::string& storeID, PurchaseFailureReason reason,
                                             const std::string& message) { OnFailed(storeID, reason, message); });
    co_await WhenAny({Open(), UnscaledDelay(StoreTimeout)});
    if (!_isAvailable) OpenLater().Forget();
    co_return _isAvailable;
}

/// Retries to open the store, so that players who started the game offline can buy as soon as there is a network.
Task<> PurchaseManager::OpenLater() {
    constexpr double Hour = 3600;
    for (double pause = StoreTimeout; !_isAvailable;) {
        co_await UnscaledDelay(pause);
        if (_isAvailable || !Device::IsNetworkReachable()) continue;
        pause = std::min(2 * pause, Hour);
        Open().Forget();
    }
}

/// Opens the store. If it lacks any product, it is not the one that this game was made for, and is not used.
Task<> PurchaseManager::Open() {
    std::vector<std::string> storeIDs;
    for (const Product& product : _settings->Config()->Products)
        storeIDs.push_back(_settings->ConvertToStoreID(product.ID));
    Log::Info("[Purchase] Initialize with {} products\n{}", storeIDs.size(), fmt::join(storeIDs, "\n"));
    std::string failure;
    try {
        failure = co_await _store->Initialize(storeIDs);
    } catch (const std::exception& error) { failure = error.what(); }
    if (!failure.empty()) co_return Log::Error("[Purchase] Billing failed to initialize - {}", failure);
    const auto missing = std::ranges::stable_partition(storeIDs, [this](const auto& id) { return _store->Find(id); });
    const auto found = std::ranges::subrange(storeIDs.begin(), missing.begin());
    Log::Info("[Purchase] Initialized with {} products\n{}", found.size(), fmt::join(found, "\n"));
    _isAvailable = missing.empty();
    if (!_isAvailable) Log::Error("[Purchase] Unable to load products:\n{}", fmt::join(missing, "\n"));
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::READY));
}

/// Cancels everything that waits for the store.
void PurchaseManager::Dispose() {
    _pending.clear();
    for (const auto& [storeID, request] : std::exchange(_requests, {})) request->Result.TryCancel();
}

// ---- Buying --------------------------------------------------------------------------------------------------------

Task<PurchaseResult> PurchaseManager::Purchase(std::string source, Product product, PurchaseStatistic statistic,
                                               CancelToken token) {
    Log::Info("[Purchase] Initiated: {} from {}", product.ID, source);
    if (const ClassInfo* state = _states->CurrState()) statistic.Screen = std::string(state->name);
    const PurchaseResult result = co_await Buy({std::move(source), std::move(product), std::move(statistic)}, token);
    if (result.Status != PurchaseStatus::Success)
        _alerts->ShowAlert(std::make_shared<AlertModel>(result.Explanation())).Forget();
    co_return result;
}

/// Only says that the purchase has failed if it is certain that nothing was paid.
const char* PurchaseResult::Explanation() const {
    using enum PurchaseFailureReason;
    constexpr std::array Unpaid{PurchasingUnavailable, ProductUnavailable, UserCancelled, PaymentDeclined};
    if (Status == PurchaseStatus::Timeout || !Contains(Unpaid, Reason)) return "purchase.pending";
    return Device::IsNetworkReachable() ? "purchase.failure.title" : "popup.no_connection.header";
}

Task<PurchaseResult> PurchaseManager::Buy(Game::Purchase purchase, CancelToken token) {
    const std::string storeID = _settings->ConvertToStoreID(purchase.Product.ID);
    const auto refuse = [&](PurchaseFailureReason reason) {
        return PurchaseResult{purchase, PurchaseStatus::Failure, reason};
    };
    if (!Device::IsNetworkReachable()) co_return refuse(PurchaseFailureReason::PurchasingUnavailable);
    if (!_isAvailable) {
        Log::Error("[Purchase] Billing is not initialized! Can't perform any purchases before init");
        co_return refuse(PurchaseFailureReason::PurchasingUnavailable);
    }
    if (IsBlocked(storeID)) co_return refuse(PurchaseFailureReason::ExistingPurchasePending);
    if (!_inventory->AddPurchase(purchase)) {
        Log::Warning("[Purchase] Refused, because it can't be saved: {}", purchase.Product.ID);
        _profile->SaveOrExplain();  // the profile probably can't be saved either
        co_return refuse(PurchaseFailureReason::PurchasingUnavailable);
    }
    const auto request = _requests[storeID] = std::make_shared<Request>(purchase);
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::START, purchase));
    co_return co_await Wait(request, std::move(token));
}

/// Whether another request prevents this purchase. Only one can run at a time. A product for which the player has
/// stopped waiting may be paid already, so it is not sold again until the store has had five minutes to report that.
bool PurchaseManager::IsBlocked(const std::string& storeID) const {
    constexpr double Timeout = 300;
    return std::ranges::any_of(_requests, [&](const auto& entry) {
        const auto& [requestedID, request] = entry;
        return !request->AbandonedAt ||
               (requestedID == storeID && Current<Loop>().RealTime() < *request->AbandonedAt + Timeout);
    });
}

/// Waits for the store's answer. The player may stop waiting; a later answer is still processed.
Task<PurchaseResult> PurchaseManager::Wait(std::shared_ptr<Request> request, CancelToken token) {
    constexpr int Timeout = 30;
    const std::string storeID = _settings->ConvertToStoreID(request->Purchase.Product.ID);
    const auto screen = std::make_shared<TimeoutScreenModel>(Timeout);
    const Finally close([&] { screen->EndWait(); });
    try {
        const Handle blocker = EventSystemContainer::Block("purchase");
        _windows->Show(screen);
        _store->Buy(storeID);
    } catch (const std::exception& error) { OnFailed(storeID, PurchaseFailureReason::Unknown, error.what()); }
    try {
        const CancelSource end{std::move(token), screen->CancellationToken()};  // the level may end first
        co_return co_await request->Result.GetTask().Until(end.Token()).Until(screen->CloseToken());
    } catch (const Canceled&) {
        request->AbandonedAt = Current<Loop>().RealTime();
        Log::Error("[Purchase] Cancelled: {}", request->Purchase.Product.ID);
        co_return PurchaseResult{request->Purchase, PurchaseStatus::Timeout};
    }
}

/// Payments that are ignored for testers are reported again at the next start.
void PurchaseManager::OnPaid(const StoreTransaction& transaction) {
    if (Current<Constants>().Admin && Current<Preferences>().GetNumber(FAIL_KEY, 1) == 0)
        return Log::Warning("[Purchase] Processing disabled by ADMIN");
    Log::Info("[Purchase] Process: {}", transaction.StoreID);
    if (Payments().IsDelivered(transaction.ID) || Deliver(transaction)) Acknowledge(transaction.ID).Forget();
}

/// Removes and returns the request for this product. Some stores report failures without an ID, which then refer to the
/// request that the player is waiting for.
std::shared_ptr<PurchaseManager::Request> PurchaseManager::TakeRequest(const std::string& storeID) {
    const auto isMeant = [&](const auto& entry) {
        const auto& [requestedID, request] = entry;
        return storeID.empty() ? !request->AbandonedAt : requestedID == storeID;
    };
    const auto found = std::ranges::find_if(_requests, isMeant);
    return found == _requests.end() ? nullptr : _requests.extract(found).mapped();
}

/// Gives the player what they have paid for, or returns false if the product is unknown. The reward, the transaction's
/// ID and the seller's changes are added to the profile in one step, so that they are later saved together.
bool PurchaseManager::Deliver(const StoreTransaction& transaction) {
    const auto request = TakeRequest(transaction.StoreID);
    const std::string productID = _settings->ConvertToProductID(transaction.StoreID);
    auto purchase = request ? request->Purchase : _inventory->FindPurchase(productID, transaction.ID);
    if (!purchase) return false;
    Log::Info("[Purchase] Success: {}", productID);

    const StoreProduct* product = _store->Find(transaction.StoreID);
    const StoreProduct sold = product ? *product : StoreProduct{.StoreID = transaction.StoreID};
    purchase->Metadata = {transaction.Receipt, sold.StoreID,     transaction.ID, sold.Currency,
                          sold.Price,          sold.PriceString, sold.Type};
    _inventory->SetPaid(*purchase);
    if (_rewards->Has(purchase->Payload)) purchase->Payload = NewPayload();  // the same purchase was paid twice

    Payments().AddProduct(purchase->Product, purchase->Timestamp);
    Payments().SetDelivered(transaction.ID);
    const RewardModel reward{.Payload = purchase->Payload,
                             .Rewards = {purchase->Product.Reward},
                             .Source = purchase->Source.value_or(""),
                             .IsPaid = true};
    if (!purchase->Product.Reward.Items.empty()) _rewards->Store(reward);
    if (request && !request->AbandonedAt) {
        request->Result.TrySet(PurchaseResult{*purchase});
    } else {
        _inventory->HandlePurchase(*purchase);
        _rewards->EnqueueStored(reward);
    }
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::SUCCESS, *purchase));
    return true;
}

Task<> PurchaseManager::Acknowledge(std::string transactionID) {
    co_await _inventory->FinishTransaction(transactionID);
    _store->Acknowledge(transactionID);
}

void PurchaseManager::OnFailed(const std::string& storeID, PurchaseFailureReason reason, const std::string& message) {
    const std::string name = EnumToText(reason);
    const std::string line = fmt::format("[Purchase] Failure: {} with reason: {}\n{}", storeID, name, message);
    reason == PurchaseFailureReason::UserCancelled ? Log::Warning("{}", line) : Log::Error("{}", line);
    const auto request = TakeRequest(storeID);
    if (!request) return Log::Error("[Purchase] Failure: purchase does not exists! Reason: {}", name);
    if (reason == PurchaseFailureReason::UserCancelled) _inventory->RemovePurchase(request->Purchase);
    request->Result.TrySet(PurchaseResult{request->Purchase, PurchaseStatus::Failure, reason});
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::FAILURE, request->Purchase));
}

// ---- Available products --------------------------------------------------------------------------------------------

Task<bool> PurchaseManager::Fetch(std::vector<Product> products) {
    std::vector<Task<bool>> searches;
    for (Product& product : products) searches.push_back(FetchOne(std::move(product)));
    bool hasAll = true;
    for (const Task<bool>& search : searches) hasAll = co_await search && hasAll;
    co_return hasAll;
}

Task<bool> PurchaseManager::FetchOne(Product product) {
    const std::string storeID = _settings->ConvertToStoreID(product.ID);
    if (!_store->Find(storeID)) co_await _pending[storeID].GetTask();
    const bool isAvailable = _store->Find(storeID);
    if (isAvailable)
        _inventory->AddProduct(product);
    else
        _missing[storeID] = product;
    co_return isAvailable;
}

/// Requests new products at once, together with missing ones. Missing ones alone are requested every ten minutes.
void PurchaseManager::LateTick() {
    if (!_isAvailable || _isFetching) return;
    const bool isTime = !_missing.empty() && Current<Loop>().RealTime() >= _nextFetch;
    if (isTime || !_pending.empty()) FetchPending().Forget();
}

Task<> PurchaseManager::FetchPending() {
    constexpr double Interval = 600;
    _isFetching = true;
    _nextFetch = Current<Loop>().RealTime() + Interval;
    for (const auto& [storeID, product] : std::exchange(_missing, {})) FetchOne(product).Forget();
    const auto pending = std::exchange(_pending, {});
    std::vector<std::string> storeIDs;
    for (const auto& [storeID, search] : pending) storeIDs.push_back(storeID);
    Log::Info("[Purchase] Fetch Products\n{}", fmt::join(storeIDs, "\n"));
    co_await WhenAny({RequestProducts(storeIDs), UnscaledDelay(StoreTimeout)});
    _isFetching = false;
    for (const auto& [storeID, search] : pending) search.TrySet();
}

/// Requests products. Their prices are used even if the answer arrives after the wait for it has ended.
Task<> PurchaseManager::RequestProducts(std::vector<std::string> storeIDs) {
    std::string failure;
    try {
        failure = co_await _store->Fetch(std::move(storeIDs));
    } catch (const std::exception& error) { failure = error.what(); }
    if (!failure.empty()) co_return Log::Warning("[Purchase] Fetch Failure: {}", failure);
    Log::Info("[Purchase] Fetch Success!");
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::READY));
}

// ---- Prices --------------------------------------------------------------------------------------------------------

std::string PurchaseManager::GetPrice(const Product& product) const {
    const StoreProduct* sold = _store->Find(_settings->ConvertToStoreID(product.ID));
    return sold ? sold->PriceString : fmt::format("{}$", product.USD);
}

std::string PurchaseManager::GetFakePrice(const Product& product) const {
    return PriceBeforeDiscount(GetPrice(product), product.Discount);
}

std::string PriceBeforeDiscount(const std::string& price, int discount) {
    constexpr std::string_view Digits = "0123456789";
    const size_t begin = price.find_first_of(Digits);
    if (begin == std::string::npos) {
        Log::Warning("[Purchase] Error parsing price: {} - there is no number in it", price);
        return price;
    }
    const size_t end = price.find_last_of(Digits) + 1;
    std::string number = price.substr(begin, end - begin);

    // Only the last point or comma can be the decimal separator, and only if it is not followed by three digits.
    const size_t last = number.find_last_of(".,");
    const bool hasCents = last != std::string::npos && number.size() - last - 1 != 3;
    const char point = hasCents ? number[last] : '.';
    std::string plain;
    for (size_t i = 0; i < number.size(); ++i) {
        if (std::isdigit(static_cast<unsigned char>(number[i])))
            plain += number[i];
        else if (hasCents && i == last)
            plain += '.';
    }
    double amount = 0;
    std::from_chars(plain.data(), plain.data() + plain.size(), amount);
    const double full = amount * 100 / (100 - std::clamp(discount, 0, 99));
    std::string text = fmt::format("{:.2f}", full);
    if (text.ends_with(".00")) text.resize(text.size() - 3);
    std::ranges::replace(text, '.', point);
    return price.substr(0, begin) + text + price.substr(end);
}

// ---- For testers ---------------------------------------------------------------------------------------------------

void PurchaseManager::TestInventoryPurchase(const std::string& productID) {
    OnPaid({Current<Chance>().NewGuid(), _settings->ConvertToStoreID(productID), ""});
}

}  // namespace Game
