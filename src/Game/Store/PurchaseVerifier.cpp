#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Basics/Device/Constants.h"
#include "Core/Services/Web/Request.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

class VerificationEvent final : public Event {
public:
    static constexpr std::string_view SUCCESS = "VerificationEvent.SUCCESS";
    static constexpr std::string_view FAILURE = "VerificationEvent.FAILURE";
    VerificationEvent(std::string_view type, Game::Purchase purchase) : Event(type), Purchase(std::move(purchase)) {}
    const Game::Purchase Purchase;
};

/// Tells the server of every purchase, until it has answered. The player has his goods long before.
class PurchaseVerifier final : public Object, public ISetupable {
    DESCRIBED(PurchaseVerifier)
public:
    Task<bool> Setup() override;

private:
    void OnPurchase(const PurchaseEvent& event);
    Task<> Repeat();
    void VerifyUnverified();
    Task<> Verify(Purchase purchase);
    bool Take(const Purchase& purchase, const std::string& answer);
    void Track(const Purchase& purchase) const;
    JsonTree ReportOf(const Purchase& purchase) const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    InventoryManager* _inventory = nullptr;
    PurchasingSettings* _settings = nullptr;
    ServerConfig* _servers = nullptr;
    ZUV* _statistics = nullptr;
    std::set<std::string> _progress;  // payloads of those that are on their way
};
DESCRIBE(PurchaseVerifier) {
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {}, .Dependency = {SetupID::Profile, SetupID::Inventory}});
    is.Injected<&PurchaseVerifier::_dispatcher, &PurchaseVerifier::_profile, &PurchaseVerifier::_inventory,
                &PurchaseVerifier::_settings, &PurchaseVerifier::_servers>();
    is.Injected<&PurchaseVerifier::_statistics>(Optional);
    is.On<&PurchaseVerifier::OnPurchase>(PurchaseEvent::SUCCESS);
}

// ---- When ----------------------------------------------------------------------------------------------------------

Task<bool> PurchaseVerifier::Setup() {
    Repeat().Forget();
    return Done(true);
}

Task<> PurchaseVerifier::Repeat() {
    constexpr double Pause = 600;
    while (true) {
        VerifyUnverified();
        co_await Delay(Pause);
    }
}

void PurchaseVerifier::VerifyUnverified() {
    for (const Purchase& purchase : std::vector(_inventory->GetUnverified())) Verify(purchase).Forget();
}

void PurchaseVerifier::OnPurchase(const PurchaseEvent& event) {
    if (!event.Purchase->Metadata || event.Purchase->Metadata->Receipt.empty()) return;
    Verify(*event.Purchase).Forget();
}

// ---- What ----------------------------------------------------------------------------------------------------------

namespace {

/// In hundredths. Stores count in single precision, and round halves to the even neighbour.
int ToHundredths(double price) {
    constexpr double Most = std::numeric_limits<int>::max();
    return static_cast<int>(std::min<double>(std::nearbyint(static_cast<float>(price) * 100.0f), Most));
}

/// By which the store knows the payment.
std::string TokenOf(const PurchaseMetadata& metadata) {
    const JsonTree receipt = Json::Parse(metadata.Receipt);
    const JsonTree payload = Json::Parse(receipt.at("Payload").get<std::string>());
    return Json::Parse(payload.at("json").get<std::string>()).at("purchaseToken").get<std::string>();
}

int64_t ValueOf(const Product& product) {
    for (const Pack& pack : product.Reward.AllPacks()) {
        if (pack.Kind == PackKind::Consumable) return pack.Value;
    }
    return 0;
}

using Properties = OrderedDictionary<std::string, JsonTree>;

Properties StatisticOf(const Purchase& purchase) {
    const auto text = [](const std::optional<std::string>& value) { return value ? JsonTree(*value) : JsonTree(); };
    const PurchaseStatistic& statistic = purchase.Statistic;
    return {{"screen", text(statistic.Screen)},      {"campaign", text(statistic.Campaign)},
            {"category", text(statistic.Category)},  {"segment", text(statistic.Segment)},
            {"type", text(statistic.Type)},          {"item", text(statistic.Item)},
            {"discount", purchase.Product.Discount}, {"value", ValueOf(purchase.Product)}};
}

JsonTree ToJson(Properties properties) {
    JsonTree json = JsonTree::object();
    for (const auto& [name, value] : properties.Cleanup()) json[name] = value;
    return json;
}

}  // namespace

JsonTree PurchaseVerifier::ReportOf(const Purchase& purchase) const {
    const PurchaseMetadata& metadata = *purchase.Metadata;
    const auto orNull = [](const std::string& text) { return text.empty() ? JsonTree() : JsonTree(text); };
    Properties tags{{"store_id", metadata.StoreID},
                    {"profile_seed", _profile->UserSeed()},
                    {"session_platform", Device::Platform()},
                    {"session_version", Device::Version()}};
    tags.Merge(StatisticOf(purchase)).Merge("payload", purchase.Payload);
    return {{"app_name", _settings->ApplicationCode},
            {"app_version", Device::Version()},
            {"platform", Device::Platform()},
            {"user_id", _profile->UserID()},
            {"vendor_id", Device::VendorID()},
            {"environment", Current<Constants>().Admin ? "sandbox" : "production"},
            {"attribution_id", orNull(Device::AttributionID())},
            {"ads_id", orNull(Device::AdvertID())},
            {"purchase",
             {{"type", metadata.Type == 0 ? "product" : "subscription"},
              {"store_id", metadata.StoreID},
              {"transaction_id", metadata.TransactionID},
              {"price_string", metadata.PriceString},
              {"token", TokenOf(metadata)}}},
            {"statistic",
             {{"currency", metadata.Currency},
              {"price", ToHundredths(metadata.Price)},
              {"usd_price", ToHundredths(purchase.Product.USD)},
              {"transaction_id", metadata.TransactionID},
              {"transaction_time", purchase.Timestamp},
              {"item", purchase.Statistic.Item ? JsonTree(*purchase.Statistic.Item) : JsonTree()},
              {"tags", ToJson(std::move(tags))}}}};
}

void PurchaseVerifier::Track(const Purchase& purchase) const {
    if (!_statistics) return;
    const PurchaseMetadata& metadata = *purchase.Metadata;
    Properties properties{{"currency", metadata.Currency},
                          {"price", ToHundredths(metadata.Price)},
                          {"usd_price", ToHundredths(purchase.Product.USD)},
                          {"store_id", metadata.StoreID},
                          {"transaction_id", metadata.TransactionID},
                          {"transaction_time", purchase.Timestamp},
                          {"payload", purchase.Payload}};
    _statistics->LogEvent("payments_client", properties.Merge(StatisticOf(purchase)).Cleanup());
}

// ---- To whom -------------------------------------------------------------------------------------------------------

/// Without a server it stays on the list, and nothing is sent.
Task<> PurchaseVerifier::Verify(Purchase purchase) {
    const std::string server = _servers->Get("Purchase");
    if (server.empty() || !_progress.insert(purchase.Payload).second) co_return;
    const Finally end([this, payload = purchase.Payload] { _progress.erase(payload); });
    Log::Info("[Purchase] Verify: " + purchase.Payload);
    const std::string report = Json::ToText(ReportOf(purchase));
    Track(purchase);
    const WebResponse response = co_await Request(server + "/purchase/verify")
                                     .Method("POST")
                                     .ContentType("application/json")
                                     .Data(report)
                                     .Execute();
    if (!response.IsSuccess() || !Take(purchase, response.body))
        Log::Warning("[Purchase] The server has not answered for " + purchase.Payload);
}

/// False for an answer that makes no sense.
bool PurchaseVerifier::Take(const Purchase& purchase, const std::string& answer) {
    std::string status;
    try {
        status = Json::Parse(answer).value("status", "");
    } catch (const std::exception&) { return false; }
    Log::Info(fmt::format("[Purchase] Verified {}: {}", purchase.Payload, status));
    if (status == "PENDING" || status == "UNDEFINED" || status == "PROCESSING") return true;
    const bool isRefused = status == "NOT_FOUND" || status == "CANCELED" || status == "REJECTED";
    if (status != "PURCHASED" && !isRefused) return false;
    _inventory->RemoveUnverified(purchase);
    _dispatcher->Dispatch(
        VerificationEvent(isRefused ? VerificationEvent::FAILURE : VerificationEvent::SUCCESS, purchase));
    return true;
}

}  // namespace Game
