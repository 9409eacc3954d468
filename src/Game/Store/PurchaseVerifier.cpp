/*
 * Sends completed purchases to a web server as JSON reports and acts on the status that comes
 * back. `Verify` is reached in two ways: from the success event of a purchase, and from a loop
 * that goes through the inventory's unverified list at setup and after each pause. Both share the
 * set of payloads in progress, which keeps one purchase from being sent twice at the same time. A
 * final status takes the purchase off the list and dispatches a `VerificationEvent`; otherwise the
 * list itself serves as the queue for the next attempt.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/ZUV.h"
#include "Core/Services/Web/Request.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

// Carries the server's final decision about a purchase. `FAILURE` means that the server refused
// it; a request that fails or cannot be understood sends no event.
class VerificationEvent final : public Event {
public:
    static constexpr std::string_view SUCCESS = "VerificationEvent.SUCCESS";
    static constexpr std::string_view FAILURE = "VerificationEvent.FAILURE";
    VerificationEvent(std::string_view type, Game::Purchase purchase) : Event(type), Purchase(std::move(purchase)) {}
    const Game::Purchase Purchase;
};

/// Reports every purchase to the server until the server has confirmed or refused it. The player receives the reward
/// independently of that.
class PurchaseVerifier final : public Object, public ISetupable {
    DESCRIBED(PurchaseVerifier)
public:
    Task<bool> Setup() override;

private:
    void OnPurchase(const PurchaseEvent& event);
    Task<> Repeat();
    void VerifyUnverified();
    // Takes a copy because both callers forget the task: the event or the list entry may be gone
    // by the time the server answers.
    Task<> Verify(Purchase purchase);
    void OnVerifySuccess(const Purchase& purchase, const std::string& data);
    // Changes nothing but the log. The purchase stays in the unverified list, so the next round of
    // `Repeat` tries it again.
    void OnVerifyFailure(const std::string& info) const { Log::Error("[Purchase] OnVerifyFailure: {}", info); }
    void Track(const Purchase& purchase) const;
    JsonTree ReportOf(const Purchase& purchase, const std::string& token) const;

    EventDispatcher* _dispatcher = nullptr;
    ProfileManager* _profile = nullptr;
    InventoryManager* _inventory = nullptr;
    PurchasingSettings* _settings = nullptr;
    ServerConfig* _servers = nullptr;
    ZUV* _statistics = nullptr;
    std::set<std::string> _inProgress;  // payloads of purchases that are being verified
};
DESCRIBE(PurchaseVerifier) {
    is.A<ISetupable>();
    is.Marked(Service{});
    // The first round starts during setup and reads the unverified list, and the report needs the
    // user's ID and seed, so profile and inventory must be ready before.
    is.Marked(SetupAttribute{.Grant = {}, .Dependency = {SetupID::Profile, SetupID::Inventory}});
    is.Injected<&PurchaseVerifier::_dispatcher, &PurchaseVerifier::_profile, &PurchaseVerifier::_inventory,
                &PurchaseVerifier::_settings, &PurchaseVerifier::_servers, &PurchaseVerifier::_statistics>();
    // `OnPurchase` dereferences the event's optional purchase, so it must not be subscribed to
    // `READY`, which is sent without one.
    is.On<&PurchaseVerifier::OnPurchase>(PurchaseEvent::SUCCESS);
}

// ---- Schedule ------------------------------------------------------------------------------------------------------

Task<bool> PurchaseVerifier::Setup() {
    // The loop has no end, so awaiting it here would keep the setup from ever completing.
    Repeat().Forget();
    return Done(true);
}

Task<> PurchaseVerifier::Repeat() {
    constexpr double Pause = 600;
    while (true) {
        VerifyUnverified();
        // The pause starts without waiting for the requests. One that is still running at the next
        // round is skipped through `_inProgress`.
        co_await Delay(Pause);
    }
}

void PurchaseVerifier::VerifyUnverified() {
    // Iterates over a copy, since `Verify` can take a purchase without a token off the list before
    // it first waits, which would disturb a loop over the list itself.
    for (const Purchase& purchase : std::vector(_inventory->GetUnverified())) {
        // `Verify` checks this too, but would log a warning for each request that is merely slow.
        if (!_inProgress.contains(purchase.Payload)) Verify(purchase).Forget();
    }
}

/// Reports the purchase to analytics if no server is configured; if there is one, `Verify` does so.
void PurchaseVerifier::OnPurchase(const PurchaseEvent& event) {
    const Purchase& purchase = *event.Purchase;
    if (_servers->Get("Purchase").empty() && !purchase.Metadata->Receipt.empty()) Track(purchase);
    Verify(purchase).Forget();
}

// ---- Contents of the report ----------------------------------------------------------------------------------------

namespace {

/// Converts a price to hundredths. Like stores, calculates in single precision and rounds halves to the even neighbour.
int ToHundredths(double price) {
    // A double holds this limit exactly. A float would round 2147483647 up to 2147483648, which no
    // longer fits into an int, so the comparison must be made in double.
    constexpr double Max = std::numeric_limits<int>::max();
    // For example, 4.99 becomes 499, and the exact halves 0.125 and 0.375 become 12 and 38. Huge
    // prices are capped before the cast, whose result would otherwise be undefined.
    return static_cast<int>(std::min<double>(std::nearbyint(static_cast<float>(price) * 100.0f), Max));
}

/// Returns the token by which the store identifies the payment. Test stores have none.
std::optional<std::string> TokenOf(const PurchaseMetadata& metadata) {
    // The receipt is JSON packed in text several times: its `Payload` is a text to parse again,
    // and the `json` field in there is another one, which holds the token. A missing field throws,
    // and `Verify` catches that.
    const std::string text = Json::Parse(metadata.Receipt).at("Payload").get<std::string>();
    if (text == "ThisIsFakeReceiptData") return {};
    const JsonTree payload = Json::Parse(text);
    return Json::Parse(payload.at("json").get<std::string>()).at("purchaseToken").get<std::string>();
}

using Properties = OrderedDictionary<std::string, JsonTree>;

Properties StatisticOf(const Purchase& purchase) {
    const auto text = [](const std::optional<std::string>& value) { return value ? JsonTree(*value) : JsonTree(); };
    const PurchaseStatistic& statistic = purchase.Statistic;
    return {{"screen", text(statistic.Screen)},      {"campaign", text(statistic.Campaign)},
            {"category", text(statistic.Category)},  {"segment", text(statistic.Segment)},
            {"type", text(statistic.Type)},          {"item", text(statistic.Item)},
            {"discount", purchase.Product.Discount}, {"value", purchase.Product.Evaluate()}};
}

JsonTree ToJson(Properties properties) {
    JsonTree json = JsonTree::object();
    for (const auto& [name, value] : properties.Cleanup()) json[name] = value;
    return json;
}

}  // namespace

// Requires `Metadata` to be set, which `Verify` has checked. Prices are sent in hundredths, so
// 4.99 is reported as 499, while `price_string` keeps the store's own text.
JsonTree PurchaseVerifier::ReportOf(const Purchase& purchase, const std::string& token) const {
    const PurchaseMetadata& metadata = *purchase.Metadata;
    // Lets the server tell an unavailable ID from a real one: it receives null instead of an empty
    // text.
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
              {"token", token}}},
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

// ---- Verification by the server ------------------------------------------------------------------------------------

/// Sends a purchase to the server. Without a server, it stays unverified; without a token, it leaves the list.
Task<> PurchaseVerifier::Verify(Purchase purchase) {
    constexpr size_t MaxResponseSize = 16'000;  // parsing a longer response would block the game
    if (!purchase.Metadata || purchase.Metadata->Receipt.empty())
        co_return Log::Error("[Purchase] Unable to verify product with empty metadata or receipt");
    const std::string server = _servers->Get("Purchase");
    if (server.empty()) co_return;
    // Must come before `end` is created. Otherwise a second call for the same payload would, on
    // leaving, erase the entry of the first one, whose request is still running.
    if (!_inProgress.insert(purchase.Payload).second)
        co_return Log::Warning("[Purchase] Verification is in progress for {}", purchase.Payload);
    // Runs on every way out, including exceptions. A payload left in the set would block further
    // attempts until the game restarts.
    const Finally end([this, payload = purchase.Payload] { _inProgress.erase(payload); });
    Log::Info("[Purchase] Verify: {}", purchase.Product.ID);
    std::optional<std::string> token;
    try {
        token = TokenOf(*purchase.Metadata);
    } catch (const std::exception&) { Log::Exception(std::current_exception()); }
    // Covers test stores as well as receipts that could not be read. Parsing the same receipt
    // again would give the same result, so a retry is pointless; no event is sent.
    if (!token) co_return _inventory->RemoveUnverified(purchase);

    const std::string report = Json::ToText(ReportOf(purchase, *token));
    Track(purchase);
    const WebResponse response = co_await Request(server + "/purchase/verify")
                                     .Method("POST")
                                     .ContentType("application/json")
                                     .Data(report)
                                     .MaxResponseSize(MaxResponseSize)
                                     .Execute();
    Log::Info("[Purchase] Verify x-request-id: {}", Core::Get(response.headers, "x-request-id"));
    if (response.IsSuccess())
        OnVerifySuccess(purchase, response.body);
    else
        OnVerifyFailure(fmt::format("{} {}", response.status, response.error));
}

// Handles an answered request, which need not contain a decision. For example, `CANCELED` removes
// the purchase and dispatches `FAILURE`, `PURCHASED` removes it and dispatches `SUCCESS`, and
// `PENDING` leaves it in the list without an event.
void PurchaseVerifier::OnVerifySuccess(const Purchase& purchase, const std::string& data) {
    if (data.find_first_not_of(" \t\r\n") == std::string::npos) return OnVerifyFailure("Malformed response: EMPTY!");
    std::string status, message;
    try {
        const JsonTree response = Json::Parse(data);
        if (response.is_null()) return OnVerifyFailure("Malformed response: NULL!");
        // A field that is missing or not a text reads as empty, and an empty status is then
        // rejected below as unknown.
        const auto text = [&](const char* name) {
            const auto found = response.find(name);
            return found != response.end() && found->is_string() ? found->get<std::string>() : "";
        };
        status = text("status");
        message = text("message");
    } catch (const std::exception&) { return OnVerifyFailure("Malformed response: unable to parse json - " + data); }
    Log::Info("[Purchase] OnVerifySuccess: {} - {}\n{}", status, message, data);
    // The server has not decided yet, so the purchase must stay in the list to be asked about
    // again.
    if (status == "PENDING" || status == "UNDEFINED" || status == "PROCESSING") return;
    const bool isRefused = status == "NOT_FOUND" || status == "CANCELED" || status == "REJECTED";
    // Only statuses known to be final may pass. If the server introduces a new one, purchases wait
    // in the list instead of being dropped.
    if (status != "PURCHASED" && !isRefused) return OnVerifyFailure("Malformed response: unknown status - " + data);
    // Removed before the event is dispatched, so that handlers find the list already up to date.
    _inventory->RemoveUnverified(purchase);
    _dispatcher->Dispatch(
        VerificationEvent(isRefused ? VerificationEvent::FAILURE : VerificationEvent::SUCCESS, purchase));
}

}  // namespace Game
