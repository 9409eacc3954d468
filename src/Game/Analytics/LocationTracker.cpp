/*
 * Logs progress through the states of a location, where completing one state unlocks the next.
 * Unlocks pass through TrackStateUnlock, which also moves the player's location parameter;
 * completions leave it as it is.
 */
#include "Game/Analytics/UserParametersTracker.h"

namespace Game {

/// Logs how the player builds the street. A completed location unlocks one more state after its last one.
class LocationTracker final : public Object, public ILocationTracker {
    DESCRIBED(LocationTracker)
public:
    void TrackLocationUnlock(const LocationConfig& location) override;
    void TrackLocationComplete(const LocationConfig& location) override;
    void TrackStatesChange(const LocationConfig& location, int previousStep, int step) override;

private:
    void TrackStateComplete(const std::string& location, int state) const;
    void TrackStateUnlock(const std::string& location, int state) const;

    ZUV* _zuv = nullptr;
    UserParametersTracker* _parameters = nullptr;
};
DESCRIBE(LocationTracker) {
    is.A<ILocationTracker>();
    is.Marked(Service{});
    is.Injected<&LocationTracker::_zuv, &LocationTracker::_parameters>();
}

void LocationTracker::TrackLocationUnlock(const LocationConfig& location) {
    // TrackStateUnlock sets the same value again, but this call makes it current before
    // "location_unlock" is logged.
    _parameters->UpdateLocation(location.Id, 0);
    _zuv->LogEvent("location_unlock", {{"location_id", location.Id}});
    TrackStateUnlock(location.Id, 0);
}

void LocationTracker::TrackLocationComplete(const LocationConfig& location) {
    // With 5 steps, the states are 0 to 4: this completes state 4 and then unlocks state 5.
    TrackStateComplete(location.Id, location.StepsCount() - 1);
    TrackStateUnlock(location.Id, location.StepsCount());
    _zuv->LogEvent("location_complete", {{"location_id", location.Id}});
}

void LocationTracker::TrackStatesChange(const LocationConfig& location, int previousStep, int step) {
    // Covers jumps over several steps: from 2 to 4 it completes 2, unlocks 3, completes 3 and
    // unlocks 4. Nothing is logged if the step has not grown.
    for (int state = previousStep; state < step; ++state) {
        TrackStateComplete(location.Id, state);
        TrackStateUnlock(location.Id, state + 1);
    }
}

void LocationTracker::TrackStateComplete(const std::string& location, int state) const {
    _zuv->LogEvent("state_complete",
                   {{"location_id", location}, {"state_id", UserParametersTracker::StateName(location, state)}});
}

void LocationTracker::TrackStateUnlock(const std::string& location, int state) const {
    // Comes first, so that the parameter already has the new state when the event is logged.
    _parameters->UpdateLocation(location, state);
    _zuv->LogEvent("state_unlock",
                   {{"location_id", location}, {"state_id", UserParametersTracker::StateName(location, state)}});
}

}  // namespace Game
