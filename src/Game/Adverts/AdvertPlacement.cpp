/*
 * Decides whether one placement can offer an advert, plays it and reports what happened. `Watch`
 * checks `Status` and calls `Play`, which attaches the placement to the provider and waits on
 * `_completion`. Callbacks arrive in `OnCallback`, which completes it with the first outcome;
 * `Play` then reports the result and `Watch` returns it. Meanwhile `_isWatching` blocks a second
 * playback. `_isKeptReady` lets an offer that was once ready stand while a handle from `KeepOffer`
 * is open.
 */
#include "Game/Adverts/AdvertPlacement.h"

#include <fmt/format.h>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"

namespace Game {

DESCRIBE(AdvertPlacement) {
    is.MadeFrom<const AdvertPlacementConfig*, std::string, AdUnit>();
    is.Injected<&AdvertPlacement::_provider, &AdvertPlacement::_dispatcher, &AdvertPlacement::_checker,
                &AdvertPlacement::_journal, &AdvertPlacement::_tracker, &AdvertPlacement::_alerts,
                &AdvertPlacement::_profile>();
    is.Injected<&AdvertPlacement::_diagnostics, &AdvertPlacement::_attribution>(Optional);
    is.Injected<&AdvertPlacement::_revenueTrackers>();
}

// ---- Readiness ------------------------------------------------------------------------------------------------------

AdvertResult AdvertPlacement::Status() const {
    // The order decides which reason is reported when several apply. A kept offer skips the
    // network check and the display requirements, but it still needs an ad unit ID and an advert
    // that the provider reports as ready.
    if (_isWatching) return AdvertResult::Progress;
    if (_unit.ID().empty()) return AdvertResult::Disabled;
    if (!_isKeptReady && !Device::IsNetworkReachable()) return AdvertResult::NetworkError;
    if (!_provider->IsReady(Type(), _unit)) return AdvertResult::NotReady;
    return _isKeptReady || _checker->Check(_config->DisplayRequirements) ? AdvertResult::Success
                                                                         : AdvertResult::Failure;
}

std::string AdvertPlacement::Trace() const {
    // Checked first, because `Status` would report an unmet requirement merely as `Failure`,
    // without its current and target values.
    if (const IRequirement* missing = _checker->Test(_config->DisplayRequirements))
        return fmt::format("[Advert] Placement {0} - blocked by {1} - Current={2}, Target={3}", ID(),
                           missing->ToString(), _checker->EvalCurrent(*missing), _checker->EvalTarget(*missing));
    const AdvertResult status = Status();
    return fmt::format("[Advert] Placement {0} - {1}!", ID(),
                       status == AdvertResult::Success ? "ready" : EnumToText(status));
}

// ---- Watching ------------------------------------------------------------------------------------------------------

/// Banners are not offered, so they are not kept ready.
bool AdvertPlacement::KeepReady() {
    // With no open handle the flag starts afresh, so an earlier offer no longer bypasses checks in
    // `Status`.
    if (_offerHandles == 0) _isKeptReady = false;
    const bool isReady = Type() != AdvertType::Banner && IsReady();
    _isKeptReady |= isReady;  // during `KeepOffer`, also while the next advert loads
    return isReady;
}

Handle AdvertPlacement::KeepOffer() {
    ++_offerHandles;
    // The handle shares ownership of the placement, so the placement outlives its open handles.
    // With two handles open, releasing one leaves a count of 1 and the offer is still kept.
    return Handle([self = Shared(*this)] {
        if (--self->_offerHandles == 0) self->_isKeptReady = false;
    });
}

void AdvertPlacement::LogDisplay() {
    _journal->Log({ID(), Type(), AdvertAction::Display});
    Track("advert_placement_display");
    // Banners are counted when displayed; other types are counted in `Report`, once watched
    // successfully.
    if (Type() == AdvertType::Banner) CountForCampaigns();
}

/// Reports an advert to the attribution service, which evaluates campaigns. Certain totals of offered adverts are
/// reported as well.
void AdvertPlacement::CountForCampaigns() const {
    if (!_attribution) return;
    constexpr std::array Checkpoints{5, 10, 20, 50, 100, 200};
    // For a time 1000 milliseconds after the start of 1970, the timestamp is 621355968000000000 +
    // 1000 * 10000 = 621355968010000000.
    constexpr int64_t TicksUntil1970 = 621355968000000000, TicksOfMillisecond = 10000;
    const IAttributionManager::Parameters parameters{
        {"customer_user_id", _profile->UserID()},
        {"type", EnumToText(Type())},
        {"timestamp", std::to_string(TicksUntil1970 +
                                     TimeMachine::NowUnixMilliseconds(TimeMachine::OF_DEVICE) * TicksOfMillisecond)},
        {"version", Device::Version()}};
    _attribution->Track("ads_stats", parameters);
    const int count = _journal->CountAll(AdvertAction::Display);
    // A total of 10 also sends "ads_stats_10"; a total of 11 sends nothing more.
    if (Contains(Checkpoints, count)) _attribution->Track(fmt::format("ads_stats_{}", count), parameters);
}

static AdvertData WithoutAdvert(AdvertResult result) {
    return {.Result = result, .Network = "unknown", .Creative = "unknown"};
}

Task<AdvertResult> AdvertPlacement::Watch() {
    Track("advert_placement_click");
    const AdvertResult status = Status();
    AdvertData advert = WithoutAdvert(status);
    // With any other status nothing is played, and that status is the result.
    if (status == AdvertResult::Success) advert = co_await Play();
    // While a handle is open, a dismissed or failed advert leaves the offer standing, so the
    // player can try again; a successful one uses it up.
    if (_offerHandles == 0 || advert.Result == AdvertResult::Success) _isKeptReady = false;
    Log::Info("[Advert] Placement {} - watch result {} \n network {}; creative {};", ID(), EnumToText(advert.Result),
              advert.Network, advert.Creative);
    if (_diagnostics) _diagnostics->SetTag("LastWatchedAdNetwork", advert.Network);
    co_return advert.Result;
}

/// Plays an advert. The first callback that reports an outcome determines the result. After an error, the next advert
/// can still play.
Task<AdvertData> AdvertPlacement::Play() {
    if (!_provider->Attach(Shared(*this))) co_return WithoutAdvert(AdvertResult::NotReady);
    _isWatching = true;
    const Finally end([this] { _isWatching = false; });
    // This result stands if playback is cancelled or throws before an outcome arrives.
    AdvertData advert = WithoutAdvert(AdvertResult::Failure);
    try {
        // Each playback needs a new completion, made before the provider starts: one that is
        // already completed would end the wait below at once.
        _completion = {};
        Track("advert_display");
        Track("advert_placement_watch");
        DispatchEvent(AdvertEvent::DISPLAY);
        const double start = Current<Loop>().RealTime();
        _provider->Play(*this);
        advert = co_await _completion.GetTask();
        // The outcome is already in `advert`, so an error while reporting does not change the
        // returned result. `_isWatching` stays set until the report is done.
        co_await Report(advert, static_cast<float>(Current<Loop>().RealTime() - start));
    } catch (const Canceled&) { Log::Info("[Advert] Placement {} - cancelled during playback", ID()); } catch (...) {
        Log::Error("[Advert] Placement watch exception id {}; network {}; creative {};", ID(), advert.Network,
                   advert.Creative);
        Log::Exception(std::current_exception());
        _provider->Detach(*this);
    }
    co_return advert;
}

Task<> AdvertPlacement::Report(AdvertData advert, float seconds) {
    const bool isSeen = advert.Result == AdvertResult::Success;
    Track(isSeen ? "advert_placement_watch_success" : "advert_placement_watch_failure", advert, seconds);
    if (isSeen) CountForCampaigns();
    if (isSeen || advert.Result == AdvertResult::Dismiss) co_return;
    Track("advert_placement_alert", advert);
    const bool isOffline = advert.Result == AdvertResult::NetworkError;
    PlayAudio("audio/error");
    co_await _alerts->ShowAlert(std::make_shared<AlertModel>(isOffline ? "ads.error.internet" : "ads.error"));
}

void AdvertPlacement::OnCallback(AdvertCallback what, const AdvertData& advert) {
    using enum AdvertCallback;
    const auto succeed = [&] {
        DispatchEvent(AdvertEvent::SUCCESS);
        _completion.TrySet(advert);  // the caller stores the reward now, before the advert counts as watched
        _journal->Log({ID(), Type(), AdvertAction::Watch});
    };
    switch (what) {
        case Clicked: return Track("advert_click", advert);
        case Displayed:
            // The wait in `Play` goes on, since being displayed is not an outcome yet.
            Track("advert_display_success", advert);
            DispatchEvent(AdvertEvent::DISPLAY_SUCCESS);
            return;
        case DisplayFailed:
            Track("advert_display_failure", advert);
            DispatchEvent(AdvertEvent::DISPLAY_FAILURE);
            _completion.TrySet(advert);
            return;
        case ReceivedReward:
            Track("advert_reward", advert);
            succeed();
            return;
        case Hidden:
            // An advert closed with the result `Success` counts as watched, without needing a
            // `ReceivedReward` callback.
            if (advert.Result == AdvertResult::Success) return succeed();
            Track("advert_dismiss", advert);
            DispatchEvent(AdvertEvent::DISMISS);
            _completion.TrySet(advert);
            return;
        case RevenuePaid:
            // Revenue does not touch the completion, so it may arrive before or after the result.
            for (IAdvertTracker* tracker : _revenueTrackers) tracker->Track(advert);
            return;
        case ReviewCreativeIdGenerated: return Track("advert_review_id_generated", advert);
        case Loaded:
        case LoadFailed: return;  // placements are not notified of these
    }
}

void AdvertPlacement::Track(const std::string& event, const AdvertData& advert,
                            std::optional<float> timeWatched) const {
    // Adds the placement's type, ID, segment and ad unit to each event, so callers pass only what
    // differs.
    _tracker->Track(event, {Type(), ID(), _segment, _unit.ID(), _unit.Name()}, advert, timeWatched);
}

}  // namespace Game
