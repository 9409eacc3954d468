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

/// A location on the street. It is built in steps, each of which takes a number of won levels.
struct LocationConfig {
    DESCRIBED_STRUCT(LocationConfig)
    std::string Id;
    int Index = 0;  ///< from 1
    std::vector<int> StepsRequiredLevels;
    std::vector<std::array<int, 2>> StepsLevelsRange;  ///< first level of each step and of the next one; for old saves
    Packs Reward;
    std::string LocationViewAsset;  ///< template of its scene

    int TotalRequiredLevelsAmount() const;
    int StepsCount() const { return static_cast<int>(StepsRequiredLevels.size()); }

    /// Returns the step that is being built after this number of levels won for this location; the last one if all are
    /// built.
    int GetStepIndexByRelativeLevel(int levelsAmount) const;
    int GetStepCompletedLevelsAmount(int completedLevels) const;  ///< levels won for that step
    int GetStepRequiredLevelsAmount(int completedLevels) const;   ///< levels needed for that step

    /// Returns the number of levels that a player who has reached this level has won for this location.
    int GetCompletedLevelsAmount(int levelIndex) const;

    std::string GetLocationNameKey() const { return "location." + Id + ".name"; }
    bool operator==(const LocationConfig& other) const { return Id == other.Id; }
};

/// The locations of the street, in the order in which they are built.
class LocationsConfig final : public DataAsset {
    DESCRIBED(LocationsConfig)
public:
    std::vector<LocationConfig> Locations;
    std::string ComingSoonLocationView;
    std::string StreetBeyond;  ///< template of the street beyond both ends

    const LocationConfig* Find(const std::string& id) const;                ///< or null
    const LocationConfig& GetLocation(const std::string& id) const;         ///< throws if there is none
    const LocationConfig* TryGetNextLocation(const std::string& id) const;  ///< null after the last
    int GetLocationIndex(const LocationConfig& location) const;             ///< from 0

    /// Returns the index, from 0, of the location that is being built after this number of wins; -1 if all are
    /// finished.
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

    /// Number of levels won for this location, including those whose construction the player has not seen yet.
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
    LocationRecord& Get(const std::string& id);  ///< creates a closed one if there is none
    const LocationRecord* TryGet(const std::string& id) const;
    void AddOrReplace(std::string id, int completedLevels, LocationState state);

    const std::string& CurrentLocationId() const { return _currentLocationId; }
    void SetCurrentLocationId(std::string id) { Set(_currentLocationId, std::move(id)); }
    LocationRecord& GetCurrentLocationRecord() { return Get(_currentLocationId); }

private:
    std::map<std::string, std::shared_ptr<LocationRecord>> _locations;
    std::string _currentLocationId;
    int _appliedLevelsAmount = 0;  // only read by older versions
};

/// Is notified of the progress on the street, for analytics.
class ILocationTracker {
public:
    virtual ~ILocationTracker() = default;
    virtual void TrackLocationUnlock(const LocationConfig& location) = 0;
    virtual void TrackLocationComplete(const LocationConfig& location) = 0;
    virtual void TrackStatesChange(const LocationConfig& location, int previousStep, int step) = 0;
};

}  // namespace Game
