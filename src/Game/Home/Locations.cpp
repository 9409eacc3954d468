/*
 * Turns counts of won levels into building steps and locations, and keeps how far each location
 * has come. `LocationConfig` walks its step sizes to find the step that a count falls into;
 * `LocationsConfig` does the same along the street with the totals of its locations.
 * `LocationsRecord` holds one record per location id, so settings and progress are joined only
 * through that id. Two migrations rewrite the records of older profiles to match the settings. The
 * calculations need at least one location and one step in each, which `OnLoaded` enforces.
 */
#include "Game/Home/Locations.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Game/Levels/Levels.h"

namespace Game {

DESCRIBE(LocationConfig) {
    is.Stored<&LocationConfig::Id>("Id");
    is.Stored<&LocationConfig::Index>("Index");
    is.Stored<&LocationConfig::StepsRequiredLevels>("StepsRequiredLevels");
    is.Stored<&LocationConfig::StepsLevelsRange>("StepsLevelsRange");
    is.Stored<&LocationConfig::Reward>("Reward");
    is.Stored<&LocationConfig::LocationViewAsset, KnownAsset>("LocationViewAsset");
}
DESCRIBE(LocationsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/locations"});
    is.Stored<&LocationsConfig::Locations>("Locations");
    is.Stored<&LocationsConfig::ComingSoonLocationView, KnownAsset>("ComingSoonLocationView");
    is.Stored<&LocationsConfig::StreetBeyond, KnownAsset>("StreetBeyond");
}
DESCRIBE(LocationRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LocationRecord::_id>("ID");
    is.Stored<&LocationRecord::_state>("State");
    is.Stored<&LocationRecord::_completedLevels>("CompletedLevels");
}
DESCRIBE(LocationsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LocationsRecord::_locations>("_locations");
    is.Stored<&LocationsRecord::_currentLocationId>("CurrentLocationId");
    is.Stored<&LocationsRecord::_appliedLevelsAmount>("AppliedLevelsAmount");
}

// ---- Steps ---------------------------------------------------------------------------------------------------------

int LocationConfig::TotalRequiredLevelsAmount() const {
    return std::accumulate(StepsRequiredLevels.begin(), StepsRequiredLevels.end(), 0);
}

// Subtracts the size of each finished step until the rest fits into one. With steps of 3 and 4
// levels, 2 gives step 0, 3 gives step 1 because the first step is then full, and 7 or more stays
// at step 1.
int LocationConfig::GetStepIndexByRelativeLevel(int levelsAmount) const {
    for (int step = 0; step < StepsCount(); ++step) {
        if (levelsAmount < StepsRequiredLevels[step]) return step;
        levelsAmount -= StepsRequiredLevels[step];
    }
    return StepsCount() - 1;
}

// Subtracts the steps before the current one. With steps of 3 and 4 levels, 5 won levels leave 2
// for step 1. When everything is built, the last step still counts as current, so 7 gives 4, a
// full step, and not 0.
int LocationConfig::GetStepCompletedLevelsAmount(int completedLevels) const {
    const auto first = StepsRequiredLevels.begin();
    return completedLevels - std::accumulate(first, first + GetStepIndexByRelativeLevel(completedLevels), 0);
}

int LocationConfig::GetStepRequiredLevelsAmount(int completedLevels) const {
    return StepsRequiredLevels.at(GetStepIndexByRelativeLevel(completedLevels));
}

int LocationConfig::GetCompletedLevelsAmount(int levelIndex) const {
    int completed = 0;
    for (size_t step = 0; step < std::min(StepsLevelsRange.size(), StepsRequiredLevels.size()); ++step) {
        // The range excludes its end. With the ranges 1 to 4 and 4 to 8 for steps of 3 and 4
        // levels, level 5 is past the first step, which adds 3, and one level into the second, so
        // the result is 4.
        const auto [first, end] = StepsLevelsRange[step];
        if (end <= levelIndex)
            completed += StepsRequiredLevels[step];
        else if (first <= levelIndex)
            return completed + levelIndex - first;
    }
    return completed;
}

// ---- The street ----------------------------------------------------------------------------------------------------

const LocationConfig* LocationsConfig::Find(const std::string& id) const {
    // The result points into `Locations`, so it must not be kept across a change of that vector.
    const auto found = std::ranges::find(Locations, id, &LocationConfig::Id);
    return found == Locations.end() ? nullptr : &*found;
}

const LocationConfig& LocationsConfig::GetLocation(const std::string& id) const {
    if (const LocationConfig* found = Find(id)) return *found;
    throw std::out_of_range("Location with id -" + id + "- not found");
}

// Rejects settings that would break the code elsewhere: `Locations.back()` needs a location, and
// `GetStepIndexByRelativeLevel` would return -1 for a location without steps.
void LocationsConfig::OnLoaded() {
    if (Locations.empty()) throw std::runtime_error("There must be at least one location");
    for (const LocationConfig& location : Locations) {
        if (location.StepsRequiredLevels.empty()) throw std::runtime_error(location.Id + " has no steps to build");
    }
}

// Looks the location up by id first, because the subtraction of addresses only works for an
// element of `Locations`. The argument may therefore be a copy.
int LocationsConfig::GetLocationIndex(const LocationConfig& location) const {
    return static_cast<int>(&GetLocation(location.Id) - Locations.data());
}

const LocationConfig* LocationsConfig::TryGetNextLocation(const std::string& id) const {
    // For the last location this is the address just past the end, which may be compared but not
    // read.
    const LocationConfig* next = &GetLocation(id) + 1;
    return next == Locations.data() + Locations.size() ? nullptr : next;
}

// Compares with the running total of all locations so far. With totals of 7 and 9 levels, 6 gives
// index 0, 7 gives index 1, and 16 gives -1.
int LocationsConfig::TryGetLocationIndex(int levelIndex) const {
    int total = 0;
    for (size_t i = 0; i < Locations.size(); ++i) {
        total += Locations[i].TotalRequiredLevelsAmount();
        if (levelIndex < total) return static_cast<int>(i);
    }
    return -1;
}

// ---- Saved progress ------------------------------------------------------------------------------------------------

LocationRecord& LocationsRecord::Get(const std::string& id) {
    if (const auto found = _locations.find(id); found != _locations.end()) return *found->second;
    // The new record is stored before it is returned, so changes made through the reference are
    // part of the progress. Use `TryGet` where a mere question must not create a record.
    return *(_locations[id] = std::make_shared<LocationRecord>(id, 0, LocationState::Closed));
}

const LocationRecord* LocationsRecord::TryGet(const std::string& id) const {
    const auto found = _locations.find(id);
    return found == _locations.end() ? nullptr : found->second.get();
}

// Puts a new object in place of the old one. A reference obtained earlier from `Get` for the same
// id no longer refers to the stored record.
void LocationsRecord::AddOrReplace(std::string id, int completedLevels, LocationState state) {
    _locations[id] = std::make_shared<LocationRecord>(id, completedLevels, state);
}

/// Converts saves from before 0.1.5, which counted levels in another way. The progress follows from the level that the
/// player has reached.
class LocationDataMigration015 final : public Object, public IDataMigration {
    DESCRIBED(LocationDataMigration015)
public:
    Core::Version Version() const override { return Core::Version("0.1.5"); }
    void Migrate(UserProfile& profile) override {
        auto& record = profile.Get<LocationsRecord>();
        const LocationConfig* current = _config->Find(record.CurrentLocationId());
        const int level = profile.Get<LevelsRecord>().SavedLevel();
        const int target = _config->TryGetLocationIndex(level);
        // Profiles with an unknown location, or with a level beyond the street, are left as they
        // are.
        if (!current || target < 0) return;

        const int before = _config->GetLocationIndex(*current);
        const auto& all = _config->Locations;
        // Locations that the level has already passed count as fully built. If the profile was at
        // index 0 and the level belongs to index 2, indexes 0 and 1 are completed here.
        for (int i = before; i < target; ++i)
            record.AddOrReplace(all[i].Id, all[i].TotalRequiredLevelsAmount(), LocationState::Completed);
        for (int i = target + 1; i < before; ++i) record.AddOrReplace(all[i].Id, 0, LocationState::Closed);
        record.SetCurrentLocationId(all[target].Id);
        // `GetCompletedLevelsAmount` reads the level ranges of the steps, which exist for this
        // conversion.
        record.AddOrReplace(all[target].Id, all[target].GetCompletedLevelsAmount(level), LocationState::InProgress);
    }

private:
    LocationsConfig* _config = nullptr;
};
DESCRIBE(LocationDataMigration015) {
    is.A<IDataMigration>();
    is.Injected<&LocationDataMigration015::_config>();
}

/// Since 1.0.1, the second and the third location take more levels. Adapts the number of won levels, so that everything
/// built so far stays built.
class LocationDataMigration101 final : public Object, public IDataMigration {
    DESCRIBED(LocationDataMigration101)
public:
    Core::Version Version() const override { return Core::Version("1.0.1"); }
    void Migrate(UserProfile& profile) override {
        auto& record = profile.Get<LocationsRecord>();
        // The migration above has already converted profiles from before 0.1.5, unless their location is unknown or
        // their level is beyond the last location.
        if (profile.CurrentVersion() < Core::Version("0.1.5") && _config->Find(record.CurrentLocationId()) &&
            _config->TryGetLocationIndex(profile.Get<LevelsRecord>().SavedLevel()) >= 0)
            return;
        // The numbers of levels that each step of these locations took before the change.
        // `Stretch` divides by them, so none may be zero.
        const std::pair<const char*, std::vector<int>> former[] = {{"L_002CK", {5, 5, 6, 6}},
                                                                   {"L_003HG", {6, 6, 7, 7, 8}}};
        for (const auto& [id, steps] : former) {
            const LocationConfig* location = _config->Find(id);
            // `TryGet` comes first because `Get` would create a record for a location that the
            // profile has never reached.
            if (location && record.TryGet(id)) Stretch(record.Get(id), steps, location->StepsRequiredLevels);
        }
    }

private:
    /// Converts the number of won levels. `before` and `now` are the levels that each step took, and takes now.
    static void Stretch(LocationRecord& location, const std::vector<int>& before, const std::vector<int>& now) {
        int remaining = location.CompletedLevels(), converted = 0;
        for (size_t step = 0; step < std::min(before.size(), now.size()) && remaining > 0; ++step) {
            // Scales each step on its own, multiplying before dividing so that partial steps are
            // not lost to integer division. If steps of 5 and 5 become 8 and 10, 7 won levels turn
            // into 8 for the full step plus 2 * 10 / 5 = 4, together 12. A full step stays exactly
            // full, and an unfinished one is rounded down, so it stays unfinished.
            converted += std::min(remaining, before[step]) * now[step] / before[step];
            remaining -= before[step];
        }
        // Levels left over after the last step are added unscaled. After a partly built step,
        // `remaining` is zero or negative and adds nothing.
        location.SetCompletedLevels(converted + std::max(remaining, 0));
    }

    LocationsConfig* _config = nullptr;
};
DESCRIBE(LocationDataMigration101) {
    is.A<IDataMigration>();
    is.Injected<&LocationDataMigration101::_config>();
}

}  // namespace Game
