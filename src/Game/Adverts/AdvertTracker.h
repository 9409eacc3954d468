#pragma once

#include "Core/Basics/ZUV.h"
#include "Game/Adverts/AdvertNetwork.h"

namespace Game {

/// Logs events about adverts to analytics.
class AdvertTracker final : public Object {
    DESCRIBED(AdvertTracker)
public:
    struct PlacementInfo {
        AdvertType Type;
        std::string ID;
        std::string Segment;
        std::string UnitID;
        std::string UnitName;
    };

    /// Adds the ID of the current advert configuration to all events from now on.
    void SetSegment(const std::string& segment) const;

    void Track(const std::string& event) const;
    void Track(const std::string& event, const AdvertData& advert) const;

    /// Logs an event of a placement. `timeWatched` is in seconds.
    void Track(const std::string& event, const PlacementInfo& placement, const AdvertData& advert = {},
               std::optional<float> timeWatched = {}) const;

private:
    ZUV* _statistics = nullptr;
};

}  // namespace Game
