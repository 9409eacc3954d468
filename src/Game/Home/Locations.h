#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileRecord.h"
#include "Engine/Assets/Assets.h"
#include "Game/Game.h"

namespace Game {

enum class LocationState { Closed, InProgress, Completed };
enum class LocationStepState { Close, InProgress, Completed };

/// A place on the street. It is built in steps, and each step takes so many won levels.
struct LocationConfig {
    DESCRIBED_STRUCT(LocationConfig)
    std::string Id;
    int Index = 0;  ///< from 1
    std::vector<int> StepsRequiredLevels;
    std::vector<std::array<int, 2>> StepsLevelsRange;  ///< first level of a step and of the next; for old saves
    Packs Reward;
    std::string LocationViewAsset;  ///< template of its scene

    int TotalRequiredLevelsAmount() const;
    int StepsCount() const { return static_cast<int>(StepsRequiredLevels.size()); }

    /// The step that is being built when so many levels are won here; the last one when all are.
    int GetStepIndexByRelativeLevel(int levelsAmount) const;
    int GetStepCompletedLevelsAmount(int completedLevels) const;  ///< the levels won for that step
    int GetStepRequiredLevelsAmount(int completedLevels) const;   ///< and those it takes

    /// How many levels of this place were won by who has reached this level.
    int GetCompletedLevelsAmount(int levelIndex) const;

    std::string GetLocationNameKey() const { return "location." + Id + ".name"; }
    bool operator==(const LocationConfig& other) const { return Id == other.Id; }
};

/// The street, in the order in which it is built.
class LocationsConfig final : public DataAsset {
    DESCRIBED(LocationsConfig)
public:
    std::vector<LocationConfig> Locations;
    std::string ComingSoonLocationView;
    std::string StreetBeyond;  ///< what is seen beside the first place and the last

    const LocationConfig* Find(const std::string& id) const;                ///< or null
    const LocationConfig& GetLocation(const std::string& id) const;         ///< throws for an unknown one
    const LocationConfig* TryGetNextLocation(const std::string& id) const;  ///< null after the last
    int GetLocationIndex(const LocationConfig& location) const;             ///< from 0

    /// Where a player who has won so many levels builds, from 0; -1 when all is built.
    int TryGetLocationIndex(int levelIndex) const;

private:
    void OnLoaded() override;
};

class LocationRecord final : public ProfileRecord {
    DESCRIBED(LocationRecord)
public:
    LocationRecord() = default;
    LocationRecord(std::string id, int completedLevels, LocationState state)
        : _id(std::move(id)), _state(state), _completedLevels(completedLevels) {}

    const std::string& ID() const { return _id; }
    LocationState State() const { return _state; }
    void SetState(LocationState state) { Set(_state, state); }

    /// Won levels that count for this place, also those that the player has not seen being built yet.
    int CompletedLevels() const { return _completedLevels; }
    void SetCompletedLevels(int levels) { Set(_completedLevels, levels); }

private:
    std::string _id;
    LocationState _state = LocationState::Closed;
    int _completedLevels = 0;
};

class LocationsRecord final : public ProfileRecord {
    DESCRIBED(LocationsRecord)
public:
    LocationRecord& Get(const std::string& id);  ///< a closed one when there was none
    const LocationRecord* TryGet(const std::string& id) const;
    void AddOrReplace(std::string id, int completedLevels, LocationState state);

    const std::string& CurrentLocationId() const { return _currentLocationId; }
    void SetCurrentLocationId(std::string id) { Set(_currentLocationId, std::move(id)); }
    LocationRecord& GetCurrentLocationRecord() { return Get(_currentLocationId); }

private:
    std::map<std::string, std::shared_ptr<LocationRecord>> _locations;
    std::string _currentLocationId;
    int _appliedLevelsAmount = 0;  // older versions read it
};

/// Hears how the street grows, for statistics.
class ILocationTracker {
public:
    virtual ~ILocationTracker() = default;
    virtual void TrackLocationUnlock(const LocationConfig& location) = 0;
    virtual void TrackLocationComplete(const LocationConfig& location) = 0;
    virtual void TrackStatesChange(const LocationConfig& location, int previousStep, int step) = 0;
};

}  // namespace Game
