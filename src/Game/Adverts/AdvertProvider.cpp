/*
 * Loads full-screen adverts ahead of time, plays one at a time and turns the network's answers
 * into results for placements. Network callbacks, and the failures made here for exceptions and
 * time limits, go through OnCallback, which completes the data and hands it to OnLoad, to
 * OnActiveAdvert or to the banner's placement. A full-screen advert needs a successful Attach
 * before Play, and _active then tells which placement holds the screen. Coroutines watch the time
 * limits and check after waiting whether their load or placement is still the current one.
 */
#include "Game/Adverts/AdvertProvider.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Graphics/Display.h"

namespace Game {

DESCRIBE(AdvertProvider) {
    is.Marked(Service{});
    is.Injected<&AdvertProvider::_tracker, &AdvertProvider::_dispatcher, &AdvertProvider::_audio>();
    is.Injected<&AdvertProvider::_environment>(Optional);
    is.InjectedBy<&AdvertProvider::SetNetwork>();
}

void AdvertProvider::SetNetwork(IAdvertNetwork* network) {
    _network = network;
    _callbacks =
        network->OnCallback.Listen([this](AdvertCallback what, const AdvertData& advert) { OnCallback(what, advert); });
}

// The automation parameter makes the provider look uninitialized, so IsReady answers false
// although adverts are still loaded.
bool AdvertProvider::IsInitialized() const {
    return _network->IsInitialized() && !(_environment && _environment->GetBool(AutomationParameters::NO_ADS, false));
}

std::string AdvertData::ToString() const {
    return fmt::format("[{0} ({1})] {2} ({3}) - {4} {5} {6}", EnumToText(Type), UnitID, Network, Creative, Placement,
                       EnumToText(Result), Error ? fmt::format("{}:{}", Error->Code, Error->Message) : "");
}

// The placement name stays empty, so OnActiveAdvert matches such a failure by its ad unit alone.
static AdvertData Failure(AdvertType type, const AdUnit& unit, const char* reason) {
    return {.Type = type, .UnitID = unit.ID(), .Error = AdvertError{.Message = reason}};
}

// ---- Loading -------------------------------------------------------------------------------------------------------

void AdvertProvider::Setup(AdvertType type, const AdUnit& unit) {
    Format& format = _formats[type];
    if (type != AdvertType::Banner && format.Unit.ID() == unit.ID()) return;
    format.Unit = unit;
    format.Failures = 0;
    Load(type);
}

void AdvertProvider::Load(AdvertType type) {
    const AdUnit unit = _formats[type].Unit;
    if (unit.ID().empty()) return;
    ++_formats[type].Loads;
    // Set before the request, because the network may answer within the call and OnLoad drops a
    // failure that is not awaited.
    _formats[type].IsLoading = true;
    const char* what = type == AdvertType::Banner ? "create" : "loading start";
    Log::Info("[Advert] {} - {}: {}", EnumToText(type), what, unit.ID());
    _tracker->Track("advert_load", AdvertData{.Type = type, .UnitID = unit.ID(), .UnitName = unit.Name()});
    _dispatcher->Dispatch(AdvertEvent(AdvertEvent::LOADING, type));
    if (type != AdvertType::Banner) AwaitLoad(type).Forget();
    try {
        _network->Load(type, unit.ID());
    } catch (const std::exception& error) { OnCallback(AdvertCallback::LoadFailed, Failure(type, unit, error.what())); }
}

/// Treats a load as failed if the network does not answer in time, for example because it has not started yet.
Task<> AdvertProvider::AwaitLoad(AdvertType type) {
    constexpr double Timeout = 60;
    const int load = _formats[type].Loads;
    co_await Delay(Timeout);
    const Format& format = _formats[type];
    // Both checks are needed: if load 3 fails after 5 seconds and load 4 starts at 7, the timer of
    // load 3 finds IsLoading true at 60, but the number 4 stops it from failing the newer load.
    if (format.IsLoading && format.Loads == load)
        OnCallback(AdvertCallback::LoadFailed, Failure(type, format.Unit, "The network doesn't respond"));
}

void AdvertProvider::OnLoad(AdvertCallback what, AdvertData& advert) {
    const bool isLoaded = what == AdvertCallback::Loaded;
    // A success that comes after the time limit still counts, while a late failure is dropped so
    // that it neither raises the count nor starts a second retry.
    const bool isAwaited = std::exchange(_formats[advert.Type].IsLoading, false);
    if (!isLoaded && !isAwaited && advert.Type != AdvertType::Banner) return;  // already treated as failed
    int& failures = _formats[advert.Type].Failures;
    failures = isLoaded ? 0 : failures + 1;
    if (isLoaded)
        Log::Info("[Advert] {} - loading success: {}", EnumToText(advert.Type), advert.UnitID);
    else if (advert.Type == AdvertType::Banner)
        Log::Warning("[Advert] Banner - loading failure: {} with no retries!", advert.UnitID);
    else
        LoadLater(advert.Type).Forget();
    _tracker->Track(isLoaded ? "advert_load_success" : "advert_load_failure", advert);
    if (isLoaded && advert.Type == AdvertType::Banner) _tracker->Track("advert_placement_watch_success", advert);
    _dispatcher->Dispatch(
        AdvertEvent(isLoaded ? AdvertEvent::LOADING_SUCCESS : AdvertEvent::LOADING_FAILURE, advert.Type));
}

/// Tries again after a delay that doubles with every failure in a row, up to 64 seconds.
Task<> AdvertProvider::LoadLater(AdvertType type) {
    const int failures = _formats[type].Failures, load = _formats[type].Loads;
    // One failure gives 2 to the power of 1 = 2 seconds, three give 8, and six or more give 64.
    const double delay = std::exp2(std::min(failures, 6));
    Log::Warning("[Advert] {} - loading failure: {} with {} retries, delay {} sec", EnumToText(type),
                 _formats[type].Unit.ID(), failures, delay);
    co_await Delay(delay);
    if (_formats[type].Loads == load) Load(type);
}

bool AdvertProvider::IsReady(AdvertType type, const AdUnit& unit) const {
    return IsInitialized() && !unit.ID().empty() && _network->IsReady(type, unit.ID());
}

// ---- Playing -------------------------------------------------------------------------------------------------------

bool AdvertProvider::Attach(std::shared_ptr<IAdvertPlacement> placement) {
    if (_active.Placement) return false;
    _active.Placement = std::move(placement);
    return true;
}

void AdvertProvider::Detach(const IAdvertPlacement& placement) {
    // The comparison keeps a placement from releasing the screen while another one holds it.
    if (_active.Placement.get() == &placement) _active = {};
}

static double Now() { return Current<Loop>().UnscaledTime(); }

void AdvertProvider::Play(const IAdvertPlacement& placement) {
    constexpr double Timeout = 10;
    const bool isMuted = _audio->Mute() || !_audio->Sound();
    const AdvertType type = placement.Type();
    const AdUnit unit = placement.Unit();
    // Set before Show, because a Displayed that arrives within the call moves the deadline further
    // out.
    _active.Deadline = Now() + Timeout;
    EnforceDeadline(_active.Placement).Forget();
    try {
        _network->Show(type, unit.ID(), placement.ID(), isMuted);
    } catch (const std::exception& error) {
        OnCallback(AdvertCallback::DisplayFailed, Failure(type, unit, error.what()));
    }
}

Task<> AdvertProvider::EnforceDeadline(std::shared_ptr<IAdvertPlacement> placement) {
    // The deadline is read anew at each check, so changes by OnActiveAdvert apply to a wait
    // already running. The wait also ends once the placement has lost the screen.
    co_await WaitUntil([=, this] { return _active.Placement != placement || Now() > _active.Deadline; });
    if (_active.Placement != placement) co_return;
    // The reward did not follow in time, so the placement now learns of the dismissal. The data
    // was already completed when Hidden arrived, so the provider's own OnCallback is skipped. The
    // screen is freed first, so the placement's handler finds it available.
    if (const auto hidden = _active.Hidden) {
        _active = {};
        co_return placement->OnCallback(AdvertCallback::Hidden, *hidden);
    }
    // If no end was reported, a rewarded advert is closed with Hidden, which frees the screen
    // without notifying the placement again. Without a reward, it counts as a failed display.
    OnCallback(_active.IsRewarded ? AdvertCallback::Hidden : AdvertCallback::DisplayFailed,
               Failure(placement->Type(), placement->Unit(), "The network doesn't respond"));
}

/// Handles a callback about the advert that fills the screen. The reward already reports success, so the placement is
/// not notified of `Hidden` after it. Some networks send the reward only after `Hidden`, with other callbacks in
/// between, so `Hidden` is held back for a moment.
void AdvertProvider::OnActiveAdvert(AdvertCallback what, const AdvertData& advert) {
    using enum AdvertCallback;
    constexpr double MaxDuration = 120, RewardTimeout = 0.5;
    // This copy keeps the placement alive after _active is reset below.
    const auto placement = _active.Placement;
    const bool isActive = placement && placement->Unit().ID() == advert.UnitID &&
                          (advert.Placement.empty() || advert.Placement == placement->ID());
    if (!isActive) return;
    // Playing gets 120 seconds instead of the 10 for starting, but a late Displayed must not
    // stretch the short wait for a reward.
    if (what == Displayed && !_active.Hidden) _active.Deadline = Now() + MaxDuration;
    if (what == ReceivedReward) {
        if (std::exchange(_active.IsRewarded, true)) return;  // reported twice
        // The advert had already closed, so nothing more is awaited and the screen is free before
        // the placement hears of the reward.
        if (_active.Hidden) _active = {};
    }
    if (what == Hidden || what == DisplayFailed) {
        if (_active.Hidden) return;  // reported twice
        if (what == Hidden && !_active.IsRewarded && advert.Type == AdvertType::Rewarded) {
            // If Hidden arrives at 30.0, the deadline becomes 30.5: a reward at 30.2 reports
            // success, and without one EnforceDeadline reports the dismissal.
            _active.Hidden = advert;
            _active.Deadline = Now() + RewardTimeout;
            return;
        }
        // The exchange frees the screen and reads the reward in one step. A DisplayFailed is
        // passed on even after a reward.
        if (std::exchange(_active, {}).IsRewarded && what == Hidden) return;
    }
    placement->OnCallback(what, advert);
}

void AdvertProvider::ShowBanner(std::shared_ptr<IAdvertPlacement> placement) {
    _banner = std::move(placement);
    _network->ShowBanner(_banner->Unit().ID(), _banner->ID());
}

void AdvertProvider::HideBanner(const AdUnit& unit) {
    _banner = nullptr;
    Log::Info("[Advert] Banner - hide: {}", unit.ID());
    _network->HideBanner(unit.ID());
}

BannerRect AdvertProvider::GetBannerRect(const AdUnit& unit) const {
    if (!IsInitialized()) return {};
    const Vector2 screen = Current<Display>().WholeSize();
    const float height = _network->BannerHeight(), density = Display::ScaleOf(screen);
    Log::Info("[Advert] Banner {}, get height: {}, density: {}", unit.ID(), height, density);
    // A height of 50 at density 3 gives 150. If the result is not positive, a screen 2400 high
    // gives 15 percent of it, 360.
    int size = static_cast<int>(height * density);
    if (size <= 0) {
        constexpr float DefaultPart = 0.15f;
        Log::Warning("[Advert] Banner {}, get {} - size is 0", unit.ID(), size);
        size = static_cast<int>(screen.y * DefaultPart);
    }
    return {size, BannerRect::BannerPosition::Bottom};
}

void AdvertProvider::ShowMediationDebugger() const {
    if (IsInitialized()) _network->ShowDebugger();
}

Task<> AdvertProvider::ShowCMP() const {
    if (!IsInitialized()) co_return;
    const bool isGiven = co_await _network->ShowConsent();
    Log::Info("[Advert] The player {} to adverts", isGiven ? "consents" : "doesn't consent");
}

static AdvertResult ResultOf(AdvertCallback what, const AdvertData& advert) {
    using enum AdvertCallback;
    if (what == LoadFailed || what == DisplayFailed) {
        const int code = advert.Error ? advert.Error->Code : 0;
        const bool isOffline =
            code == AdvertError::NetworkError || code == AdvertError::NetworkTimeout || code == AdvertError::NoNetwork;
        return isOffline ? AdvertResult::NetworkError : AdvertResult::Failure;
    }
    if (what == Hidden) {
        // A Hidden that reaches a placement from a rewarded advert came without a reward, so it
        // means dismissal. Interstitials succeed unless the incoming data already marks them as
        // dismissed.
        const bool isDismissed = advert.Type == AdvertType::Rewarded || advert.Result == AdvertResult::Dismiss;
        return isDismissed ? AdvertResult::Dismiss : AdvertResult::Success;
    }
    return what == Loaded || what == ReceivedReward ? AdvertResult::Success : AdvertResult::Unknown;
}

/// Completes the data of a callback and notifies the placement. When an advert is over, the next one is loaded, even if
/// an exception was thrown.
void AdvertProvider::OnCallback(AdvertCallback what, AdvertData advert) {
    using enum AdvertCallback;
    const AdUnit& unit = _formats[advert.Type].Unit;
    if (unit.ID() == advert.UnitID) advert.UnitName = unit.Name();
    advert.Platform = _network->Name();
    // The review ID comes in a callback of its own, so it is remembered by creative and added to
    // later callbacks that name a network.
    if (what == ReviewCreativeIdGenerated && advert.ReviewCreativeId)
        _reviewIDs[advert.Creative] = *advert.ReviewCreativeId;
    else if (!advert.Network.empty())
        advert.ReviewCreativeId = _reviewIDs[advert.Creative];
    advert.Result = ResultOf(what, advert);

    const bool isBanner = advert.Type == AdvertType::Banner;
    try {
        if (what == Loaded || what == LoadFailed)
            OnLoad(what, advert);
        else if (!isBanner)
            OnActiveAdvert(what, advert);
        else if (_banner && _banner->Unit().ID() == advert.UnitID)
            _banner->OnCallback(what, advert);
    } catch (...) {
        Log::Error("[Advert] 'On{}Ad{}' failed: {}", EnumToText(advert.Type), EnumToText(what), advert.ToString());
        Log::Exception(std::current_exception());
    }
    const bool isOver = what == Hidden || what == DisplayFailed;
    // A load already under way, for example after Setup changed the unit during play, makes
    // another one needless.
    if (isOver && !isBanner && !_formats[advert.Type].IsLoading) Load(advert.Type);
}

}  // namespace Game
