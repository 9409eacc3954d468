/*
 * Connects the game to the attribution service: it starts the service, forwards events and revenue
 * to it, and copies campaign and device identifiers into the profile, the Device values and the
 * ZUV properties. Calls go straight to the service once Setup has set _isAvailable. Results come
 * back through a shared, locked queue that LateTick empties in order, so the profile is changed on
 * the main thread only. Both a new attribution and a session result end up in UpdateIDs, which
 * also runs once more some time after the start.
 */
#include <fmt/format.h>

#include <deque>
#include <mutex>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Basics/ZUV.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Engine/Basics/Strings.h"

namespace Core {

// An empty network and campaign mean that no attribution has been stored yet; OnSession relies on
// this.
class AttributionProfile final : public ProfileRecord {
    DESCRIBED(AttributionProfile)
public:
    const std::string& AttributionID() const { return _attributionID; }
    void SetAttributionID(std::string id) { Set(_attributionID, std::move(id)); }
    const std::string& AdvertID() const { return _advertID; }
    void SetAdvertID(std::string id) { Set(_advertID, std::move(id)); }
    const std::string& Network() const { return _network; }
    void SetNetwork(std::string network) { Set(_network, std::move(network)); }
    const std::string& Campaign() const { return _campaign; }
    void SetCampaign(std::string campaign) { Set(_campaign, std::move(campaign)); }

private:
    std::string _attributionID;
    std::string _advertID;
    std::string _network;
    std::string _campaign;
};
DESCRIBE(AttributionProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&AttributionProfile::_attributionID>("AttributionID");
    is.Stored<&AttributionProfile::_advertID>("AdvertID");
    is.Stored<&AttributionProfile::_network>("Network");
    is.Stored<&AttributionProfile::_campaign>("Campaign");
}

/// The service's tokens for the game, by platform, and for its events.
class AttributionTokensConfig final : public DataAsset {
    DESCRIBED(AttributionTokensConfig)
public:
    OrderedDictionary<std::string, std::string> AppTokens;
    OrderedDictionary<std::string, std::string> Tokens;
};
DESCRIBE(AttributionTokensConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/attribution"});
    is.Stored<&AttributionTokensConfig::AppTokens>("AppTokens");
    is.Stored<&AttributionTokensConfig::Tokens>("Tokens");
}

/// Starts the service once the player has consented, and stores its results in the profile. The service's callbacks are
/// queued, and handled one per frame.
class AttributionManager final : public Object, public IAttributionManager, public ISetupable, public ILateTickable {
    DESCRIBED(AttributionManager)
public:
    Task<bool> Setup() override;
    void LateTick() override;
    void Track(const std::string& event, const Parameters& parameters) override;
    void TrackPurchase(const std::string& event, double revenue, const std::string& currency) override;
    void TrackAdRevenue(const AdRevenue& revenue) override;

private:
    // Shared by the service's threads, which add commands, and the main thread, which takes them
    // out. Commands may only be accessed while Lock is held.
    struct Queue {
        std::mutex Lock;
        std::deque<std::function<void()>> Commands;
        void Add(std::function<void()> command) {
            const std::lock_guard guard(Lock);
            Commands.push_back(std::move(command));
        }
    };

    IAttributionService::Listener Listener();
    Task<> UpdateLater();
    void OnAttributionChanged(const Attribution& attribution);
    void OnSession(bool isSuccess);
    void UpdateIDs();
    void UpdateAttributionID(const std::string& id);
    void UpdateAdvertID(const std::string& id);
    // An event without an entry is sent under its own name instead of a token.
    std::string TokenOf(const std::string& event) const { return _tokens->Tokens.Get(event, event); }
    AttributionProfile& Record() const { return _profile->Get<AttributionProfile>(); }

    ProfileManager* _profile = nullptr;
    AttributionTokensConfig* _tokens = nullptr;
    IAttributionService* _service = nullptr;
    ZUV* _zuv = nullptr;
    // Stays false in the editor and on platforms without a token; the tracking calls then do
    // nothing.
    bool _isAvailable = false;
    // Shared, because callbacks that the service still holds keep their own reference to it.
    const std::shared_ptr<Queue> _queue = std::make_shared<Queue>();
};
DESCRIBE(AttributionManager) {
    is.A<IAttributionManager>();
    is.A<ISetupable>();
    is.A<ILateTickable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Attribution}, .Dependency = {SetupID::Profile, SetupID::GDPR}});
    is.Injected<&AttributionManager::_profile, &AttributionManager::_tokens, &AttributionManager::_service,
                &AttributionManager::_zuv>();
}

Task<bool> AttributionManager::Setup() {
    if (Current<Constants>().Editor) return Done(false);
    // Restores the identifiers of the previous run first, so that they are known even if the
    // service is not started below, or answers late.
    Device::AttributionID() = Record().AttributionID();
    Device::AdvertID() = Record().AdvertID();
    Log::Info("[Attribution] Attribution ID: {}, advert ID: {}", Record().AttributionID(), Record().AdvertID());
    const std::string token = _tokens->AppTokens.Get(Device::Platform());
    if (token.empty()) {
        Log::Warning("[Attribution] There is no token for {}", Device::Platform());
        return Done(false);
    }
    const Constants& build = Current<Constants>();
    // Production needs all three: a release build that is neither a debug nor an admin one. A
    // release build with Admin set, for example, still reports to the sandbox.
    const bool isSandbox = build.Debug || build.Admin || !build.Release;
    Log::Info("[Attribution] Environment: {}", isSandbox ? "sandbox" : "production");
    // Settings that are not named here keep their defaults, so deferred deeplinks are launched,
    // and events are neither buffered nor sent in the background.
    _service->Start({.AppToken = token,
                     .IsSandbox = isSandbox,
                     .UrlStrategy = "india",
                     .SessionParameters = {{"app_user_id", _profile->UserID()}, {"app_version", Device::Version()}}},
                    Listener());
    // Set only after Start, so that no event reaches a service that has not been started.
    _isAvailable = true;
    UpdateLater().Forget();
    return Done(true);
}

/// Updates the IDs again after ten seconds, because the service may not know them earlier.
Task<> AttributionManager::UpdateLater() {
    co_await Delay(10);
    // Goes through the queue like the callbacks, so the update takes its turn after commands that
    // are already waiting.
    _queue->Add([this] { UpdateIDs(); });
}

// ---- Calls to the service ------------------------------------------------------------------------------------------

void AttributionManager::Track(const std::string& event, const Parameters& parameters) {
    // Events before a successful Setup are dropped without a message.
    if (_isAvailable) _service->Track({.Token = TokenOf(event), .Parameters = parameters});
}

void AttributionManager::TrackPurchase(const std::string& event, double revenue, const std::string& currency) {
    if (_isAvailable) _service->Track({.Token = TokenOf(event), .Revenue = revenue, .Currency = currency});
}

void AttributionManager::TrackAdRevenue(const AdRevenue& revenue) {
    if (!_isAvailable) return;
    Log::Info("[Attribution] TrackAdRevenue: revenue={},adRevenueNetwork={},adRevenueUnit={},adRevenuePlacement={}",
              revenue.Revenue, revenue.Network, revenue.Unit, revenue.Placement);
    _service->TrackAdRevenue(revenue);
}

// ---- Callbacks of the service --------------------------------------------------------------------------------------

/// Returns callbacks for any thread. They only add commands to the queue, which outlives this object. The commands
/// themselves run on the main thread, while this object exists.
IAttributionService::Listener AttributionManager::Listener() {
    const auto result = [](const char* what, bool isSuccess, const std::string& message) {
        if (isSuccess)
            Log::Info("[Attribution] {} success: {}", what, message);
        else
            Log::Warning("[Attribution] {} failure: {}", what, message);
    };
    // Each callback captures the queue itself, so adding a command does not read this object;
    // `this` is used only when the command runs. The arguments are copied or moved into the
    // command, since they end with the callback.
    return {.OnAttributionChanged =
                [this, queue = _queue](Attribution attribution) {
                    queue->Add([this, attribution = std::move(attribution)] { OnAttributionChanged(attribution); });
                },
            .OnSession =
                [this, queue = _queue, result](bool isSuccess, std::string message) {
                    queue->Add([=, this] {
                        result("Session", isSuccess, message);
                        OnSession(isSuccess);
                    });
                },
            .OnEvent = [queue = _queue, result](
                           bool isSuccess,
                           std::string message) { queue->Add([=] { result("Event", isSuccess, message); }); },
            .OnDeeplink =
                [queue = _queue](std::string link) {
                    queue->Add([link = std::move(link)] { Log::Info("[Attribution] Deeplink: {}", link); });
                }};
}

// Takes one command per call, oldest first: three callbacks that arrive together are handled in
// three frames.
void AttributionManager::LateTick() {
    std::function<void()> command;
    {
        // The lock covers only the removal. A command may add to the queue itself, for instance if
        // the service answers RequestAdvertID at once, and locking the same mutex again on this
        // thread would hang.
        const std::lock_guard guard(_queue->Lock);
        if (_queue->Commands.empty()) return;
        command = std::move(_queue->Commands.front());
        _queue->Commands.pop_front();
    }
    command();
}

std::string Attribution::ToString() const {
    std::string text = "Device ID: " + DeviceID;
    // Generic, because the cost amount is a number and the others are texts. A known network gives
    // "Network: abc", an unknown one just "Network:", so the number of lines is constant.
    const auto add = [&](const char* what, const auto& value) {
        text += value ? fmt::format("\n{}: {}", what, *value) : fmt::format("\n{}:", what);
    };
    add("Network", Network);
    add("Ad group", AdGroup);
    add("Campaign", Campaign);
    add("Creative", Creative);
    add("Click label", ClickLabel);
    add("Tracker name", TrackerName);
    add("Tracker token", TrackerToken);
    add("Cost type", CostType);
    add("Cost amount", CostAmount);
    add("Cost currency", CostCurrency);
    return text;
}

void AttributionManager::OnAttributionChanged(const Attribution& attribution) {
    Log::Info("[Attribution] Attribution changed\n{}", attribution.ToString());
    // Blank texts count as missing. Since the fallbacks are not empty, the profile has both values
    // after this, and OnSession no longer asks for them.
    const auto valueOr = [](const std::optional<std::string>& value, const char* otherwise) {
        return value && !IsBlank(*value) ? *value : otherwise;
    };
    // The event reports what the service really said: without a network, the profile gets
    // "Organic", but the event gets null.
    const auto orNull = [](const auto& value) { return value ? JsonTree(*value) : JsonTree(); };
    Record().SetNetwork(valueOr(attribution.Network, "Organic"));
    Record().SetCampaign(valueOr(attribution.Campaign, "None"));
    _zuv->SetProperties({{"client_media_source", Record().Network()}, {"client_campaign", Record().Campaign()}});
    _zuv->LogEvent("attribution", {{"attribution_id", attribution.DeviceID},
                                   {"adgroup", orNull(attribution.AdGroup)},
                                   {"network", orNull(attribution.Network)},
                                   {"campaign", orNull(attribution.Campaign)},
                                   {"creative", orNull(attribution.Creative)},
                                   {"cost_type", orNull(attribution.CostType)},
                                   {"cost_amount", orNull(attribution.CostAmount)},
                                   {"cost_currency", orNull(attribution.CostCurrency)},
                                   {"tracker_name", orNull(attribution.TrackerName)},
                                   {"tracker_token", orNull(attribution.TrackerToken)}});
    UpdateIDs();
}

// The identifiers are updated even if the session has failed. The attribution is fetched only
// while both network and campaign are empty, so values from OnAttributionChanged are not replaced.
void AttributionManager::OnSession(bool isSuccess) {
    UpdateIDs();
    if (!isSuccess || !Record().Campaign().empty() || !Record().Network().empty()) return;
    const std::optional<Attribution> attribution = _service->GetAttribution();
    if (!attribution) return;
    // No fallback is stored here. If both values are blank, the profile stays empty, and the next
    // successful session tries again.
    if (attribution->Network && !IsBlank(*attribution->Network)) Record().SetNetwork(*attribution->Network);
    if (attribution->Campaign && !IsBlank(*attribution->Campaign)) Record().SetCampaign(*attribution->Campaign);
}

// Called only from queued commands, which are added after the service was started. The attribution
// ID is available at once, whereas the advert ID arrives through a callback and then needs another
// turn of the queue.
void AttributionManager::UpdateIDs() {
    UpdateAttributionID(_service->DeviceID());
    // The old ID is read now, on the main thread, so that the callback does not have to access the
    // profile. A blank or unchanged answer adds no command.
    _service->RequestAdvertID([this, queue = _queue, before = Record().AdvertID()](std::string id) {
        if (!IsBlank(id) && id != before) queue->Add([this, id = std::move(id)] { UpdateAdvertID(id); });
    });
}

static void LogChange(const char* what, const std::string& before, const std::string& after) {
    before == after ? Log::Info("[Attribution] The {} is still {}", what, after)
                    : Log::Info("[Attribution] The {} changes: {} -> {}", what, before, after);
}

// A blank ID leaves the property, the Device value and the profile as they were. Otherwise all
// three are set, even if the ID is the same as before.
void AttributionManager::UpdateAttributionID(const std::string& id) {
    if (IsBlank(id)) return Log::Warning("[Attribution] The device has no identifier; the old one is kept");
    _zuv->SetProperty("attribution_id", id);
    // Has to come before the profile is changed, because it reads the old ID from there.
    LogChange("attribution ID", Record().AttributionID(), id);
    Device::AttributionID() = id;
    Record().SetAttributionID(id);
}

// Needs no check for blank IDs, because UpdateIDs has already filtered them out. If two requests
// were answered with the same new ID, the second call just logs that it is unchanged.
void AttributionManager::UpdateAdvertID(const std::string& id) {
    _zuv->SetProperty("advert_id", id);
    LogChange("advert ID", Record().AdvertID(), id);
    Device::AdvertID() = id;
    Record().SetAdvertID(id);
}

}  // namespace Core
