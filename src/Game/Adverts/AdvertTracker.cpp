#include "Game/Adverts/AdvertTracker.h"

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(AdvertTracker) {
    is.Marked(Service{});
    is.Injected<&AdvertTracker::_statistics>();
}

namespace {

JsonTree Known(const std::string& text) { return text.empty() ? JsonTree() : JsonTree(text); }

const char* NameOf(AdvertType type) {
    if (type == AdvertType::Rewarded) return "rewarded";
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
                                  {"ad_unit_id", Known(advert.UnitID)},
                                  {"ad_unit", Known(advert.UnitName)},
                                  {"ad_placement", Known(advert.Placement)},
                                  {"ad_network", Known(advert.Network)},
                                  {"ad_creative", Known(advert.Creative)},
                                  {"ad_review_creative_id", ReviewID(advert)},
                                  {"ad_result", EnumToText(advert.Result)}});
}

void AdvertTracker::Track(const std::string& event, const PlacementInfo& place, const AdvertData& advert,
                          std::optional<float> timeWatched) const {
    _statistics->LogEvent(event, {{"ad_type", NameOf(place.Type)},
                                  {"ad_placement", place.ID},
                                  {"ad_segment", place.Segment},
                                  {"ad_unit_id", place.UnitID},
                                  {"ad_unit", place.UnitName},
                                  {"ad_network", Known(advert.Network)},
                                  {"ad_creative", Known(advert.Creative)},
                                  {"ad_review_creative_id", ReviewID(advert)},
                                  {"ad_result", EnumToText(advert.Result)},
                                  {"time_watch", timeWatched ? ZUV::Float(*timeWatched) : JsonTree()}});
}

}  // namespace Game
