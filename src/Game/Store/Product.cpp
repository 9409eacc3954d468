/*
 * Describes how products, purchases and their settings are stored, and finds products by ID. The
 * game uses its own product IDs, while a store may know the same product under another prefix.
 * PurchasingSettings converts between the two with the entry for the running application, in one
 * direction for requests and in the other when a payment is reported.
 */
#include "Game/Store/Product.h"

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Items/Transaction.h"

namespace Game {

DESCRIBE(Product) {
    is.Stored<&Product::ID>("ID");
    is.Stored<&Product::USD>("USD");
    is.Stored<&Product::Discount>("Discount");
    is.Stored<&Product::Reward>("Reward");
}
DESCRIBE(ProductConfig) {
    is.A<RemoteConfig<ProductConfig>>();
    is.Marked(Polymorph{});
    is.Stored<&ProductConfig::Products>("Products");
}
DESCRIBE(StoreSettings) {
    is.Stored<&StoreSettings::ApplicationID>("ApplicationID");
    is.Stored<&StoreSettings::ProductPrefix>("ProductPrefix");
}
DESCRIBE(PurchasingSettings) {
    is.A<RemoteConfigSettings<ProductConfig>>();
    is.Marked(SettingsAsset{"settings/purchasing"});
    is.Stored<&PurchasingSettings::ApplicationID>("ApplicationID");
    is.Stored<&PurchasingSettings::ApplicationCode>("ApplicationCode");
    is.Stored<&PurchasingSettings::TestIAP>("TestIAP");
    is.Stored<&PurchasingSettings::Stores>("Stores");
}
DESCRIBE(PurchaseStatistic) {
    is.Stored<&PurchaseStatistic::Screen>("Screen");
    is.Stored<&PurchaseStatistic::Campaign>("Campaign");
    is.Stored<&PurchaseStatistic::Category>("Category");
    is.Stored<&PurchaseStatistic::Type>("Type");
    is.Stored<&PurchaseStatistic::Item>("Item");
    is.Stored<&PurchaseStatistic::Segment>("Segment");
}
DESCRIBE(PurchaseMetadata) {
    is.Stored<&PurchaseMetadata::Receipt>("Receipt");
    is.Stored<&PurchaseMetadata::StoreID>("StoreID");
    is.Stored<&PurchaseMetadata::TransactionID>("TransactionID");
    is.Stored<&PurchaseMetadata::Currency>("Currency");
    is.Stored<&PurchaseMetadata::Price>("Price");
    is.Stored<&PurchaseMetadata::PriceString>("PriceString");
    is.Stored<&PurchaseMetadata::Type>("Type");
}
// A purchase is saved before it is paid, so Metadata stays empty until PurchaseManager::Deliver
// fills it with the store's data.
DESCRIBE(Purchase) {
    is.Stored<&Purchase::Payload>("Payload");
    is.Stored<&Purchase::Source>("Source");
    is.Stored<&Purchase::Product>("Product");
    is.Stored<&Purchase::Metadata>("Metadata");
    is.Stored<&Purchase::Statistic>("Statistic");
    is.Stored<&Purchase::Timestamp>("Timestamp");
}

int64_t Product::Evaluate(const ItemReference& item) const {
    const Pack* pack = Reward.Get(PackKind::Consumable, item);
    return pack ? pack->Value : 0;
}

// The order of the packs decides: if 500 of one consumable item come before 20 of another, the
// result is 500. Without a consumable item it is 0.
int64_t Product::Evaluate() const {
    const Packs packs = Reward.AllPacks();
    const auto first = std::ranges::find(packs, PackKind::Consumable, &Pack::Kind);
    return first == packs.end() ? 0 : first->Value;
}

// The pointer leads into Products, so it must not be used after this list has changed. If an ID
// occurs twice, the first product is returned.
const Product* ProductConfig::Get(const std::string& productID) const {
    const auto found = std::ranges::find(Products, productID, &Product::ID);
    return found == Products.end() ? nullptr : &*found;
}

bool IsProduct(const std::string& productID) {
    return Current<Assets>().Load<const PurchasingSettings>("settings/purchasing")->Config()->Get(productID);
}

// Checks the test product while loading, so that a wrong ID shows up at once and not only when a
// tester buys it.
void PurchasingSettings::OnLoaded() {
    if (!Config()->Get(TestIAP)) throw std::runtime_error(fmt::format("There is no product \"{}\"", TestIAP));
}

// ---- IDs in the store ----------------------------------------------------------------------------------------------

const StoreSettings* PurchasingSettings::GetStoreSettings() const {
    // Compares the ID of the running application with that of each entry. The ApplicationID of
    // PurchasingSettings is something else, the part of product IDs that is replaced.
    const auto settings = std::ranges::find(Stores, BuildConstants::Get().ApplicationID, &StoreSettings::ApplicationID);
    return settings == Stores.end() ? nullptr : &*settings;
}

// With the ApplicationID "com.game" and the ProductPrefix "com.shop", "com.game.gems" becomes
// "com.shop.gems". If the running application has no entry, the ID stays as it is.
std::string PurchasingSettings::ConvertToStoreID(const std::string& productID) const {
    const StoreSettings* settings = GetStoreSettings();
    return settings ? Replace(productID, ApplicationID, settings->ProductPrefix) : productID;
}

// Has to undo ConvertToStoreID, because PurchaseManager looks up the purchase of a reported
// payment by the resulting ID.
std::string PurchasingSettings::ConvertToProductID(const std::string& storeID) const {
    const StoreSettings* settings = GetStoreSettings();
    return settings ? Replace(storeID, settings->ProductPrefix, ApplicationID) : storeID;
}

// ---- Buying --------------------------------------------------------------------------------------------------------

Purchase::Purchase() : Payload(NewPayload()), Timestamp(TimeMachine::NowUnixMilliseconds()) {}

// The default constructor runs first and sets the payload and the time. That time, not the time of
// payment, later goes into the payment history.
Purchase::Purchase(std::string source, Game::Product product, PurchaseStatistic statistic) : Purchase() {
    Source = std::move(source);
    Product = std::move(product);
    Statistic = std::move(statistic);
}

}  // namespace Game
