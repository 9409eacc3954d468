/*
 * Turns advert data into analytics events with fixed sets of fields. One form of Track takes the
 * unit and placement from the advert itself, another takes them from a PlacementInfo, and small
 * helpers turn types, texts and optional IDs into the values that are logged.
 */
#include "Game/Adverts/AdvertTracker.h"

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(AdvertTracker) {
    is.Marked(Service{});
    is.Injected<&AdvertTracker::_statistics>();
}

namespace {

// An empty text becomes an empty JsonTree, so a missing value differs from an empty string in the
// event.
JsonTree OrNull(const std::string& text) { return text.empty() ? JsonTree() : JsonTree(text); }

const char* NameOf(AdvertType type) {
    if (type == AdvertType::Rewarded) return "rewarded";
    // Any type other than rewarded and interstitial is logged as a banner.
    return type == AdvertType::Interstitial ? "interstitial" : "banner";
}

JsonTree ReviewID(const AdvertData& advert) {
    return advert.ReviewCreativeId ? JsonTree(*advert.ReviewCreativeId) : JsonTree();
}

}  // namespace

void AdvertTracker::SetSegment(const std::string& segment) const {
    _statistics->SetParameter("global_segment_ad", segment);
}

void AdvertTracker::Track(const std::string& event) const { _statistics->LogEvent(event, {}); }

void AdvertTracker::Track(const std::string& event, const AdvertData& advert) const {
    _statistics->LogEvent(event, {{"ad_type", NameOf(advert.Type)},
                                  {"ad_unit_id", OrNull(advert.UnitID)},
                                  {"ad_unit", OrNull(advert.UnitName)},
                                  {"ad_placement", OrNull(advert.Placement)},
                                  {"ad_network", OrNull(advert.Network)},
                                  {"ad_creative", OrNull(advert.Creative)},
                                  {"ad_review_creative_id", ReviewID(advert)},
                                  {"ad_result", EnumToText(advert.Result)}});
}

// Type, placement and unit come from the placement, so the event names them even when the advert
// is left at its default.
void AdvertTracker::Track(const std::string& event, const PlacementInfo& placement, const AdvertData& advert,
                          std::optional<float> timeWatched) const {
    // A missing time is logged as an empty JsonTree, which keeps it apart from a measured 0
    // seconds.
    _statistics->LogEvent(event, {{"ad_type", NameOf(placement.Type)},
                                  {"ad_placement", placement.ID},
                                  {"ad_segment", placement.Segment},
                                  {"ad_unit_id", placement.UnitID},
                                  {"ad_unit", placement.UnitName},
                                  {"ad_network", OrNull(advert.Network)},
                                  {"ad_creative", OrNull(advert.Creative)},
                                  {"ad_review_creative_id", ReviewID(advert)},
                                  {"ad_result", EnumToText(advert.Result)},
                                  {"time_watch", timeWatched ? ZUV::Float(*timeWatched) : JsonTree()}});
}

}  // namespace Game
