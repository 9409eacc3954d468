#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Game/Adverts/AdvertNetwork.h"

namespace Game {

/// Writes every event about adverts into the statistics.
class AdvertTracker final : public Object {
    DESCRIBED(AdvertTracker)
public:
    struct Place {
        AdvertType Type;
        std::string ID;
        std::string Segment;
        std::string UnitID;
        std::string UnitName;
    };

    /// Which configuration applies; all events say it from now on.
    void SetSegment(const std::string& segment) const;

    void Track(const std::string& event) const;
    void Track(const std::string& event, const AdvertData& advert) const;

    /// What happens at a placement; `timeWatched` in seconds.
    void Track(const std::string& event, const Place& place, const AdvertData& advert = {},
               std::optional<float> timeWatched = {}) const;

private:
    ZUV* _statistics = nullptr;
};

}  // namespace Game
