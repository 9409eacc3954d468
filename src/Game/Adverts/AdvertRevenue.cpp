/*
 * Passes the revenue of adverts on to two services, attribution and app analytics. Both classes
 * register as IAdvertTracker, so code that holds trackers by that interface reaches them without
 * knowing the services.
 */
#include "Core/Services/AppAnalytics/AppAnalytics.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Game/Adverts/AdvertNetwork.h"

namespace Game {

class AttributionAdvertTracker final : public Object, public IAdvertTracker {
    DESCRIBED(AttributionAdvertTracker)
    void Track(const AdvertData& advert) override {
        // The values are matched by position: revenue, network, unit, placement.
        _attribution->TrackAdRevenue({advert.Revenue, advert.Network, advert.UnitID, advert.Placement});
    }
    IAttributionManager* _attribution = nullptr;
};
DESCRIBE(AttributionAdvertTracker) {
    is.A<IAdvertTracker>();
    is.Marked(Service{});
    is.Injected<&AttributionAdvertTracker::_attribution>();
}

class AppAnalyticsAdvertTracker final : public Object, public IAdvertTracker {
    DESCRIBED(AppAnalyticsAdvertTracker)
    void Track(const AdvertData& advert) override {
        // The revenue is sent as US dollars without conversion, so it must already be in that
        // currency. The ad_unit_name field carries the unit's ID.
        _service->LogEvent("ad_impression", {{"ad_platform", advert.Platform},
                                             {"ad_source", advert.Network},
                                             {"ad_unit_name", advert.UnitID},
                                             {"ad_format", advert.Format},
                                             {"value", advert.Revenue},
                                             {"currency", "USD"}});
    }
    IAppAnalyticsService* _service = nullptr;
};
DESCRIBE(AppAnalyticsAdvertTracker) {
    is.A<IAdvertTracker>();
    is.Marked(Service{});
    is.Injected<&AppAnalyticsAdvertTracker::_service>();
}

}  // namespace Game
