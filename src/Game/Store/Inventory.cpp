#include "Game/Store/Inventory.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Basics/Strings.h"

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
    is.Injected<&InventoryManager::_states, &InventoryManager::_settings>();
}

void Inventory::Validate() {
    constexpr int64_t Patience = 90 * TimeMachine::DAY_IN_MS;
    std::erase_if(Unhandled, [](const Purchase& purchase) {
        const bool isStale = purchase.Timestamp < TimeMachine::NowUnixMilliseconds(true) - Patience;
        if (isStale) Log::Error("[Inventory] Validate - remove stale unhandled purchase: " + purchase.Product.ID);
        return isStale;
    });
    std::erase_if(Unverified,
                  [](const Purchase& purchase) { return !purchase.Metadata || purchase.Metadata->Receipt.empty(); });
}

// ---- The file ------------------------------------------------------------------------------------------------------

Task<bool> InventoryManager::Setup() {
    const auto text = co_await Persistence::LoadAsync(INVENTORY_FILE);
    try {
        if (text && !text->empty()) {
            auto loaded = Json::Deserialize<Inventory>(*text);
            loaded.Validate();
            for (const Product& product : std::exchange(_inventory.Products, {})) AddProduct(product);
            _inventory = std::move(loaded);
        }
    } catch (const std::exception& error) {
        Log::Warning(fmt::format("[Inventory] Exception while reading: {}", error.what()));
    }
    _isReady = true;
    Log::Info(fmt::format("[Inventory] {} products; {} purchases; {} unhandled", _inventory.Products.size(),
                          _inventory.Purchases.size(), _inventory.Unhandled.size()));
    for (IInventoryHandler* handler : std::vector(_handlers)) HandOver(*handler);
    co_return true;
}

void InventoryManager::LateTick() {
    if (_isDirty) Save();
}

void InventoryManager::Save() {
    if (!_isReady) return;
    _isDirty = false;
    Persistence::Save(INVENTORY_FILE, Json::Serialize(_inventory));
}

// ---- What was begun ------------------------------------------------------------------------------------------------

void InventoryManager::AddProduct(const Product& product) {
    const auto known = std::ranges::find(_inventory.Products, product.ID, &Product::ID);
    if (known == _inventory.Products.end())
        _inventory.Products.push_back(product);
    else
        *known = product;
    _isDirty = true;
}

void InventoryManager::AddPurchase(const Purchase& purchase) {
    Log::Info("[Inventory] Persist purchase: " + purchase.Product.ID);
    auto& purchases = _inventory.Purchases;
    purchases.push_back(purchase);
    if (purchases.size() > Inventory::PURCHASE_LIMIT) purchases.erase(purchases.begin());
    _isDirty = true;
}

void InventoryManager::RemovePurchase(const Purchase& purchase) {
    const auto begun = std::ranges::find(_inventory.Purchases, purchase.Payload, &Purchase::Payload);
    if (begun != _inventory.Purchases.end()) _inventory.Purchases.erase(begun);
    _isDirty = true;
}

std::optional<Purchase> InventoryManager::FindPurchase(const std::string& productID) const {
    const auto& purchases = _inventory.Purchases;
    const auto begun = std::find_if(purchases.rbegin(), purchases.rend(),
                                    [&](const Purchase& one) { return one.Product.ID == productID; });
    if (begun != purchases.rend()) return *begun;
    const auto known = std::ranges::find(_inventory.Products, productID, &Product::ID);
    const auto catalogue = _settings->Config();
    const Product* product = known == _inventory.Products.end() ? catalogue->Get(productID) : &*known;
    if (!product) return {};
    Log::Info("[Inventory] Create purchase: " + productID);
    Purchase purchase;
    purchase.Product = *product;
    purchase.Statistic.Category = PurchaseCategory::INVENTORY;
    purchase.Statistic.Item = "unknown";
    if (const ClassInfo* state = _states->CurrState()) purchase.Statistic.Screen = ToLower(state->qualifiedName);
    return purchase;
}

void InventoryManager::AddUnverified(const Purchase& purchase) {
    const auto& known = _inventory.Unverified;
    if (std::ranges::find(known, purchase.Payload, &Purchase::Payload) != known.end()) return;
    _inventory.Unverified.push_back(purchase);
    _isDirty = true;
}

void InventoryManager::RemoveUnverified(const Purchase& purchase) {
    const auto isSame = [&](const Purchase& one) { return one.Payload == purchase.Payload; };
    if (std::erase_if(_inventory.Unverified, isSame) > 0) _isDirty = true;
}

// ---- Who wanted it -------------------------------------------------------------------------------------------------

/// One who fails has not taken note.
static bool HasTakenNote(IInventoryHandler& handler, const Purchase& purchase) {
    try {
        return handler.Handle(purchase);
    } catch (const std::exception&) {
        Log::Exception(std::current_exception());
        return false;
    }
}

void InventoryManager::HandlePurchase(const Purchase& purchase) {
    _isDirty = true;
    if (purchase.Source.value_or("").empty()) return;
    for (IInventoryHandler* handler : std::vector(_handlers)) {
        if (handler->ID() == purchase.Source && HasTakenNote(*handler, purchase)) return;
    }
    Log::Info("[Inventory] Persist unhandled purchase: " + purchase.Product.ID);
    _inventory.Unhandled.push_back(purchase);
}

void InventoryManager::AddHandler(IInventoryHandler& handler) {
    if (std::ranges::find(_handlers, &handler) != _handlers.end()) return;
    _handlers.insert(std::ranges::upper_bound(_handlers, handler.Priority(), {}, &IInventoryHandler::Priority),
                     &handler);
    if (_isReady) HandOver(handler);
}

void InventoryManager::RemoveHandler(IInventoryHandler& handler) { std::erase(_handlers, &handler); }

void InventoryManager::HandOver(IInventoryHandler& handler) {
    for (const Purchase& purchase : std::vector(_inventory.Unhandled)) {
        if (purchase.Source != handler.ID() || !HasTakenNote(handler, purchase)) continue;
        Log::Info("[Inventory] Process unhandled purchase: " + purchase.Product.ID);
        std::erase_if(_inventory.Unhandled, [&](const Purchase& one) { return one.Payload == purchase.Payload; });
        _isDirty = true;
    }
}

}  // namespace Game
