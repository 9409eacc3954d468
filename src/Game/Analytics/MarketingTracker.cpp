/*
 * Sends level-ups, newly unlocked locations and the start of the app as named events to the
 * attribution and analytics services. The location calls arrive through ILocationTracker, the
 * others through the subscriptions at the end, and these three meet in TrackEvent, which also
 * writes them to the log.
 */
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Services/AppAnalytics/AppAnalytics.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Game/Home/Locations.h"
#include "Game/Levels/Levels.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

/// Reports the player's progress to the services that evaluate advertising campaigns.
class MarketingTracker final : public Object, public ILocationTracker {
    DESCRIBED(MarketingTracker)
public:
    /// Skips the first location, which every player has.
    void TrackLocationUnlock(const LocationConfig& location) override {
        // Location 2 is sent as "unlock_stage_2", while location 1 sends nothing.
        if (location.Index > 1) TrackEvent(fmt::format("unlock_stage_{}", location.Index));
    }
    void TrackLocationComplete(const LocationConfig&) override {}
    void TrackStatesChange(const LocationConfig&, int, int) override {}

private:
    void OnStarted() { TrackEvent("app_opened"); }
    void TrackLevel(const LevelsManagerEvent& event) { TrackEvent(fmt::format("level_{}", event.Level)); }
    void TrackPurchase(const PurchaseEvent& event) {
        if (!event.Purchase || !event.Purchase->Metadata) return;
        const PurchaseMetadata& paid = *event.Purchase->Metadata;
        Log::Info("Track purchase: {} {}", paid.Price, paid.Currency);
    }
    void TrackEvent(const std::string& event) {
        Log::Info("Track event: {}", event);
        // Both services are injected as optional, so either pointer may stay null. Each is checked
        // on its own, so that one still gets the event when the other is absent.
        if (_attribution) _attribution->Track(event, {});
        if (_appAnalytics) _appAnalytics->Track(event);
    }

    IAttributionManager* _attribution = nullptr;
    IAppAnalyticsManager* _appAnalytics = nullptr;
};
DESCRIBE(MarketingTracker) {
    is.A<ILocationTracker>();
    is.Marked(Service{});
    is.Injected<&MarketingTracker::_attribution, &MarketingTracker::_appAnalytics>(Optional);
    is.On<&MarketingTracker::OnStarted>(ApplicationEventSignal::STARTED);
    is.On<&MarketingTracker::TrackLevel>(LevelsManagerEvent::LEVEL_UP);
    is.On<&MarketingTracker::TrackPurchase>(PurchaseEvent::SUCCESS);
}

}  // namespace Game
