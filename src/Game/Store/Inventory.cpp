/*
 * Keeps the started, unhandled and unverified purchases in a JSON file, and offers paid ones to
 * the handlers that sold them. A change either calls `Save` directly or sets `_isDirty`, which
 * `LateTick` later turns into a write. A purchase that no handler accepts waits in `Unhandled`,
 * and is offered again when its handler is added, when the profile is loaded and when `Setup` has
 * read the file. These later offers need both `_isReady` and `_hasProfile`. Where a purchase is
 * dropped because it is complete or accepted, the profile is saved first, so a kill in between
 * leaves an extra entry rather than a lost one.
 */
#include "Game/Store/Inventory.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Loop/Loop.h"
#include "Game/Store/Payments.h"

namespace Game {

DESCRIBE(Inventory) {
    is.Stored<&Inventory::Products>("Products");
    is.Stored<&Inventory::Purchases>("Purchases");
    is.Stored<&Inventory::Unhandled>("Unhandled");
    is.Stored<&Inventory::Unverified>("Unverified");
}
DESCRIBE(InventoryManager) {
    is.A<ISetupable>();
    is.A<ILateTickable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Inventory}, .Dependency = {}});
    is.Injected<&InventoryManager::_states, &InventoryManager::_settings, &InventoryManager::_profile>();
    is.On<&InventoryManager::OnProfileLoaded>(ProfileEventSignal::LOADED);
    is.On<&InventoryManager::OnQuit>(ApplicationEventSignal::QUIT, -1);  // before the profile is saved
}

void Inventory::Validate() {
    // In milliseconds, like `Timestamp`. A purchase that is exactly 90 days old stays, and one
    // that is a millisecond older goes.
    constexpr int64_t MaxAge = 90 * TimeMachine::DAY_IN_MS;
    std::erase_if(Unhandled, [](const Purchase& purchase) {
        const bool isStale = purchase.Timestamp < TimeMachine::NowUnixMilliseconds() - MaxAge;
        if (isStale) Log::Warning("[Inventory] Validate - remove stale unhandled purchase: {}", purchase.Product.ID);
        return isStale;
    });
    // An entry without a receipt has nothing to verify. `SetPaid` does not add such entries
    // either.
    std::erase_if(Unverified, [](const Purchase& purchase) {
        const bool isInvalid = !purchase.Metadata || purchase.Metadata->Receipt.empty();
        if (isInvalid) Log::Error("[Inventory] Validate - remove invalid unverified purchase: {}", purchase.Product.ID);
        return isInvalid;
    });
}

// ---- The file ------------------------------------------------------------------------------------------------------

Task<bool> InventoryManager::Setup() {
    const auto text = co_await Persistence::LoadAsync(INVENTORY_FILE);
    try {
        // A missing file is normal and leaves the inventory empty. A file that exists but gives no
        // text must go to the handler below, or the next `Save` would overwrite it.
        if (!text && Persistence::Exists(INVENTORY_FILE)) throw std::runtime_error("The file can't be opened");
        if (text && !text->empty()) {
            auto loaded = Json::Deserialize<Inventory>(*text);
            loaded.Validate();
            // `AddProduct` may have been called while the file was loading. Those products are put
            // back on top of the loaded ones and win if the ID is the same. If parsing throws,
            // this line is not reached and they are still in `_inventory`.
            const Inventory early = std::exchange(_inventory, std::move(loaded));
            for (const Product& product : early.Products) AddProduct(product);
        }
    } catch (const std::exception& error) {
        Log::Warning("[Inventory] Exception while reading: {}", error.what());
        Persistence::RenameBroken(INVENTORY_FILE);
    }
    // Must precede the delivery, which does nothing until this is set. `Save` also refuses until
    // then, so that a half-filled inventory can't replace the file while it is being read.
    _isReady = true;
    Log::Info("[Inventory] {} products; {} purchases; {} unhandled; {} unverified", _inventory.Products.size(),
              _inventory.Purchases.size(), _inventory.Unhandled.size(), _inventory.Unverified.size());
    DeliverAllUnhandled();
    co_return true;
}

void InventoryManager::LateTick() {
    if (_isDirty && Current<Loop>().RealTime() >= _retryAt) Save();
}

// Ignores `_retryAt`, since there may be no later tick to repeat a failed save.
void InventoryManager::OnQuit() {
    if (_isDirty) Save();
}

bool InventoryManager::Save() {
    constexpr double Pause = 5;
    if (!_isReady) return false;
    // A failure keeps `_isDirty` set. If it happens at time 100, `LateTick` tries again from 105
    // on, while direct calls don't wait.
    _isDirty = !Persistence::Save(INVENTORY_FILE, Json::Serialize(_inventory));
    _retryAt = Current<Loop>().RealTime() + (_isDirty ? Pause : 0);
    return !_isDirty;
}

// Does not write by itself, but waits for the next successful `Save`, so several callers can share
// one write. It does not complete as long as saving fails.
Task<> InventoryManager::SaveSafely() {
    _isDirty = true;
    co_await WaitUntil([this] { return !_isDirty; });
}

// ---- Started purchases ---------------------------------------------------------------------------------------------

namespace {

// The result refers to the string and must not outlive it. Purchases without metadata are not
// linked to a transaction and never match.
auto IsOf(const std::string& transactionID) {
    return [&](const Purchase& purchase) {
        return purchase.Metadata && purchase.Metadata->TransactionID == transactionID;
    };
}

// The payload identifies a purchase, so a repeated report updates its entry instead of adding a
// second one.
void AddOrReplace(std::vector<Purchase>& purchases, const Purchase& purchase) {
    const auto existing = std::ranges::find(purchases, purchase.Payload, &Purchase::Payload);
    if (existing == purchases.end())
        purchases.push_back(purchase);
    else
        *existing = purchase;
}

}  // namespace

void InventoryManager::AddProduct(const Product& product) {
    const auto existing = std::ranges::find(_inventory.Products, product.ID, &Product::ID);
    if (existing == _inventory.Products.end())
        _inventory.Products.push_back(product);
    else
        *existing = product;
    _isDirty = true;
}

bool InventoryManager::AddPurchase(const Purchase& purchase) {
    Log::Info("[Inventory] Persist purchase: {}", purchase.Product.ID);
    auto& purchases = _inventory.Purchases;
    // A copy of the whole list, because undoing must also bring back the oldest purchase if the
    // limit pushed it out: with 100 entries, the new one makes 101 and the first is erased.
    auto previous = purchases;
    purchases.push_back(purchase);
    if (purchases.size() > Inventory::PURCHASE_LIMIT) purchases.erase(purchases.begin());
    const bool isSaved = Save();
    if (!isSaved) purchases = std::move(previous);
    return isSaved;
}

void InventoryManager::RemovePurchase(const Purchase& purchase) {
    const auto started = std::ranges::find(_inventory.Purchases, purchase.Payload, &Purchase::Payload);
    if (started != _inventory.Purchases.end()) _inventory.Purchases.erase(started);
    _isDirty = true;
}

std::optional<Purchase> InventoryManager::FindPurchase(const std::string& productID,
                                                       const std::string& transactionID) const {
    Log::Info("[Inventory] Lookup purchase: {}", productID);
    const auto& purchases = _inventory.Purchases;
    const auto paid = std::ranges::find_if(purchases, IsOf(transactionID));
    if (paid != purchases.end()) return *paid;
    // Searches from the end, where the newest are. Those with metadata already belong to another
    // transaction. If A and then B were started for one product, the first payment gets B; once
    // `SetPaid` has stored B with its metadata, the next payment gets A.
    const auto started = std::find_if(purchases.rbegin(), purchases.rend(), [&](const Purchase& one) {
        return one.Product.ID == productID && !one.Metadata;
    });
    if (started != purchases.rend()) return *started;
    // The saved products come first, so a purchase can still be resolved after its product has
    // left the catalogue.
    const auto known = std::ranges::find(_inventory.Products, productID, &Product::ID);
    const auto catalogue = _settings->Config();
    const Product* product = known == _inventory.Products.end() ? catalogue->Get(productID) : &*known;
    if (!product) {
        Log::Error("[Inventory] Can't create inventory purchase - unknown product id: {}", productID);
        return {};
    }
    Log::Info("[Inventory] Create purchase: {}", productID);
    Purchase purchase;
    purchase.Product = *product;
    purchase.Statistic.Category = PurchaseCategory::INVENTORY;
    purchase.Statistic.Item = "unknown";
    if (const ClassInfo* state = _states->CurrState()) purchase.Statistic.Screen = ToLower(state->qualifiedName);
    return purchase;
}

/// Also adds the purchase to those that the server must verify, so that this is not forgotten if the game is killed.
void InventoryManager::SetPaid(const Purchase& purchase) {
    // Requires metadata. It replaces the started entry of the same payload, so that `FindPurchase`
    // then finds it by its transaction.
    AddOrReplace(_inventory.Purchases, purchase);
    if (!purchase.Metadata->Receipt.empty()) AddOrReplace(_inventory.Unverified, purchase);
    Save();
}

Task<> InventoryManager::FinishTransaction(std::string transactionID) {
    // The order matters: if the game is killed before the profile is saved, the purchase is still
    // here when the store repeats the payment. The ID is passed by value because it is needed
    // after this wait.
    co_await _profile->SaveSafely();
    std::erase_if(_inventory.Purchases, IsOf(transactionID));
    co_await SaveSafely();
}

void InventoryManager::RemoveUnverified(const Purchase& purchase) {
    const auto isSame = [&](const Purchase& other) { return other.Payload == purchase.Payload; };
    if (std::erase_if(_inventory.Unverified, isSame) > 0) _isDirty = true;
}

// ---- Handlers ------------------------------------------------------------------------------------------------------

/// Offers the purchase to a handler, and returns whether it was accepted, now or before. That is saved in the profile,
/// so that each purchase is only accepted once, even across restarts. A handler that throws has not accepted.
bool InventoryManager::Deliver(IInventoryHandler& handler, const Purchase& purchase) const {
    auto& payments = _profile->Get<PaymentProfile>();
    // Counts as accepted, so that callers drop an entry that was left over when the game ended
    // before `RemoveUnhandled` was done.
    if (payments.IsDelivered(purchase.Payload)) return true;
    try {
        if (!handler.Handle(purchase)) return false;
    } catch (const std::exception&) {
        Log::Exception(std::current_exception());
        return false;
    }
    payments.SetDelivered(purchase.Payload);
    return true;
}

void InventoryManager::HandlePurchase(const Purchase& purchase) {
    // Without a source there is no handler to look for, as with the new purchases from
    // `FindPurchase`.
    if (purchase.Source.value_or("").empty()) return;
    // Iterates over a copy, since `Handle` may add or remove handlers.
    for (IInventoryHandler* handler : std::vector(_handlers)) {
        if (handler->ID() == purchase.Source && Deliver(*handler, purchase)) return;
    }
    Log::Info("[Inventory] Persist unhandled purchase: {}", purchase.Product.ID);
    AddOrReplace(_inventory.Unhandled, purchase);
    Save();
}

void InventoryManager::AddHandler(IInventoryHandler& handler) {
    if (Contains(_handlers, &handler)) return;
    // Keeps the list sorted, with equal priorities in the order of their arrival: adding 2 to 1,
    // 2, 3 puts it after the existing 2.
    _handlers.insert(std::ranges::upper_bound(_handlers, handler.Priority(), {}, &IInventoryHandler::Priority),
                     &handler);
    if (!_isReady) Log::Warning("[Inventory] Handler race condition - inventory is NULL!");
    DeliverUnhandled(handler);
}

// The list holds plain pointers, so a handler must be removed before it is destroyed.
void InventoryManager::RemoveHandler(IInventoryHandler& handler) { std::erase(_handlers, &handler); }

// The profile and the inventory's file may be ready in either order. Whichever comes last starts
// the delivery.
void InventoryManager::OnProfileLoaded() {
    _hasProfile = true;
    DeliverAllUnhandled();
}

void InventoryManager::DeliverAllUnhandled() {
    for (IInventoryHandler* handler : std::vector(_handlers)) DeliverUnhandled(*handler);
}

void InventoryManager::DeliverUnhandled(IInventoryHandler& handler) {
    if (!_isReady || !_hasProfile) return;
    // A copy, because handlers and `RemoveUnhandled` can change the list during the loop.
    for (const Purchase& purchase : std::vector(_inventory.Unhandled)) {
        if (purchase.Source != handler.ID() || !Deliver(handler, purchase)) continue;
        Log::Info("[Inventory] Process unhandled purchase: {}", purchase.Product.ID);
        // Not awaited. Until the profile is saved the entry stays in the list, but `Deliver` no
        // longer passes it to a handler.
        RemoveUnhandled(purchase.Payload).Forget();
    }
}

// Takes the payload by value, since the caller's copy of the purchase is gone when the wait ends.
// If the entry were erased before the acceptance is saved, a kill could lose both, and the handler
// would never be notified.
Task<> InventoryManager::RemoveUnhandled(std::string payload) {
    co_await _profile->SaveSafely();
    std::erase_if(_inventory.Unhandled, [&](const Purchase& purchase) { return purchase.Payload == payload; });
    _isDirty = true;
}

}  // namespace Game
