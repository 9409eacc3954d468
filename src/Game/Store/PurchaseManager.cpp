#include "Game/Store/PurchaseManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <charconv>

#include "Core/Basics/Device/Constants.h"
#include "Core/Player/Items/Transaction.h"
#include "Core/Screens/Windows/TimeoutScreen.h"

namespace Game {

DESCRIBE(PurchaseManager) {
    is.A<ISetupable>();
    is.A<ICheatProvider>();
    is.A<ILateTickable>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Billing},
                             .Dependency = {SetupID::GDPR, SetupID::Profile, SetupID::Inventory}});
    is.Injected<&PurchaseManager::_dispatcher, &PurchaseManager::_profile, &PurchaseManager::_inventory,
                &PurchaseManager::_rewards, &PurchaseManager::_windows, &PurchaseManager::_states,
                &PurchaseManager::_store, &PurchaseManager::_settings>();
    is.Injected<&PurchaseManager::_repository>(Optional);
    is.On<&PurchaseManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

/// Without one of its products the store is not the one that this game was made for.
Task<bool> PurchaseManager::Setup() {
    _paid = _store->OnPaid.Listen([this](const StoreTransaction& transaction) { OnPaid(transaction); });
    _failed = _store->OnFailed.Listen(
        [this](const std::string& storeID, PurchaseFailureReason reason) { OnFailed(storeID, reason); });
    std::vector<std::string> storeIDs;
    for (const Product& product : _settings->Config()->Products)
        storeIDs.push_back(_settings->ConvertToStoreID(product.ID));
    if (!co_await _store->Initialize(storeIDs)) {
        Log::Error("[Purchase] Billing failed to initialize");
        co_return false;
    }
    std::string missing;
    for (const std::string& storeID : storeIDs) missing += _store->Find(storeID) ? "" : "\n" + storeID;
    _isAvailable = missing.empty();
    if (!_isAvailable) Log::Error("[Purchase] Unable to load products:" + missing);
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::READY));
    co_return _isAvailable;
}

/// Nobody waits any longer.
void PurchaseManager::Dispose() {
    _missing.clear();
    if (_request) _request->result.TryCancel();
}

// ---- Buying --------------------------------------------------------------------------------------------------------

Task<PurchaseResult> PurchaseManager::Purchase(std::string source, Product product, PurchaseStatistic statistic,
                                               CancelToken token) {
    Log::Info("[Purchase] Initiated: " + product.ID + " from " + source);
    if (const ClassInfo* state = _states->CurrState()) statistic.Screen = std::string(state->name);
    const auto request = std::make_shared<Request>();
    request->purchase = Game::Purchase(std::move(source), std::move(product), std::move(statistic));
    const auto refuse = [&](PurchaseFailureReason reason) {
        return PurchaseResult{request->purchase, PurchaseStatus::Failure, reason};
    };
    if (!Device::IsNetworkReachable() || !_isAvailable) co_return refuse(PurchaseFailureReason::PurchasingUnavailable);
    if (_request) co_return refuse(PurchaseFailureReason::ExistingPurchasePending);
    _request = request;
    _inventory->AddPurchase(request->purchase);
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::START, request->purchase));
    co_return co_await Wait(request, std::move(token));
}

/// The player may give up waiting. What the store says later still counts.
Task<PurchaseResult> PurchaseManager::Wait(std::shared_ptr<Request> request, CancelToken token) {
    constexpr int Patience = 30;
    const auto screen = std::make_shared<TimeoutScreenModel>(Patience);
    const Finally close([&] { screen->EndWait(); });
    try {
        const Handle blocker = EventSystemContainer::Block("purchase");
        _windows->Show(screen);
        _store->Buy(_settings->ConvertToStoreID(request->purchase.Product.ID));
    } catch (const std::exception&) {
        Log::Exception(std::current_exception());
        _request = nullptr;
        co_return PurchaseResult{request->purchase, PurchaseStatus::Failure};
    }
    try {
        co_return co_await request->result.GetTask().Until(std::move(token)).Until(screen->GaveUp());
    } catch (const Canceled&) {
        request->isAwaited = false;
        Log::Error("[Purchase] Cancelled: " + request->purchase.Product.ID);
        co_return PurchaseResult{request->purchase, PurchaseStatus::Timeout};
    }
}

void PurchaseManager::OnPaid(const StoreTransaction& transaction) {
    if (Payments().IsDelivered(transaction.ID) || Deliver(transaction)) Acknowledge(transaction.ID).Forget();
}

/// The reward, the name of the transaction and what the seller notes down are saved together. False when nobody knows
/// what it is.
bool PurchaseManager::Deliver(const StoreTransaction& transaction) {
    const auto isFor = [&](const Request& request) {
        return _settings->ConvertToStoreID(request.purchase.Product.ID) == transaction.StoreID;
    };
    const auto request = _request && isFor(*_request) ? std::exchange(_request, nullptr) : nullptr;
    const std::string productID = _settings->ConvertToProductID(transaction.StoreID);
    auto purchase = request ? request->purchase : _inventory->FindPurchase(productID, transaction.ID);
    if (!purchase) return Log::Error("[Purchase] Can't deliver an unknown product: " + productID), false;
    Log::Info("[Purchase] Success: " + productID);

    const StoreProduct* product = _store->Find(transaction.StoreID);
    const StoreProduct sold = product ? *product : StoreProduct{.StoreID = transaction.StoreID};
    purchase->Metadata = {transaction.Receipt, sold.StoreID,     transaction.ID, sold.Currency,
                          sold.Price,          sold.PriceString, sold.Type};
    _inventory->SetPaid(*purchase);
    if (_rewards->Has(purchase->Payload)) purchase->Payload = NewPayload();  // the same wish was paid twice

    Payments().AddProduct(purchase->Product, purchase->Timestamp);
    Payments().SetDelivered(transaction.ID);
    if (!purchase->Product.Reward.Items.empty())
        _rewards->Store({.Payload = purchase->Payload,
                         .Rewards = {purchase->Product.Reward},
                         .Source = purchase->Source.value_or(""),
                         .IsPaid = true});
    if (request && request->isAwaited)
        request->result.TrySet(PurchaseResult{*purchase});
    else
        _inventory->HandlePurchase(*purchase);
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::SUCCESS, *purchase));
    return true;
}

Task<> PurchaseManager::Acknowledge(std::string transactionID) {
    co_await _inventory->FinishTransaction(transactionID);
    _store->Acknowledge(transactionID);
}

void PurchaseManager::OnFailed(const std::string& storeID, PurchaseFailureReason reason) {
    Log::Warning(fmt::format("[Purchase] Failure: {} with reason: {}", storeID, EnumToText(reason)));
    if (!_request || _settings->ConvertToStoreID(_request->purchase.Product.ID) != storeID)
        return Log::Warning("[Purchase] Failure: nobody wanted " + storeID);
    const auto request = std::exchange(_request, nullptr);
    if (reason == PurchaseFailureReason::UserCancelled) _inventory->RemovePurchase(request->purchase);
    request->result.TrySet(PurchaseResult{request->purchase, PurchaseStatus::Failure, reason});
    _dispatcher->Dispatch(PurchaseEvent(PurchaseEvent::FAILURE, request->purchase));
}

// ---- What the store has --------------------------------------------------------------------------------------------

Task<> PurchaseManager::Fetch(Product product) {
    const std::string storeID = _settings->ConvertToStoreID(product.ID);
    while (!_store->Find(storeID)) co_await _missing[storeID].GetTask();
    _inventory->AddProduct(product);
}

/// What it doesn't find is looked for again.
Task<> PurchaseManager::FetchMissing() {
    constexpr double Pause = 600;
    _isFetching = true;
    const auto missing = std::exchange(_missing, {});
    std::vector<std::string> storeIDs;
    for (const auto& [storeID, search] : missing) storeIDs.push_back(storeID);
    const bool hasAll = co_await _store->Fetch(storeIDs);
    if (!hasAll) Log::Warning("[Purchase] Fetch Failure");
    _fetchAt = Current<Loop>().RealTime() + (hasAll ? 0 : Pause);
    _isFetching = false;
    for (const auto& [storeID, search] : missing) search.TrySet();
}

void PurchaseManager::LateTick() {
    const bool isTime = _isAvailable && !_isFetching && Current<Loop>().RealTime() >= _fetchAt;
    if (isTime && !_missing.empty()) FetchMissing().Forget();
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
    if (begin == std::string::npos) return price;
    const size_t end = price.find_last_of(Digits) + 1;
    std::string number = price.substr(begin, end - begin);

    // Only the last point or comma can divide, and not when three digits follow it.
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

Task<> PurchaseManager::TestPurchase() {
    const std::string id = _settings->TestIAP;
    const PurchaseStatistic statistic{
        .Category = PurchaseCategory::TEST, .Type = "Test", .Item = id, .Segment = PurchaseCategory::TEST};
    const auto result = co_await Purchase(PurchaseCategory::TEST, {.ID = id}, statistic);
    constexpr std::array Outcomes{"SUCCESS", "FAILURE", "TIMEOUT"};
    Log::Info(fmt::format("[Purchase] Test IAP - {}", Outcomes.at(static_cast<size_t>(result.Status))));
}

void PurchaseManager::TestInventoryPurchase(const std::string& productID) {
    OnPaid({Current<Chance>().NewGuid(), _settings->ConvertToStoreID(productID), ""});
}

std::vector<CheatList> PurchaseManager::Cheats() {
    std::vector<std::string> products, periods;
    for (const Product& product : _settings->Config()->Products) products.push_back(product.ID);
    for (const auto& [period, name] : NamesOf<Period>) periods.emplace_back(name);
    const auto selected = std::make_shared<std::string>(products.empty() ? "" : products.front());
    const auto choose = [selected](const std::string& id) { return *selected = id; };

    const auto figures = std::make_shared<CheatItem::Text>("");
    const auto show = [this, figures](const std::string& name) {
        const Period period = EnumFromText<Period>(name).value_or(Period::D7);
        figures->Value = fmt::format("Payment Sum {:.2f}\nPayment Cnt {}\nPayment Avg {:.2f}\nPayment Max {:.2f}",
                                     Payments().GetPaymentSUM(period), Payments().GetPaymentCNT(period),
                                     Payments().GetPaymentAVG(period), Payments().GetPaymentMAX(period));
        return name;
    };
    const std::string week = show("D7");
    const auto buyBefore = [this, selected, show, week] {
        if (const Product* product = _settings->Config()->Get(*selected))
            Payments().AddProduct(*product, TimeMachine::NowUnixMilliseconds(true));
        show(week);
    };
    return {{"Purchasing",
             {CheatChoice("", *selected, products, choose),
              CheatButton(
                  "Make Test Purchase", [this] { TestPurchase().Forget(); }, CheatAction::Hide),
              CheatButton("Make History Purchase", buyBefore),
              CheatButton("Make Inventory Purchase", [this, selected] { TestInventoryPurchase(*selected); }),
              CheatButton("Erase Purchase History", [this, show, week] { Payments().Clear(), show(week); }),
              CheatColumn("Purchase Statistics", {CheatChoice("Payment Period", week, periods, show), figures})},
             200}};
}

}  // namespace Game
